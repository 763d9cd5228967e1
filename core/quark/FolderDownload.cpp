/*
 * Works out the path of each item in advance, then makes the folders and fetches the files one by
 * one. Each file is written to the same place in a hidden working folder, checked and moved to its
 * own path. `m_progress` counts finished files, and `Report` adds the bytes of the current one to
 * a copy.
 */
#include "core/quark/FolderDownload.h"

#include "base/Files.h"
#include "core/drives/LinkGuard.h"
#include "platform/FreeSpace.h"
#include "platform/Moves.h"

#include <QDir>

#include <cerrno>

namespace Quillmere {

namespace {

/// A new folder that disappears with what it holds.
class WorkFolder
{
public:
    explicit WorkFolder(const QString& parent)
        : m_path(parent + "/.tarvane-download-" + QUuid::createUuid().toString(QUuid::Id128))
    {
        MakeFolder(m_path);
    }
    ~WorkFolder() { QDir(m_path).removeRecursively(); }
    WorkFolder(const WorkFolder&) = delete;

    QString FilePath() const { return m_path + "/content"; }

private:
    const QString m_path;
};

const QString LinkMessage = "下载位置包含链接，请选择实际文件夹。";

}

// The tree, the callback and the receiver are kept by reference, so they must outlive this object.
FolderDownload::FolderDownload(const FolderTree& tree, const QString& target, const Fetch& fetch,
                               const FolderProgressReceiver& receiver)
    : m_tree(tree), m_fetch(fetch), m_receiver(receiver)
{
    m_progress.Total = tree.TotalBytes;
    for (const FolderTree::Item& item : tree.Items) {
        // Needs each parent to come before its children, as its path is looked up here. An item
        // without a parent gets `target` itself, and a child "a" of it gets `target` + "/a".
        m_paths.push_back(item.Parent < 0 ? target : m_paths[size_t(item.Parent)] + '/' + item.File.Name);
        m_progress.Files += !item.File.IsDirectory;
    }
}

FolderProgress FolderDownload::Run(std::stop_token stop)
{
    // Comes before anything is created, so a full disk leaves no empty folders behind.
    if (FreeSpace(m_paths.front()) < m_progress.Total)
        ThrowSystemError(ENOSPC, m_paths.front());
    MakeFolders(stop);
    Report(0);
    // Lies within the target folder, which must exist by now, and is removed on every way out,
    // exceptions included.
    const WorkFolder work(m_paths.front());
    for (size_t index = 0; index < m_paths.size(); index++) {
        const CloudFile& file = m_tree.Items[index].File;
        if (file.IsDirectory)
            continue;
        ThrowIfCancelled(stop);
        Concerning(m_tree.PathOf(index), [&] { Download(file, m_paths[index], work.FilePath()); });
    }
    m_progress.Filename = "";
    return m_progress;
}

void FolderDownload::MakeFolders(const std::stop_token& stop) const
{
    for (size_t index = 0; index < m_paths.size(); index++) {
        if (!m_tree.Items[index].File.IsDirectory)
            continue;
        ThrowIfCancelled(stop);
        RefuseLinks(m_paths[index], LinkMessage);
        MakeFolder(m_paths[index]);
    }
}

void FolderDownload::Download(const CloudFile& file, const QString& path, const QString& workPath)
{
    m_progress.Filename = file.Name;
    m_fetch(file, workPath, [this](qint64 bytes) { Report(bytes); });
    // A file whose size differs from the listing never reaches its place, and the run ends.
    if (QFileInfo(workPath).size() != file.SizeBytes)
        throw LibraryException("QUARK_FILE_CHANGED", "目录中的文件已变化，请重新下载");
    // Looks again, since a link may have appeared while the file was being fetched.
    RefuseLinks(path, LinkMessage);
    MoveWithoutReplacing(workPath, path);
    m_progress.Completed++;
    m_progress.Bytes += file.SizeBytes;
    // The file's bytes are now in the total, so nothing is added to them.
    Report(0);
}

void FolderDownload::Report(qint64 bytesOfFile) const
{
    if (!m_receiver)
        return;
    FolderProgress progress = m_progress;
    progress.Bytes += bytesOfFile;
    m_receiver(progress);
}

}
