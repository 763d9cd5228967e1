/*
 * Lets the user choose a drive and a folder in it, then uploads a fixed list of local paths there.
 * Arriving folder pages pass through TellFolder to the status line, and Render derives the state
 * of the buttons from m_target, m_upload, m_isRunning and m_isSent. Run hands a LocalUpload to a
 * worker and leaves the outcome to End. m_upload stays afterwards, so that a further Run can go on
 * with it.
 */
#include "desktop/views/transfers/UploadDialog.h"

#include "core/LibraryClient.h"
#include "core/pipelines/LocalUpload.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/views/cloud/CloudContext.h"
#include "ui/ScrollViewer.h"
#include "ui/TextInput.h"

#include <algorithm>

namespace Quillmere {

UploadDialog::UploadDialog(const CloudContext& context, const QStringList& paths,
                           const std::vector<CloudLocation>& inBaidu)
    : SendDialog(context,
                 {.Title = "上传到网盘", .Size = {570, 640}, .MinSize = {500, 440}, .Owner = &context.View.Frame}),
      m_paths(paths),
      m_baidu(DialogFrame::Action("百度网盘", "secondary", [this] { Choose(CloudDrive::Baidu); })),
      m_quark(DialogFrame::Action("夸克网盘", "secondary", [this] { Choose(CloudDrive::Quark); })),
      m_close(DialogFrame::Action("关闭 / 取消上传", "secondary", [this] { Close(); })),
      m_confirm(DialogFrame::Action("开始上传", "primary", [this] { Spawn(this, Run()); }))
{
    m_baidu->setObjectName("baidu");
    m_quark->setObjectName("quark");
    m_confirm->setObjectName("confirm");
    m_close->Set({.MinWidth = 152});
    Closing += [this](CloseRequest& request) { DecideClose(request); };
    m_target.Arrived += [this](const CloudPage& page, bool isFirst) { TellFolder(page, isFirst); };
    SetContent(DialogFrame::FilledContent("上传到网盘",
                                          QString("已选择 %1 项，请选择网盘和目标文件夹。").arg(paths.size()),
                                          MakeBody(), m_status, {m_close, m_confirm}));
    Render();
    if (!inBaidu.empty())
        m_target.EnterDrive(CloudDrive::Baidu, inBaidu);
}

Element* UploadDialog::MakeBody()
{
    auto* folders = new Border({.Border = Colors::Border, .BorderThickness = 1, .Padding = 4, .Radius = 8},
                               new ScrollViewer(m_target.MakeRows()));
    return new Rows(
        "auto,auto,auto,*,auto", {.RowSpacing = 8},
        {new HStack(8, {m_baidu, m_quark}), new Columns("auto,*", {.Spacing = 8}, {m_target.Up, m_target.Place}),
         new Columns("*,auto", {.Spacing = 8}, {m_target.NewName, m_target.NewFolder}), folders, m_target.More});
}

/// Chooses the drive. In the Baidu drive, the program may only write into its own folder.
void UploadDialog::Choose(const CloudDrive& drive)
{
    // The lambda keeps `drive` by reference until it is called, so Choose may only be given
    // objects that live that long, as the static CloudDrive::Baidu and CloudDrive::Quark do.
    if (NeedsSession([this, &drive] { Choose(drive); }))
        return;
    if (&drive == &CloudDrive::Quark)
        return m_target.EnterDrive(drive);
    m_target.EnterDrive(drive, {{"", "Tarvane"}});
    m_status->SetText("正在准备百度上传目录…");
}

void UploadDialog::TellFolder(const CloudPage& page, bool isFirst)
{
    if (TakeRenewal())
        return;
    // Only the first page of a folder clears m_isSent, which lets the confirm button work again;
    // further pages of the same folder leave it as it is.
    m_isSent = m_isSent && !isFirst;
    const bool hasFolders = !isFirst || std::ranges::any_of(page.Items, &CloudFile::IsDirectory);
    const QString hint = !m_target.IsWritable() ? ReadOnlyHint
                         : hasFolders           ? "选择文件夹进入，或确认上传到当前目录。"
                                                : "选择文件夹进入，或确认上传到当前目录。 当前目录没有子文件夹。";
    m_status->SetText((hint + ' ' + m_target.Drive()->WriteScope).trimmed());
}

void UploadDialog::Render()
{
    for (const auto& [button, drive] :
         {std::pair(m_baidu, &CloudDrive::Baidu), std::pair(m_quark, &CloudDrive::Quark)}) {
        const bool isChosen = m_target.Drive() == drive;
        button->SetText(drive->Name + QString(isChosen ? "（已选）" : ""));
        button->Set({.Style = isChosen ? "settings-selected" : "secondary"});
        // m_upload is never null again after the first try, so from then on the drive is fixed for
        // this window, while the folder can still change.
        button->Enable(!m_upload);
    }
    m_confirm->Enable(!m_isRunning && !m_isSent && m_target.CanReceive());
    // m_stop stays stopped after a cancelled run until the next run replaces it, so it means
    // cancelling only together with m_isRunning.
    const bool isCancelling = m_isRunning && m_stop.stop_requested();
    m_close->SetText(isCancelling ? "正在取消…" : "关闭 / 取消上传");
    m_close->Enable(!isCancelling);
}

bool UploadDialog::IsUnfinished() const
{
    return m_isRunning || (m_upload && m_upload->IsUnfinished());
}

/// When the user closes the window during an upload, cancels that and keeps the window open, so that they read how far
/// it came. The next time nothing holds them up any more: a disk may hang.
void UploadDialog::DecideClose(CloseRequest& request)
{
    const bool isOthers = m_left.stop_requested() || Owner()->IsClosed();
    request.Refused = m_isRunning && !m_stop.stop_requested() && !isOthers;
    if (request.Refused)
        Cancel();
}

Task<> UploadDialog::Run()
{
    if (m_isRunning || NeedsSession([this] { Spawn(this, Run()); }))
        co_return;
    const LocalUpload::Target target{DriveOf(m_context.Client, m_target.Drive()->Provider), m_target.Folder()};
    // Goes on with the same LocalUpload only if that is unfinished and has the same target. After
    // a failure in folder A, confirming in B starts anew with all of m_paths, and so does a return
    // to A, because the upload for B has replaced the one for A.
    if (!m_upload || !m_upload->IsUnfinished() || m_upload->Into() != target)
        m_upload = std::make_shared<LocalUpload>(m_session, target, m_paths, m_context.Patience);
    m_stop = {};
    const StillMine mine(this, {m_left, m_stop.get_token()});
    // Progress can reach the UI thread after End. m_isRunning is false by then, so it is dropped
    // instead of following the outcome.
    const auto show = ToUiThread(this, [=, this](const QString& text) {
        if (mine && m_isRunning)
            TellProgress(text);
    });
    m_isRunning = true;
    m_target.Enable(false);
    m_status->SetText("正在检查本地文件…");
    std::exception_ptr failure;
    try {
        co_await OnWorker(this, &LocalUpload::Run, m_upload, show, mine.Stop());
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    // End must come before GoOnAfter: it clears m_isRunning, without which a repeated Run would
    // return at its first check.
    End(failure);
    if (failure)
        GoOnAfter(failure, [this] { Spawn(this, Run()); });
}

void UploadDialog::End(const std::exception_ptr& failure)
{
    m_isRunning = false;
    m_isSent = !failure;
    m_close->ForgetInput(); // it doesn't cancel any more
    m_target.Enable(true);
    const QString kept = "已完成的项目予以保留。";
    const QString item = m_upload->IsUnfinished() ? m_upload->Next().simplified() + "：" : "";
    // The stop decides here, not the kind of exception: whatever fails after a cancel is told as
    // cancelled, without the item's name.
    if (failure)
        return Tell(m_stop.stop_requested() ? "上传已取消，" + kept : item + ReasonFor(failure) + " " + kept);
    Tell(QString("上传完成，共 %1 项。目标：").arg(m_upload->Count()) + m_target.PathText() +
         TextOfMissing(m_upload->Deleted(), "上传"));
    Sent();
    RenewTarget();
}

}
