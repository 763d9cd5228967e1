#pragma once

#include "core/drives/FileDownload.h"
#include "core/drives/FolderProgress.h"
#include "core/drives/ShareImport.h"

#include <chrono>

namespace Quillmere {

/// How the drive gives the files of a share that was saved into it.
struct ShareSource
{
    const ShareDrive& Drive;
    /// Saves the copy of one item, and returns its SHA-256.
    std::function<QString(const ShareItem& item, const QString& target, const FileDownload& options,
                          std::stop_token stop)>
        Fetch;
    /// What a checkpoint says of the item's partial file; nothing when it belongs to another file.
    std::function<std::optional<qint64>(const ShareItem& item, const QByteArray& checkpoint)> PartialSize;
};

/// Brings the files of a share, once the service has copied them into the user's drive, into the import's folder, one
/// after another. A run that was cut off anywhere is continued by the next.
class ShareDownload
{
public:
    /// Until `Run` has ended, however it ends, the import belongs to it. It is saved in `folder`.
    ShareDownload(const ShareSource& source, ShareImport& import, QString folder);

    void Run(const FolderProgressReceiver& progress, std::stop_token stop);

private:
    void RequireFittingList() const;
    void MakeFolders() const;
    qint64 MissingBytes(const ShareItem& item) const;
    qint64 KeptBytes(const ShareItem& item) const;
    void FetchAll(const FolderProgressReceiver& progress, std::stop_token stop);
    void Fetch(const ShareItem& item, const DownloadProgress& progress, std::stop_token stop);
    bool HasCome(const ShareItem& item) const;
    void CheckFetched(const ShareItem& item, std::stop_token stop);
    bool IsIntact(const ShareItem& item, const QString& path, std::stop_token stop) const;
    void RefuseChanges();
    void Settle();
    void Complete(const ShareItem& item);
    void End();
    bool IsSettlingDue() const;

    const QString& PathOf(const ShareItem& item) const { return m_paths[size_t(item.Index)]; }
    QString PartialOf(const ShareItem& item) const { return PathOf(item) + m_source.Drive.PartialSuffix; }

    const ShareSource& m_source;
    ShareImport& m_import;
    const QString m_folder;
    const ShareJob m_job;
    const std::vector<QString> m_paths; // by an item's index
    std::vector<ShareItem> m_files;     // in their order
    qint64 m_missingBytes = 0;          // of all files that haven't come yet
    std::vector<ShareItem> m_fetched;   // complete, and still under their partial names
    std::vector<ShareItem> m_changed;   // moved or changed by the user, who hasn't heard of it yet
    std::chrono::steady_clock::time_point m_settled = std::chrono::steady_clock::now();
};

}
