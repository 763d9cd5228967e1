#pragma once

#include "core/local/FileIndex.h"
#include "core/local/index/DiskThreads.h"
#include "core/local/index/FileSearch.h"
#include "core/local/index/FolderVisit.h"
#include "platform/FolderWatch.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <unordered_map>

namespace Quillmere {

/// The added folders, as they were read and as they have changed since. Paths are bytes and end with a slash.
class FollowedFolders
{
public:
    using Pointer = IndexedFolder::Pointer;
    using Lock = std::unique_lock<std::mutex>;

    FollowedFolders(std::function<void()> restIsHere, FileIndex::Limits limits);

    /// See `FileIndex::Run`.
    void Run(const std::stop_token& stop);

    /// Locks the folders. All public functions below need the lock, and so do their results as long as they are used.
    Lock Enter() { return Lock(m_mutex); }

    /// Every folder that is known.
    const std::vector<FolderPlace>& Places();

    /// Follows exactly these folders, and returns them.
    std::vector<Pointer> Follow(const IndexedFolder::Names& paths);
    /// The folder at the path; null outside of the followed ones. One that isn't known yet is added, and read next.
    Pointer Find(const std::string& path);

    void TakeChanges();
    /// Begins to look for changes that nobody reports. False if an earlier search has begun that and couldn't wait.
    bool LookAgain(const std::vector<Pointer>& folders);
    /// The same for a name in a folder. False if its changes are reported.
    bool LookAgain(IndexedFolder& folder, std::string_view name);

    /// Waits until all in the folders has been read. Returns false when that takes longer than users wait.
    bool Await(const std::vector<Pointer>& folders, Lock& lock, const std::stop_token& stop);
    /// Whether all in the folders has been read; else `restIsHere` will be called. Throws if nothing can be shown yet.
    static bool IsComplete(const std::vector<Pointer>& folders);

private:
    using Visit = IndexedFolder::Visit;
    using RestState = IndexedFolder::RestState;
    using Time = std::chrono::steady_clock::time_point;

    Pointer AddTop(const std::string& path);
    Pointer AddFolder(IndexedFolder& parent, const std::string& name);
    void Forget(const Pointer& folder);
    void AddPlaces(IndexedFolder& folder, const std::string& path);
    void Reset(IndexedFolder& folder);
    void Unwatch(IndexedFolder& folder);

    void LookAgain(IndexedFolder& folder);
    void Plan(IndexedFolder& folder, Visit visit);
    void Plan(IndexedFolder& folder, const std::string& name);
    void Start(IndexedFolder& folder);

    void Work(const Pointer& folder, const std::stop_token& stop);
    void CarryOutNext(IndexedFolder& folder, Lock& lock, const std::stop_token& stop);
    void Prepare(IndexedFolder& folder, const OpenFolder& open, Visit visit, FolderErrand& errand);
    void Keep(IndexedFolder& folder, const FolderErrand& errand, FolderFindings findings);
    bool TellEnd(IndexedFolder& folder);

    void Take(const FolderChange& change);
    void Move(const FolderChange& change);
    void Move(IndexedFolder& from, const std::string& name, IndexedFolder& to, const std::string& newName);
    void TakeMounts();
    void Remount(const Pointer& top, const std::string& place);
    void Remount(IndexedFolder& folder, std::string_view place);

    const std::function<void()> m_restIsHere;
    const FileIndex::Limits m_limits;

    std::mutex m_mutex;
    std::condition_variable_any m_read;
    std::map<std::string, Pointer> m_tops;
    std::vector<FolderPlace> m_places; // empty after a change
    std::unordered_map<int, IndexedFolder*> m_watched;
    FolderWatch m_watch;
    DiskThreads m_disks; // the last, as its threads use the others
};

}
