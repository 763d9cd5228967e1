/*
 * Runs downloads from the user's drives on a worker and passes their progress on to the download
 * task. Both transfers take their session and stop token from the common base, and the folder
 * transfer also thins out its progress on the way. Run has to finish before Result is asked, as
 * Result reads the counts that Run has stored.
 */
#include "desktop/mainwindow/downloads/DriveTransfers.h"

#include "core/LibraryClient.h"
#include "core/service/ReportPace.h"
#include "desktop/shell/Account.h"

namespace Quillmere {

namespace {

ProgressReport ReportOf(const FolderProgress& progress)
{
    const QString count = QString("已下载 %1/%2 个文件").arg(progress.Completed).arg(progress.Files);
    return {.Bytes = progress.Bytes,
            .Total = progress.Total,
            .Detail = progress.Filename.isEmpty() ? count : count + " · " + progress.Filename};
}

/// Picks what is worth showing: each finished file, and in between seven reports a second. For the thread that
/// transfers.
FolderProgressReceiver Picked(const std::function<void(const ProgressReport&)>& report)
{
    // `completed` starts at -1, which no count of files equals, so the first report passes. Later,
    // going from 3 to 4 files passes at once, while more bytes at 4 files wait until the pace is
    // due.
    return [report, completed = -1, pace = ReportPace()](const FolderProgress& progress) mutable {
        if (!pace.IsDue() && progress.Completed == completed)
            return;
        completed = progress.Completed;
        report(ReportOf(progress));
    };
}

}

DriveTransfer::DriveTransfer(QObject* owner, const UserAccess& access, DownloadTask& task)
    : m_owner(owner),
      m_client(access.Client),
      m_task(task),
      m_session(access.User.Session()),
      m_isWanted(owner, {task.Stop()})
{
}

Task<> DriveFileTransfer::Run()
{
    const DownloadRecord& file = *m_task.File();
    co_await OnWorker(m_owner, &Drive::Download, DriveOf(m_client, file.Drive), m_session, file.InDrive(), file.Target,
                      QString(), ShowProgress(m_owner, m_task), m_isWanted.Stop());
}

Task<> DriveFolderTransfer::Run()
{
    const DownloadRecord& folder = *m_task.File();
    m_result = co_await OnWorker(m_owner, &LibraryClient::QuarkDownloadDirectory, m_client, m_session, folder.Document,
                                 folder.Target, Picked(ReportTo(m_owner, m_task)), m_isWanted.Stop());
    // Picked may have dropped the last bytes, so the final sums are reported once more, unless
    // nobody wants the transfer any longer.
    if (m_isWanted)
        m_task.Report({.Bytes = m_result.Bytes, .Total = m_result.Total});
}

DownloadTransfer::Outcome DriveFolderTransfer::Result() const
{
    return {.Status = "文件夹下载完成，可在下载任务中打开",
            .Detail = QString("已下载 %1 个文件，文件夹已保存到 ").arg(m_result.Files) + m_task.File()->Target};
}

}
