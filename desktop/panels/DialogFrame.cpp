/*
 * Builds the parts that small dialogs share: buttons, folder rows, the frame around a body, and
 * the handling of first focus and Enter. Content and FilledContent both end in Frame and differ in
 * what they put in its middle. The two key helpers only add handlers to the window's events, so
 * they have to run before the window loads to decide the first focus.
 */
#include "desktop/panels/DialogFrame.h"

#include "desktop/shell/FileCells.h"
#include "desktop/shell/FilePresentation.h"
#include "ui/OneClickButton.h"
#include "ui/ScrollViewer.h"
#include "ui/TextInput.h"
#include "ui/Theme.h"
#include "ui/Window.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

// Heading and action row take the height they need and the middle gets the rest, so the buttons
// keep their place whatever the body holds.
Element* Frame(const QString& title, const QString& subtitle, Element* middle, Elements actions)
{
    TextBlock* heading = WorkspaceVisuals::Text(title);
    heading->Set({.FontSize = 18, .Weight = 700});
    return new Border({.Background = Colors::White, .Padding = 20},
                      new Rows("auto,*,auto", {.RowSpacing = 12},
                               {new VStack(4, {heading, WorkspaceVisuals::Note(subtitle)}), middle,
                                new HStack({.Spacing = 8, .Margin = {0, 4, 0, 0}, .H = Align::Right}, actions)}));
}

}

Button* DialogFrame::Action(const ButtonContent& content, const QString& style, std::function<void()> click)
{
    return new OneClickButton(content, std::move(click),
                              {.Style = style, .Height = 34, .MinWidth = 104, .Padding = {12, 0}});
}

Button* DialogFrame::DirectoryRow(const QString& name, std::function<void()> click)
{
    auto* icon = new FileTypeIcon;
    icon->Bind(true, {});
    return new Button(
        new Columns("20,*,16", {.Spacing = 10, .Margin = {10, 0}},
                    {icon, new OverflowText(name, {.FontSize = 14, .V = Center}),
                     new Icon(AppIconKind::ChevronRight, 12, Colors::Secondary, {.H = Center, .V = Center})}),
        std::move(click), {.Style = "directory-row", .Height = 40, .Padding = {12, 0}, .H = Stretch, .Name = name});
}

Element* DialogFrame::Content(const QString& title, const QString& subtitle, Element* body, TextBlock* status,
                              Elements actions)
{
    // The status shares the scrolled stack with the body, so a long body can push it out of sight.
    auto* content = new VStack(8, {body});
    if (status) {
        status->Set({.FontSize = 12, .Wrap = true});
        content->Add(status);
    }
    return Frame(title, subtitle, new ScrollViewer(content), actions);
}

Element* DialogFrame::FilledContent(const QString& title, const QString& subtitle, Element* body, TextBlock* status,
                                    Elements actions)
{
    // Unlike in Content, the status must not be null here. No ScrollViewer is added either: a body
    // that may outgrow its room has to scroll by itself.
    status->Set({.FontSize = 12, .Wrap = true});
    return Frame(title, subtitle, new Rows("*,auto", {.RowSpacing = 8}, {body, status}), actions);
}

void DialogFrame::ConfirmationKeys(Window& window, Button* first)
{
    window.Loaded += [first] { first->FocusVisibly(); };
}

void DialogFrame::Keys(Window& window, TextBox* nameField, const Button* confirm, Button* cancel,
                       std::function<void()> submit)
{
    // Without a field no key handler is added, and `confirm` and `submit` go unused.
    if (!nameField)
        return ConfirmationKeys(window, cancel);
    window.Loaded += [nameField] {
        nameField->Focus();
        // The text is read when the window loads, so a name set after this call still counts. For
        // "notes.pdf" the first 5 characters are selected.
        nameField->Select(0, int(FileNameParts::From(nameField->Text(), false).Name.size()));
    };
    // The button's state is checked at each key press, so Enter submits just when a click on
    // `confirm` could. Field and button must live as long as the window can send keys.
    window.PreviewKeyDown += [=](KeyPress& press) {
        if (!press.IsEnter() || !nameField->HasFocus() || !confirm->isEnabled())
            return;
        // Set before submit(), so that the key press needs no more handling if submitting closes
        // the dialog.
        press.Handled = true;
        submit();
    };
}

}
