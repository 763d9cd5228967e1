/*
 * Asks for confirmation and carries a single report through to its end. Confirming spawns a task
 * that blocks a second confirmation, waits for the send action, then tells the caller and closes
 * the window. On failure the window stays open with the reason in its note, and the user can
 * confirm again.
 */
#include "desktop/mainwindow/usershares/UserShareReportDialog.h"

#include "core/service/UserShareRecords.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

namespace Quillmere {

UserShareReportDialog::UserShareReportDialog(Window* owner, const QString& name, Actions actions)
    : Window({.Title = "举报失效链接", .Size = {480, 300}, .MinSize = {420, 260}, .Owner = owner}),
      m_actions(std::move(actions)),
      m_note(new TextBlock("提交后系统将重新核验链接，核验结果会更新到分享列表。",
                           {.Foreground = Colors::Secondary, .Wrap = true})),
      m_cancel(DialogFrame::Action("取消", "secondary", [this] { Close(); })),
      m_confirm(DialogFrame::Action("确认举报", "primary", [this] { Spawn(this, Submit()); }))
{
    auto* heading = new TextBlock(name, {.FontSize = 13, .Weight = 700, .Wrap = true});
    SetContent(DialogFrame::Content("确认反馈这条分享无法访问？", "", new VStack(8, {heading, m_note}), nullptr,
                                    {m_cancel, m_confirm}));
    DialogFrame::ConfirmationKeys(*this, m_cancel);
}

Task<> UserShareReportDialog::Submit()
{
    ShowSubmitting(true);
    m_note->SetText("正在提交反馈。关闭窗口不会撤回已发出的请求。");
    try {
        co_await For(this, m_actions.Send());
        m_actions.Sent();
        Close();
    } catch (const std::exception&) {
        m_note->SetText(
            UserMessages::OwnWords(std::current_exception(), "ReportUserShare", "暂时无法提交举报，请稍后重试。"));
        // The note changes in place without taking the focus, so its new text is announced as
        // well.
        Announce(this, m_note->Text());
    }
    ShowSubmitting(false);
}

// The cancel button stays enabled throughout. Its caption turns to 关闭 while sending, since closing
// then no longer takes the report back.
void UserShareReportDialog::ShowSubmitting(bool isSubmitting)
{
    m_confirm->Enable(!isSubmitting);
    m_confirm->SetText(isSubmitting ? "正在提交…" : "确认举报");
    m_cancel->SetText(isSubmitting ? "关闭" : "取消");
}

}
