#pragma once

#include "core/service/DownloadProgress.h"
#include "desktop/mainwindow/downloads/DownloadTask.h"
#include "ui/Tasks.h"

namespace Quillmere {

/// Fetches what the main window's task is about, and tells the task how far it has got. Each is for one attempt, and
/// made when that has begun.
class DownloadTransfer
{
public:
    virtual ~DownloadTransfer() = default;

    /// Runs the transfer, and returns when all is on the disk.
    virtual Task<> Run() = 0;
    /// The session that it has used last. If the service has refused one, it was this.
    virtual QString Session() const = 0;
    /// Whether the service may have taken coupons, and takes none for the same file again.
    virtual bool HasOfferedCoupons() const { return false; }

    /// What the user is told in the end.
    struct Outcome
    {
        QString Status = "文件已保存，可在下载任务中打开";
        QString Detail = ""; // empty: where the file is
    };
    virtual Outcome Result() const { return {}; }
};

/// Shows in the task how far the download is, as long as the user wants it: one that was left behind may report later
/// than the next begins. For the thread that transfers.
inline std::function<void(const ProgressReport&)> ReportTo(QObject* owner, DownloadTask& task)
{
    return ToUiThread(owner, [&task, stop = task.Stop()](const ProgressReport& progress) {
        if (!stop.stop_requested())
            task.Report(progress);
    });
}

/// The same for the bytes of a file.
inline DownloadProgress ShowProgress(QObject* owner, DownloadTask& task)
{
    const auto report = ReportTo(owner, task);
    return [report, meter = ProgressMeter(task.File()->Size)](qint64 bytes) mutable {
        if (const auto progress = meter.Take(bytes))
            report(*progress);
    };
}

}
