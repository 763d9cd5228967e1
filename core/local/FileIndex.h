#pragma once

#include "core/local/LocalFile.h"

#include <QStringList>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>
#include <vector>

namespace Quillmere {

/// Stands in the status line, and tells why a search fails, while the folders are still being read.
constexpr const char* FilesNotReady = "正在准备文件列表，请稍后刷新。";

struct FileQuery
{
    /// All folders that the user has added. The index follows these and forgets others.
    QStringList AddedFolders;
    /// The only folder to search: an added one, or one that lies in it. Empty: all of them.
    QString Folder;
    /// A piece of the path, whatever its case, or one of the name as `AsInNames` has it. Empty: every file.
    QString Text;
    /// Such as "PDF". Only files that have one of them are found, or only those that have none of them.
    QStringList Extensions;
    bool LeavesExtensionsOut = false;
    /// 1 to 20,000.
    int Limit = 500;
};

struct FoundFiles
{
    std::vector<LocalFile> Files; // newest first
    /// False if the folders haven't been read to their end yet. The index tells when the rest is there.
    bool IsComplete = true;
    /// Files and folders that can't be found because no `QString` carries their names, whatever the query's text.
    int UnreadableNames = 0;
};

/// Finds the user's files in the added folders at once: it reads these folders at the first search, keeps their files'
/// names in memory, and follows what changes. It leaves out links, hidden files and folders, and unfinished downloads.
///
///     m_index = std::make_shared<FileIndex>(ToUiThread(this, [this] { Refresh(); }));
///     Spawn(this, [this]() -> Task<> { co_await OnWorker(this, &FileIndex::Run, m_index); });
///     …
///     const FoundFiles found = co_await OnWorker(this, &FileIndex::Search, m_index, query, stop);
class FileIndex
{
public:
    struct Limits
    {
        /// How long a search waits for folders that are read for the first time, and again.
        std::chrono::milliseconds FirstReading = std::chrono::seconds(10);
        std::chrono::milliseconds LaterReadings = std::chrono::seconds(1);
        /// How many folders tell what changes in them; others are looked at again for each search. None: half of those
        /// that the system allows its user.
        std::optional<int> Watches = {};
    };

    /// `restIsHere` is called on any thread, when an answer that wasn't complete would be so now.
    explicit FileIndex(std::function<void()> restIsHere, Limits limits);
    explicit FileIndex(std::function<void()> restIsHere = {}) : FileIndex(std::move(restIsHere), Limits()) {}
    ~FileIndex();

    /// To be called on a thread of its own, where it follows the changes. After the stop it returns as soon as nobody
    /// reads a disk any more: never, if a disk hangs, so that the program's end notices.
    void Run(std::stop_token stop);

    /// Never touches a disk itself. When nothing has been read in time, it throws `FilesNotReady`.
    FoundFiles Search(FileQuery query, std::stop_token stop);

private:
    const std::unique_ptr<class FollowedFolders> m_folders;
};

}
