#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

namespace Quillmere {

struct FolderChange
{
    enum class Kind {
        Entry,      // `Name` is new in the folder, has changed, or has gone
        Moved,      // its folder `Name` is now `NewName` in `NewFolder`
        Unwatched,  // the folder itself has gone, or its disk
        Everything, // more happened than could be kept: anything may have changed
        Mounts,     // a disk has come or gone
    };

    Kind What = Kind::Entry;
    int Folder = 0;
    std::string Name = {};
    int NewFolder = 0;
    std::string NewName = {};
};

/// Tells what happens in folders, also to files that are written in place. For every thread.
class FolderWatch
{
public:
    /// Takes half of the watches that its user may have, if no other limit is given.
    explicit FolderWatch(std::optional<int> limit = {});
    ~FolderWatch();

    /// Watches a folder. Returns the number that it has in changes, also after it was renamed; none if it is watched
    /// already or can't be. Hangs where a network drive does.
    std::optional<int> Add(const std::string& path);
    void Remove(int folder);

    /// Returns when there is something to take, or at the stop.
    void Wait(std::stop_token stop);
    /// What has happened since the last call. Never waits.
    std::vector<FolderChange> Take();

private:
    struct Files;

    const std::unique_ptr<Files> m_files;
    const int m_limit;
    std::atomic<int> m_count = 0;
    std::atomic<bool> m_mountsChanged = false;
};

}
