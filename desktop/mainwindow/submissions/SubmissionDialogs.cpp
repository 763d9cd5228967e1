/*
 * Builds two modal windows, one for a submission as the service records it and one for the local
 * check of a queued file. Both put a column of notes into a common dialog frame and wait until the
 * window is closed. The first answers with a flag that its primary button sets before closing. The
 * second can start a task that checks the file on a worker, opens it if it is unchanged, and
 * otherwise writes the trouble into the same window.
 */
#include "desktop/mainwindow/submissions/SubmissionDialogs.h"

#include "base/ErrorSink.h"
#include "base/Text.h"
#include "core/pipelines/submissions/SubmissionFileValidation.h"
#include "core/service/Display.h"
#include "core/service/SubmissionDisplay.h"
#include "desktop/mainwindow/submissions/SubmissionColor.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/LocalShell.h"
#include "desktop/shell/TimeText.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

namespace Quillmere {

namespace {

// Three outcomes: "none" gives an empty text, "credited" names the count, and whatever else the
// service sends reads as still being processed.
QString RewardOf(const SubmissionRecord& record)
{
    if (record.RewardStatus == "none")
        return "";
    return record.RewardStatus == "credited" ? "奖励已到账：" + QString::number(record.RewardCount) + " 张Tarvane券"
                                             : "发布奖励处理中";
}

Element* AboutSubmission(const SubmissionRecord& record)
{
    // A record may lack a manifest. An empty one stands in, so the size comes from its defaults
    // instead of from an empty optional.
    const SubmissionManifest file = record.Manifest.value_or(SubmissionManifest());
    const QString reason = IsBlank(record.Reason) ? "" : "审核说明：" + record.Reason;
    return new VStack(
        12, {new TextBlock(SubmissionDisplay::Status(record.Status),
                           {.FontSize = 13, .Foreground = SubmissionColor(record.Status)}),
             WorkspaceVisuals::Note(Display::Size(file.SizeBytes) + " · 提交于 " + TimeText::Minute(record.CreatedAt)),
             WorkspaceVisuals::Note(reason, {.FontSize = 13, .Foreground = Colors::Text, .Selectable = true}),
             WorkspaceVisuals::Note(record.DedupNote), WorkspaceVisuals::Note(RewardOf(record))});
}

Element* AboutPrecheck(const SubmissionQueueItem& item)
{
    // Without a check, the item's own message is shown in the colour of its state, so a file that
    // failed before the check still tells why.
    if (!item.PdfPrecheck)
        return new VStack(12, {WorkspaceVisuals::Note("暂无本机预检记录。提交前，客户端会先读取并校验 PDF。"),
                               WorkspaceVisuals::Note(item.Message, {.Foreground = SubmissionColor(item.State)})});
    const SubmissionPdfPrecheck& found = *item.PdfPrecheck;
    const QString number = found.FilenameNumber.isEmpty() ? "未识别到单一编号" : found.FilenameNumber;
    return new VStack(
        12, {new TextBlock("最近一次预检 · PDF 文件头匹配 · " + Display::Size(found.SizeBytes), {.FontSize = 13}),
             WorkspaceVisuals::Note("SHA-256  " + found.Sha256, {.Selectable = true}),
             WorkspaceVisuals::Note("文件名编号候选  " + number)});
}

/// Whether the file is still there, unchanged. Throws when its content doesn't fit its name. For a worker.
bool IsStillThere(const SubmissionQueueItem& item, std::stop_token stop)
{
    // Comes before the validation so that a moved or changed file leads to the request to choose
    // it again, not to the general failure text.
    if (!item.IsSourceUnchanged())
        return false;
    SubmissionFileValidation::Validate(SentFile(item.Path), item.Path, stop);
    return true;
}

// The item is taken by value because the task outlives the click that starts it. The button stays
// disabled meanwhile, so a second click can't start another check. Standard exceptions are caught,
// so the last lines still run after them and enable it again.
Task<> OpenOriginal(Window* window, SubmissionQueueItem item, Button* button, TextBlock* trouble)
{
    button->Enable(false);
    QString text;
    try {
        if (co_await OnWorker(window, &IsStillThere, item))
            co_await LocalShell::Open(window, item.Path);
        else
            text = "文件已移动或修改，请重新选择原文件。";
    } catch (const std::exception&) {
        ReportError(std::current_exception(), "OpenOriginal", false);
        text = "无法打开原文件，请检查文件或默认 PDF 应用。";
    }
    // On success the text is empty, which clears and hides the message of an earlier attempt.
    trouble->SetText(text);
    trouble->Show(!text.isEmpty());
    Announce(window, text);
    button->Enable(true);
}

}

Task<bool> ShowSubmission(Window* owner, SubmissionRecord record)
{
    auto* window = new Window({.Title = "投稿详情", .Size = {580, 420}, .MinSize = {480, 320}, .Owner = owner});
    // The button's handler refers to this local. That holds because the coroutine stays suspended
    // in ShowModal while the window is open. Closing the window in another way leaves it false.
    bool wantsDocument = false;
    auto* close = DialogFrame::Action("关闭", "secondary", [=] { window->Close(); });
    auto* view = DialogFrame::Action("查看资料", "primary", [&wantsDocument, window] {
        wantsDocument = true;
        window->Close();
    });
    // Without a document there is nothing to lead to, so the button is hidden and the answer stays
    // false.
    view->Show(!record.DocumentId.isEmpty());
    const QString name = record.Manifest.value_or(SubmissionManifest()).Filename;
    window->SetContent(DialogFrame::Content(name, "", AboutSubmission(record), nullptr, {close, view}));
    DialogFrame::ConfirmationKeys(*window, close);
    co_await window->ShowModal();
    co_return wantsDocument;
}

Task<> ShowPdfPrecheck(Window* owner, SubmissionQueueItem item)
{
    auto* window = new Window({.Title = "PDF 本机预检", .Size = {580, 360}, .MinSize = {480, 320}, .Owner = owner});
    auto* trouble = WorkspaceVisuals::Note("", {.Foreground = Colors::Error});
    auto* close = DialogFrame::Action("关闭", "secondary", [=] { window->Close(); });
    auto* open = DialogFrame::Action("打开本机原文件", "primary");
    // Set after the button is made, because the task needs the button itself to disable it.
    open->Click += [=] { Spawn(window, OpenOriginal(window, item, open, trouble)); };
    // A file from a drive has no local original to open.
    open->Show(!item.CloudSource);
    window->SetContent(DialogFrame::Content(item.DisplayName(),
                                            "本机预检检查文件头、大小和指纹。请打开原文件核对正文及分发授权。",
                                            AboutPrecheck(item), trouble, {close, open}));
    DialogFrame::ConfirmationKeys(*window, close);
    co_await window->ShowModal();
}

}
