/*
 * Confirms a write to a cloud drive, sends it and shows how it ended. Submit enters the write in
 * the ledger under a key made from the name; if the ledger refuses, ShowPrevious displays the
 * record that stands there, otherwise Send runs the new one. From an earlier record the user goes
 * on through VerifyPrevious, which asks the drive, and AllowNew, which acknowledges the record and
 * returns to the form. m_previous and the state of m_submission together decide what Render shows
 * and enables.
 */
#include "desktop/panels/RemoteWriteDialog.h"

#include "core/local/FileNames.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Accessibility.h"
#include "ui/CheckBox.h"
#include "ui/TextInput.h"
#include "ui/Theme.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

constexpr int Width = 500;

/// The colours of the status line, in the order of the statuses.
constexpr QColor StatusColors[] = {Colors::Secondary, Colors::Secondary, Colors::Success, Colors::Error,
                                   Colors::Warning,   Colors::Secondary, Colors::Warning};

/// Runs a function. Like `Check`, it keeps the function as long as its task runs.
Task<> Run(std::function<Task<>()> function)
{
    co_await function();
}

// Asks with the record's own request id and stores the answer in that record. It is the object
// that m_previous points to, so ShowPrevious reads the new state afterwards. If `verify` throws,
// the record stays as it was.
Task<> Check(std::shared_ptr<RemoteWriteRecord> record, std::function<Task<DialogStatus>(QString)> verify)
{
    record->Verify(co_await verify(record->RequestId));
}

}

bool DialogFrame::Remote(Window* owner, RemoteWrites& writes, RemoteWriteOptions options)
{
    const QString title = options.KeyFor("").User + options.Title; // another user's is another dialog
    const std::shared_ptr<void> place = writes.Dialogs.TryOpen(owner, title, options.Notify);
    if (!place) {
        // The field was made by the caller and no dialog will take it in, so it has to be deleted
        // here.
        delete options.NameField;
        return false;
    }
    (new RemoteWriteDialog(owner, writes.Ledger, place, std::move(options)))->Show();
    return true;
}

RemoteWriteDialog::RemoteWriteDialog(Window* owner, RemoteWriteLedger& ledger, std::shared_ptr<void> place,
                                     RemoteWriteOptions options)
    : Window({.Title = options.Title, .Size = {Width, 230}, .Fixed = true, .Owner = owner}),
      m_ledger(ledger),
      m_place(std::move(place)),
      m_options(std::move(options)),
      m_left(m_options.User.Stop()),
      m_nameError(WorkspaceVisuals::Note("", {.Foreground = Colors::Error, .Selectable = true})),
      m_status(WorkspaceVisuals::Note("", {.FontSize = 14, .Selectable = true})),
      m_warning(WorkspaceVisuals::Text("如果上一次操作结果不确定，请先到原账号网盘核实。仅收到网络响应或刷新文件列表，"
                                       "都不能证明上一次操作已经结束。")),
      m_hasEnded(new CheckBox("我已在原账号网盘中确认上一次操作已经结束。")),
      m_verify(DialogFrame::Action("核验旧操作", "ghost", [this] { Spawn(this, VerifyPrevious()); })),
      m_allow(DialogFrame::Action("允许开始新操作", "secondary", [this] { AllowNew(); })),
      m_diagnostics(WorkspaceVisuals::Note("", {.Selectable = true})),
      m_cancel(DialogFrame::Action("取消", "secondary", [this] { Close(); })),
      m_confirm(DialogFrame::Action(m_options.ConfirmText, m_options.IsDangerous ? "danger" : "primary",
                                    [this] { Submit(); }))
{
    SetContent(MakeContent());
    // Keys may call Submit whatever the confirm button looks like, which is why Submit checks
    // IsReady itself.
    DialogFrame::Keys(*this, m_options.NameField, m_confirm, m_cancel, [this] { Submit(); });
    m_diagnostics->setFocusPolicy(Qt::StrongFocus); // so that the request id can be copied by the keys alone
    m_verify->SetSuccessor(m_allow);
    // The allow button hides once it has been used, so the keyboard moves on to the name, or to
    // the cancel button without a field.
    m_allow->SetSuccessor(m_options.NameField ? static_cast<Element*>(m_options.NameField) : m_cancel);
    m_hasEnded->CheckedChanged += [this] { Render(); };
    // The place is given up on closing. A write still running holds its own copy, so the registry
    // entry lasts until that write is done too.
    Closed += [this] {
        m_submission.Close();
        m_place.reset();
    };
    // A dialog whose write is under way stays open when the user leaves; Owns is false from then
    // on, which blocks new submissions.
    m_options.User.Left.Add(this, [this] {
        if (m_submission.State() != DialogStatus::Processing)
            Close();
    });
    Render();
    // This finds only a record under the initial name. One under a name typed later turns up in
    // Submit.
    const RemoteWriteKey key = m_options.KeyFor(Name());
    if (auto earlier = m_ledger.Find(key))
        ShowPrevious(key, std::move(earlier));
}

Element* RemoteWriteDialog::MakeContent()
{
    auto* body = new VStack(
        8, {m_nameError, m_status, m_warning, m_hasEnded, new HStack(8, {m_allow, m_verify}), m_diagnostics});
    if (TextBox* field = m_options.NameField) {
        // With a field, the error leaves its spot in the body and goes right below the field that
        // it is about.
        body->Insert(0, new VStack(4, {field, m_nameError}));
        field->TextChanged += [this, field] {
            m_nameError->Show(false);
            field->SetInvalid(false);
            Render();
        };
    }
    return DialogFrame::Content(m_options.Title, m_options.Description, body, nullptr, {m_cancel, m_confirm});
}

QString RemoteWriteDialog::Name() const
{
    return m_options.NameField ? m_options.NameField->Text() : "";
}

// An uncertain record needs the tick before a new write is allowed; a terminal one doesn't, and
// shows neither the tick box nor the verify button.
void RemoteWriteDialog::Render()
{
    const bool canSubmit = m_submission.CanSubmit();
    const bool isUncertain = m_previous && m_previous->IsUncertain();
    const bool isTerminal = m_previous && m_previous->IsTerminal();
    m_warning->Show(m_previous != nullptr);
    m_diagnostics->Show(m_previous != nullptr);
    m_hasEnded->Show(isUncertain);
    m_verify->Show(isUncertain && m_options.Verify);
    m_verify->Enable(!m_isVerifying);
    m_allow->Show(isUncertain || isTerminal);
    m_allow->Enable(!m_isVerifying && (isTerminal || m_hasEnded->IsChecked()));
    m_cancel->SetText(canSubmit && !m_previous ? "取消" : "关闭");
    // Only the key on display is blocked. If KeyFor tells names apart and the record is for "a",
    // typing "b" enables the button and going back to "a" disables it. Without a field the name is
    // always empty, so the button waits for AllowNew.
    m_confirm->Enable(canSubmit && !m_isVerifying && !(m_previous && m_options.KeyFor(Name()) == m_previousKey));
    if (m_options.NameField)
        m_options.NameField->Enable(canSubmit);
}

void RemoteWriteDialog::ShowStatus(const QString& text)
{
    m_status->SetText(text);
    m_status->Show(!text.isEmpty());
    Announce(this, text);
    // The state is the index into StatusColors, so a new status needs a colour at its place there.
    // An earlier record is always shown as a warning, since m_submission says nothing about it.
    m_status->Set({.Foreground = m_previous ? Colors::Warning : StatusColors[int(m_submission.State())]});
    if (!m_previous)
        SetSize({Width, m_options.NameField ? 270 : 260});
}

void RemoteWriteDialog::ShowPrevious(const RemoteWriteKey& key, std::shared_ptr<RemoteWriteRecord> record)
{
    // Both members are set before ShowStatus, which takes its colour from m_previous and would
    // otherwise shrink the window again.
    m_previousKey = key;
    m_previous = std::move(record);
    SetSize({Width, 440});
    ShowStatus(m_options.Title + " · " + (m_previous->Label.isEmpty() ? m_options.Description : m_previous->Label) +
               "\n" + m_previous->Message() + "\n不会自动重试；请先核验旧操作，再决定是否开始新操作。");
    m_diagnostics->SetText("诊断信息 · 请求 ID：" + m_previous->RequestId);
    // A tick given for one record must not count for the next, nor survive a verification.
    m_hasEnded->Check(false);
    Render();
}

// ValidateName reports a bad name by throwing; its message goes below the field, which is marked
// and focused. Without a field there is nothing to check.
bool RemoteWriteDialog::CheckName()
{
    if (!m_options.NameField)
        return true;
    try {
        ValidateName(Name());
        return true;
    } catch (const std::exception&) {
        m_nameError->SetText(UserMessages::For(std::current_exception(), "Remote"));
    }
    m_nameError->Show(true);
    Announce(this, m_nameError->Text());
    m_options.NameField->SetInvalid(true);
    m_options.NameField->Focus();
    if (!m_previous)
        SetSize({Width, 250});
    return false;
}

void RemoteWriteDialog::Submit()
{
    if (!IsReady() || !CheckName())
        return;
    const QString name = Name();
    const RemoteWriteKey key = m_options.KeyFor(name);
    // No record means that the key is taken, so nothing is sent and the record that holds it is
    // shown instead.
    const auto record = m_ledger.TryBegin(key, name);
    if (!record)
        return ShowPrevious(key, m_ledger.Find(key));
    // Cleared before Send, so that the status gets the colour of the submission and not the
    // warning of the old record.
    m_previous = nullptr;
    m_submission.TryBegin();
    Spawn(this, Send(record, name));
}

Task<> RemoteWriteDialog::Send(std::shared_ptr<RemoteWriteRecord> record, QString name)
{
    Render();
    ShowStatus("正在处理…");
    // The write keeps the dialog's place, so that the same dialog can't be opened while it runs.
    RemoteWrite write = [write = m_options.Write, name, place = m_place](QString requestId) {
        return write(name, requestId);
    };
    const auto show = [this](const QString& text) {
        ShowStatus(text);
        m_cancel->FocusVisibly(); // nothing else is left to do here
    };
    // Once the user has left, IsCurrent is false. `After` is wrapped in Run, which keeps a copy of
    // the function for the length of its task.
    co_await m_submission.CompleteRemote(For(this, RemoteWriteRecord::Execute(record, std::move(write))),
                                         {.IsCurrent = [this] { return Owns(); },
                                          .Show = show,
                                          .After = [this] { return For(this, Run(m_options.After)); }});
}

Task<> RemoteWriteDialog::VerifyPrevious()
{
    if (!IsReady() || !m_previous)
        co_return;
    // While this is set, IsReady is false, so neither Submit nor AllowNew can replace m_previous
    // during the wait.
    m_isVerifying = true;
    Render();
    QString failure;
    try {
        co_await For(this, Check(m_previous, m_options.Verify));
    } catch (const std::exception&) {
        failure = UserMessages::For(std::current_exception(), "Remote");
    }
    // Reset before anything is rendered, or the buttons would stay disabled.
    m_isVerifying = false;
    if (!Owns())
        co_return;
    // Showing the same record again brings its new message and buttons. After a failure only the
    // status changes, and the tick is kept.
    if (failure.isEmpty())
        ShowPrevious(m_previousKey, m_previous);
    else
        ShowStatus("旧操作仍待核验。" + failure);
    Render();
}

// Sends nothing: it drops the old record from view, and the user still has to confirm. If the
// ledger doesn't accept the acknowledgement, the record stays on display.
void RemoteWriteDialog::AllowNew()
{
    if (!IsReady() || !m_previous ||
        !m_ledger.Acknowledge(m_previousKey, m_previous->RequestId, m_hasEnded->IsChecked()))
        return;
    m_previous = nullptr;
    ShowStatus("旧操作已核验。现在可以编辑并确认一个新的操作；尚未发出新请求。");
    Render();
}

}
