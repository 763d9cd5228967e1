/*
 * Asks for confirmation, then unbinds the Baidu drive under the session token taken when the
 * dialog was made. Success closes the window; an exception leaves it open for another try, with
 * the result shown as uncertain.
 */
#include "desktop/panels/account/BaiduUnbindingDialog.h"

#include "core/LibraryClient.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/Account.h"
#include "ui/Accessibility.h"
#include "ui/Theme.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

// Works on its own copies and not on the dialog. `tell` is reached only if the request didn't
// throw.
Task<> Send(std::shared_ptr<LibraryClient> client, QString session, std::function<void()> tell)
{
    co_await ToItsEnd(&LibraryClient::UnbindBaidu, client, session);
    tell();
}

}

BaiduUnbindingDialog::BaiduUnbindingDialog(Window* owner, std::shared_ptr<LibraryClient> client, Account& user)
    : Window({.Title = "解绑百度网盘", .Size = {500, 280}, .MinSize = {440, 240}, .Owner = owner}),
      m_client(std::move(client)),
      m_session(user.Token()),
      m_tell(user.TellerOf("baidu")),
      m_status(WorkspaceVisuals::Note({})),
      m_cancel(DialogFrame::Action("取消", "secondary", [this] { Close(); })),
      m_confirm(DialogFrame::Action("确认解绑", "danger", [this] { Spawn(this, Unbind()); }))
{
    SetContent(DialogFrame::Content("解绑百度网盘？", "", WorkspaceVisuals::Text("再次访问这个网盘时，需要重新授权。"),
                                    m_status, {m_cancel, m_confirm}));
    DialogFrame::ConfirmationKeys(*this, m_cancel);
    // After a failure the drive may be unbound all the same, so closing tells of it too. After a
    // success Send has done so already.
    Closed += [this] {
        if (m_isUncertain)
            m_tell();
    };
}

// Describes either a running request or a failed one, so it isn't called before the first click.
void BaiduUnbindingDialog::Render(bool isBusy)
{
    m_confirm->Enable(!isBusy);
    m_confirm->SetText(isBusy ? "正在解绑…" : "确认解绑");
    m_cancel->SetText(isBusy ? "关闭" : "取消");
    m_status->SetText(isBusy ? "正在解绑，稍后可刷新查看连接状态。" : "解绑结果待确认，请刷新账户后再试。");
    m_status->Set({.Foreground = isBusy ? Colors::Secondary : Colors::Error, .Visible = true});
    Announce(this, m_status->Text());
}

Task<> BaiduUnbindingDialog::Unbind()
{
    Render(true);
    try {
        co_await For(this, Send(m_client, m_session, m_tell));
        m_isUncertain = false;
    } catch (const std::exception&) {
        m_isUncertain = true;
    }
    if (m_isUncertain)
        Render(false);
    else
        Close();
}

}
