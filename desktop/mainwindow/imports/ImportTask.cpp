/*
 * Turns import records into the short form that windows show, and reads a folder of them at the
 * start. `ReadImports` goes through the records from the newest to the oldest, rewrites completed
 * ones that still carry their file lists, and returns the result with the oldest first. A record
 * that can't be read is flagged and doesn't stop the others.
 */
#include "desktop/mainwindow/imports/ImportTask.h"

#include "base/Errors.h"
#include "core/drives/ShareImport.h"
#include "desktop/mainwindow/imports/ImportDrive.h"

#include <QDateTime>
#include <QDir>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr int MostCompleted = 1000;

QString TitleOf(const ImportDrive& drive, const ShareImport& import)
{
    return import.Cloud && !import.Cloud->Name.isEmpty() ? import.Cloud->Name
                                                         : drive.Name + QString("分享 · ") + import.ShareId;
}

/// Drops the list of files that earlier versions kept in completed imports. Keeps the time, by which they are sorted.
void Shorten(const ImportDrive& drive, const ShareImport& import, const QFileInfo& file)
{
    if (!import.IsCompleted() || !import.Cloud || import.Cloud->Items.IsEmpty())
        return;
    try {
        const QDateTime written = file.lastModified();
        import.Save(drive.Share(), file.path());
        // Saving has renewed the file's time. Qt sets it on an open file, and `Append` opens it
        // without emptying it.
        QFile shortened(file.filePath());
        if (shortened.open(QIODevice::Append))
            shortened.setFileTime(written, QFileDevice::FileModificationTime);
    } catch (const Exception&) { // it is only slower to read
    }
}

}

ImportTask ImportTask::Of(const ImportDrive& drive, const ShareImport& import)
{
    const QString folder = import.Download ? import.Destination(drive.Share()) : QString();
    const bool lacksPasscode = import.Cloud && import.Cloud->Status == "access_required";
    return {.Id = import.RequestId,
            .Owner = import.Owner,
            .BindingId = import.BindingId,
            .Key = import.Key(),
            .Status = import.Status,
            .Message = import.Message,
            .Title = TitleOf(drive, import),
            .DriveFolder = import.Cloud ? import.Cloud->FolderName : QString(),
            .LocalFolder = folder,
            .HasLocalFolder = import.Download && import.Cloud && import.Cloud->Status == "cloud_saved",
            .TakesPasscode = import.JobId.isEmpty() || lacksPasscode,
            .LacksPasscode = lacksPasscode};
}

// "queued", "paused", "attention" and "completed" don't count.
bool ImportTask::IsUnderWay() const
{
    static const QStringList statuses{"inspecting", "saving", "verifying", "downloading"};
    return statuses.contains(Status);
}

StoredImports ReadImports(const ImportDrive& drive, const QString& folder, std::stop_token stop)
{
    StoredImports stored;
    int completed = 0;
    for (const QFileInfo& file : QDir(folder).entryInfoList({"*.json"}, QDir::Files, QDir::Time)) { // the newest first
        // Stands outside the `try`, so that a cancelled reading ends and isn't taken for an
        // unreadable record.
        ThrowIfCancelled(stop);
        try {
            const ShareImport import = ShareImport::Load(drive.Share(), file.filePath());
            Shorten(drive, import, file);
            // Counts completed imports alone, as `++completed` isn't evaluated for others. The
            // 1,001st newest completed one is left out, while an unfinished one of the same age is
            // kept.
            if (!import.IsCompleted() || ++completed <= MostCompleted)
                stored.Tasks.push_back(ImportTask::Of(drive, import));
        } catch (const Exception&) { // it stays where it is
            stored.HasUnreadable = true;
        }
    }
    std::ranges::reverse(stored.Tasks);
    return stored;
}

}
