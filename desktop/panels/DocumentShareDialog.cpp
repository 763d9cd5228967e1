/*
 * Shows how the making of a share link goes, then the link and its code, and copies them together
 * with title and expiry. The dialog opens with a waiting status and a disabled copy button.
 * ShowLink fills in the texts, enables the button and copies at once; the button repeats that copy
 * from the same m_text. Both ways run through Copy, which reports by ShowStatus, so the line on
 * screen and the announcement agree.
 */
#include "desktop/panels/DocumentShareDialog.h"

#include "base/Errors.h"
#include "core/baidu/DocumentShareRecords.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/LocalShell.h"
#include "desktop/shell/TimeText.h"
#include "ui/Accessibility.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

DocumentShareDialog::DocumentShareDialog(Window* owner, const QString& title, LocalShell& shell)
    : Window({.Title = "分享资料", .Size = {520, 350}, .MinSize = {440, 280}, .Owner = owner}),
      m_document(title),
      m_shell(shell),
      m_link(WorkspaceVisuals::Note({}, {.FontSize = 13, .Selectable = true})),
      m_code(WorkspaceVisuals::Note({}, {.FontSize = 14, .Weight = 700, .Selectable = true})),
      m_status(WorkspaceVisuals::Note("正在创建百度分享链接…")),
      m_copy(DialogFrame::Action("复制分享信息", "primary",
                                 [this] { Copy("分享链接和提取码已复制。", "暂时无法复制，请重试。"); }))
{
    auto* heading = new TextBlock(title, {.FontSize = 16, .Weight = 700, .Wrap = true});
    Button* close = DialogFrame::Action("关闭", "secondary", [this] { Close(); });
    // m_text is empty until ShowLink has run, so there is nothing to copy yet.
    m_copy->Enable(false);
    SetContent(
        DialogFrame::Content("获取分享链接", "", new VStack(8, {heading, m_link, m_code}), m_status, {close, m_copy}));
    DialogFrame::ConfirmationKeys(*this, close);
}

void DocumentShareDialog::ShowLink(const DocumentShare& share)
{
    const QString end = TimeText::Minute(share.ExpiresAt);
    m_text = m_document + "\n链接：" + share.ShareUrl + "\n提取码：" + share.ExtractionCode + "\n有效期至：" + end +
             "（过期后请重新获取）";
    m_link->SetText(share.ShareUrl);
    m_link->Show(true);
    m_code->SetText("提取码：" + share.ExtractionCode);
    m_code->Show(true);
    m_copy->Enable(true);
    // Comes last because Copy reads m_text. If the clipboard fails, link and code stay on display
    // and the enabled button allows another try.
    Copy("分享信息已复制到剪贴板。有效期至 " + end + "。", "分享已创建，但暂时无法复制。请点击“复制分享信息”重试。");
}

void DocumentShareDialog::ShowStatus(const QString& text)
{
    m_status->SetText(text);
    Announce(this, text);
}

void DocumentShareDialog::Copy(const QString& done, const QString& failed)
{
    try {
        m_shell.CopyOwnLink(m_text);
        ShowStatus(done);
    } catch (const Exception&) {
        ShowStatus(failed);
    }
}

}
