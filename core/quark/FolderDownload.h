#pragma once

#include "core/drives/FolderProgress.h"
#include "core/drives/FolderTree.h"
#include "core/service/DownloadProgress.h"

namespace Quillmere {

/// Copies a listed folder into a new one on the disk, one file after another. A file grows in a working folder and
/// takes its place when it is complete; after a failure, those that are complete stay.
class FolderDownload
{
public:
    /// Saves a file of the drive under this path.
    using Fetch = std::function<void(const CloudFile& file, const QString& path, const DownloadProgress& progress)>;

    FolderDownload(const FolderTree& tree, const QString& target, const Fetch& fetch,
                   const FolderProgressReceiver& receiver);

    FolderProgress Run(std::stop_token stop);

private:
    void MakeFolders(const std::stop_token& stop) const;
    void Download(const CloudFile& file, const QString& path, const QString& workPath);
    void Report(qint64 bytesOfFile) const;

    const FolderTree& m_tree;
    const Fetch& m_fetch;
    const FolderProgressReceiver& m_receiver;
    std::vector<QString> m_paths; // of the tree's items
    FolderProgress m_progress;    // without the current file
};

}
