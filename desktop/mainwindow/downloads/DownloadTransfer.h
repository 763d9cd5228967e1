#pragma once

#include "core/service/DownloadProgress.h"
#include "desktop/mainwindow/downloads/DownloadTask.h"
#include "ui/Tasks.h"

namespace Quillmere {

/// Fetches what the main window's task is about, and tells the task how far that is. Each is for one attempt, and made
/// when that has begun.
class DownloadTransfer
{
public:
    virtual ~DownloadTransfer() = default;

    /// Returns when all is on the disk.
    virtual Task<> Run() = 0;
    /// The session that the service has refused, when it fails for that.
    virtual QString Session() const = 0;
    /// The service may have taken them. It takes none for the same file again.
    virtual bool HasOfferedCoupons() const { return false; }

    /// What the user is told in the end.
    struct Outcome
    {
        QString Status = "文件已保存，可在下载任务中打开";
        QString Detail = ""; // empty: where the file is
    };
    virtual Outcome Result() const { return {}; }
};

/// Shows the bytes of a file in the task. For the thread that transfers.
inline DownloadProgress ShowProgress(QObject* owner, DownloadTask& task)
{
    const auto report = ToUiThread(owner, [&task](const ProgressReport& progress) { task.Report(progress); });
    return [report, meter = ProgressMeter(task.File()->Size)](qint64 bytes) mutable {
        if (const auto progress = meter.Take(bytes))
            report(*progress);
    };
}

}
