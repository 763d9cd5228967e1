#include "desktop/views/local/FileQuestions.h"

#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

#include <algorithm>

namespace Quillmere {

using namespace FileQuestions;

namespace {

/// Fields that the user fills in and saves. As long as that fails, the window stays and says why.
class EntryDialog : public Window
{
public:
    struct Look
    {
        QString Title;
        QString Subtitle;
        QSize Size;
        QString ConfirmText;
    };

    EntryDialog(Window* owner, const Look& look, TextInput* first, Element* fields, std::function<Task<>()> save)
        : Window({.Title = look.Title, .Size = look.Size, .Fixed = true, .Owner = owner}),
          m_save(std::move(save)),
          m_first(first),
          m_fields(fields),
          m_error(WorkspaceVisuals::Note("", {.Foreground = Colors::Error, .Selectable = true})),
          m_cancel(DialogFrame::Action("取消", "secondary", [this] { Close(); })),
          m_confirm(DialogFrame::Action(look.ConfirmText, "primary", [this] { Submit(); }))
    {
        SetContent(DialogFrame::Content(look.Title, look.Subtitle, new VStack(4, {fields, m_error}), nullptr,
                                        {m_cancel, m_confirm}));
        Loaded += [first] { first->Focus(); };
        first->TextChanged += [this] { ForgetError(); };
    }

    Button* Confirm() const { return m_confirm; }
    Button* Cancel() const { return m_cancel; }

    void Submit() { Spawn(this, Save()); }
    void ForgetError()
    {
        m_first->SetInvalid(false);
        m_error->Show(false);
    }

private:
    Task<> Save()
    {
        ForgetError();
        EnableFields(false);
        try {
            co_await For(this, m_save());
            Close();
            co_return;
        } catch (const std::exception&) {
            m_error->SetText(UserMessages::For(std::current_exception(), "Edit"));
        }
        EnableFields(true);
        m_error->Show(true);
        Announce(this, m_error->Text());
        m_first->SetInvalid(true);
        m_first->Focus();
    }

    void EnableFields(bool on)
    {
        m_fields->Enable(on);
        m_confirm->Enable(on);
    }

    const std::function<Task<>()> m_save;
    TextInput* const m_first;
    Element* const m_fields;
    TextBlock* const m_error;
    Button* const m_cancel;
    Button* const m_confirm;
};

Element* Labelled(const QString& label, TextInput* field)
{
    field->Set({.Name = label});
    return new VStack(4, {new TextBlock(label, {.FontSize = 12}), field});
}

}

Task<int> FileQuestions::Choose(Window* owner, Choice choice)
{
    const int lines = (int(choice.Message.size()) + 29) / 30;
    auto* window = new Window({.Title = choice.Title,
                               .Size = {500, std::clamp(lines * 20 + 170, 230, 360)},
                               .MinSize = {440, 220},
                               .Owner = owner});
    int chosen = -1;
    auto* actions = new HStack(8);
    for (int i = 0; i < choice.Options.size(); i++) {
        const char* style = i > 0 ? "secondary" : choice.IsDangerous ? "danger" : "primary";
        actions->Add(DialogFrame::Action(choice.Options[i], style, [&chosen, window, i] {
            chosen = i;
            window->Close();
        }));
    }
    DialogFrame::ConfirmationKeys(*window, static_cast<Button*>(actions->Children().back()));
    window->SetContent(
        DialogFrame::Content(choice.Title, {}, WorkspaceVisuals::Text(choice.Message), nullptr, {actions}));
    co_await window->ShowModal();
    co_return chosen;
}

Task<> FileQuestions::EnterName(Window* owner, Name name)
{
    auto* field = new TextBox({.Height = 34});
    field->SetText(name.Text);
    auto* dialog = new EntryDialog(
        owner, {.Title = name.Title, .Subtitle = name.Hint, .Size = {480, 248}, .ConfirmText = name.ConfirmText}, field,
        field, [=] { return name.Save(field->Text()); });
    DialogFrame::Keys(*dialog, field, dialog->Confirm(), dialog->Cancel(), [=] { dialog->Submit(); });
    if (name.IsFolder)
        dialog->Loaded += [=] { field->SelectAll(); };
    co_await dialog->ShowModal();
}

Task<> FileQuestions::EditNotes(Window* owner, QString fileName, FileNotes notes, std::function<Task<>(FileNotes)> save)
{
    auto* tags = new TextBox({.Height = 34, .Placeholder = "用逗号分隔"});
    tags->SetText(notes.Tags);
    auto* text = new MultiLineTextBox({.Height = 120});
    text->SetText(notes.Notes);
    auto* dialog =
        new EntryDialog(owner, {.Title = "标签与备注", .Subtitle = fileName, .Size = {500, 400}, .ConfirmText = "保存"},
                        tags, new VStack(12, {Labelled("标签", tags), Labelled("备注", text)}),
                        [=] { return save({tags->Text(), text->Text()}); });
    text->TextChanged += [=] { dialog->ForgetError(); };
    co_await dialog->ShowModal();
}

}
