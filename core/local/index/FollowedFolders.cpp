/*
 * Keeps a tree of folders in memory in step with the disk. Watch events and searches only mark
 * what is to be read: `Plan` notes it, and `Start` hands the folder to a disk thread. There `Work`
 * repeats `CarryOutNext`, which opens and reads the folder without the lock, while `Keep` merges
 * the findings under it and plans the folders found inside, so that reading goes down level by
 * level. `TellEnd` then wakes the searches that sit in `Await`. One mutex guards the whole tree.
 */
#include "core/local/index/FollowedFolders.h"

#include "base/Clock.h"
#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "platform/OpenFolder.h"

#include <algorithm>
#include <thread>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// Long enough for changes that were just reported. Searches wait so long even while a disk hangs.
constexpr auto Moment = 50ms;

/// The first name of a path below some folder, which is taken off the path.
std::string TakeName(std::string_view& path)
{
    // The path must hold a slash: "b/c/" gives "b" and leaves "c/". Without one, `end + 1` wraps
    // to 0, nothing is taken off, and a loop over the names would not end.
    const size_t end = path.find('/');
    const std::string name(path.substr(0, end));
    path.remove_prefix(end + 1);
    return name;
}

/// Does without the lock what can take long, or hang. Returns nothing if the disk refuses it.
template <class Action>
std::optional<std::invoke_result_t<Action>> OnDisk(FollowedFolders::Lock& lock, Action action)
{
    std::optional<std::invoke_result_t<Action>> result;
    // Other threads can change the tree until the lock is back, so callers must check afterwards
    // whether the folder was forgotten or renamed.
    lock.unlock();
    try {
        result.emplace(action());
    } catch (const Exception&) {
    }
    lock.lock();
    return result;
}

/// Whether a later change can't have the same time. Some disks count in steps of two seconds.
bool IsSettled(const DateTime& modifiedAt)
{
    // A folder changed 1 s ago isn't settled. `Prepare` then stores no time, which differs from
    // any real one, so the next `IfChanged` visit without a watch reads it whole.
    return SystemClock.Now() - modifiedAt > 2s;
}

}

FollowedFolders::FollowedFolders(std::function<void()> restIsHere, FileIndex::Limits limits)
    : m_restIsHere(std::move(restIsHere)), m_limits(limits), m_watch(limits.Watches)
{
}

void FollowedFolders::Run(const std::stop_token& stop)
{
    while (!stop.stop_requested()) {
        m_watch.Wait(stop);
        try {
            // The lock ends with the `try` block, so searches can get in during the sleep below.
            const Lock lock = Enter();
            TakeChanges();
        } catch (...) {
            ReportError(std::current_exception(), "FileIndex");
        }
        // More may follow: one look at a folder serves many changes. The system keeps them for much longer.
        std::this_thread::sleep_for(20ms);
    }
    m_disks.End();
}

std::vector<FollowedFolders::Pointer> FollowedFolders::Follow(const IndexedFolder::Names& paths)
{
    std::erase_if(m_tops, [&](const auto& top) {
        if (paths.contains(top.first))
            return false;
        Forget(top.second);
        return true;
    });
    std::vector<Pointer> tops;
    for (const std::string& path : paths) {
        const auto top = m_tops.find(path);
        tops.push_back(top == m_tops.end() ? AddTop(path) : top->second);
    }
    return tops;
}

FollowedFolders::Pointer FollowedFolders::AddTop(const std::string& path)
{
    const auto top = std::make_shared<IndexedFolder>(path);
    // Overwrites an entry of the same path, which `Remount` relies on.
    m_tops.insert_or_assign(path, top);
    m_places.clear();
    Plan(*top, Visit::Always);
    return top;
}

FollowedFolders::Pointer FollowedFolders::AddFolder(IndexedFolder& parent, const std::string& name)
{
    const auto folder = std::make_shared<IndexedFolder>();
    // Goes in before `Plan`, because `Start` asks for the path, and that comes from the parent.
    parent.Insert(name, folder);
    m_places.clear();
    Plan(*folder, Visit::Always);
    return folder;
}

FollowedFolders::Pointer FollowedFolders::Find(const std::string& path)
{
    const auto top = std::ranges::find_if(m_tops, [&](const auto& each) { return path.starts_with(each.first); });
    if (top == m_tops.end())
        return nullptr;
    Pointer folder = top->second;
    // With the top "/a/" and the path "/a/b/c/", "b" is looked up first, then "c" in it. Unknown
    // names are added without asking the disk.
    for (std::string_view rest = std::string_view(path).substr(top->first.size()); !rest.empty();) {
        const std::string name = TakeName(rest);
        const Pointer inner = folder->Find(name);
        folder = inner ? inner : AddFolder(*folder, name);
    }
    return folder;
}

const std::vector<FolderPlace>& FollowedFolders::Places()
{
    // The places hold plain pointers into the tree, so whatever adds, moves or drops a folder must
    // clear them.
    if (m_places.empty())
        for (const auto& [path, top] : m_tops)
            AddPlaces(*top, path);
    return m_places;
}

void FollowedFolders::AddPlaces(IndexedFolder& folder, const std::string& path)
{
    m_places.push_back({&folder, path});
    for (const auto& [name, inner] : folder.Folders())
        AddPlaces(*inner, path + name + '/');
}

void FollowedFolders::Forget(const Pointer& folder)
{
    m_places.clear();
    // An inner folder must have left its parent through `Remove` before: forgetting sets its
    // pending count to 0 without taking it off the counts above.
    folder->ForEach([&](IndexedFolder& each) {
        Unwatch(each);
        each.Forget();
    });
    m_read.notify_all(); // nobody needs to wait for it
}

void FollowedFolders::Reset(IndexedFolder& folder)
{
    // Each `Remove` changes the map, so this takes the first folder until none is left. The folder
    // itself stays in the tree, with its pending mark.
    while (!folder.Folders().empty())
        Forget(folder.Remove(folder.Folders().begin()->first));
    Unwatch(folder);
    folder.Files = {};
    // With `Id` 0 the next visit reads the folder whole, whatever `ModifiedAt` still says.
    folder.Id = 0;
}

void FollowedFolders::Unwatch(IndexedFolder& folder)
{
    if (!folder.Watch)
        return;
    m_watch.Remove(*folder.Watch);
    // The map holds plain pointers, so the entry must go before the folder does, or a late change
    // would reach a dead one.
    m_watched.erase(*folder.Watch);
    folder.Watch.reset();
}

void FollowedFolders::Plan(IndexedFolder& folder, Visit visit)
{
    // Relies on the order of the enum: a later `IfChanged` doesn't lower an `Always` that still
    // waits.
    folder.Next = std::max(folder.Next, visit);
    Start(folder);
}

void FollowedFolders::Plan(IndexedFolder& folder, const std::string& name)
{
    folder.Changed.insert(name);
    Start(folder);
}

void FollowedFolders::Start(IndexedFolder& folder)
{
    // One job at a time for a folder. The running one finds what was just added, as `Work` checks
    // for more and clears the mark without giving up the lock in between.
    if (folder.IsPending())
        return;
    // The job shares ownership, so the folder outlives its removal from the tree while a thread
    // reads it.
    m_disks.Start(folder.Path(),
                  [this, folder = folder.shared_from_this()](const std::stop_token& stop) { Work(folder, stop); });
    // The caller holds the lock, so `Work` can't look at the folder before the mark is set.
    folder.SetPending(true);
}

void FollowedFolders::Work(const Pointer& folder, const std::stop_token& stop)
{
    Lock lock = Enter();
    while (!folder->IsForgotten() && (folder->Next != Visit::None || !folder->Changed.empty()))
        CarryOutNext(*folder, lock, stop);
    folder->SetPending(false);
    const bool isRestHere = TellEnd(*folder);
    // The callback runs without the lock, so that it may enter the folders itself.
    lock.unlock();
    if (isRestHere && m_restIsHere)
        m_restIsHere();
}

void FollowedFolders::CarryOutNext(IndexedFolder& folder, Lock& lock, const std::stop_token& stop)
{
    // The plan is taken out before the disk is asked. What is planned meanwhile stays for the next
    // round in `Work`.
    const Visit visit = std::exchange(folder.Next, Visit::None);
    FolderErrand errand{folder.Path(), visit == Visit::Always, std::exchange(folder.Changed, {})};
    std::optional<OpenFolder> open = OnDisk(lock, [&] { return OpenFolder(errand.Path); });
    if (folder.IsForgotten() || folder.Path() != errand.Path) { // renamed meanwhile
        // The changed names taken above would be lost, so the whole folder is read at its new
        // path. For a forgotten one, `Work` ends its loop all the same.
        folder.Next = Visit::Always;
        return;
    }
    std::optional<FolderFindings> findings;
    if (open) {
        // The watch must be set up before the reading, so that a change during the reading is
        // reported too.
        Prepare(folder, *open, visit, errand);
        findings = OnDisk(lock, [&] { return CarryOut(errand, *open, stop); });
    }
    if (findings && !folder.IsForgotten())
        Keep(folder, errand, std::move(*findings));
    else
        Reset(folder);
}

void FollowedFolders::Prepare(IndexedFolder& folder, const OpenFolder& open, Visit visit, FolderErrand& errand)
{
    const FileStatus& now = open.Status();
    if (folder.Id != 0 && folder.Id != now.Id) // another one has taken its place
        Reset(folder);
    // Nothing was read yet, or `Reset` has just dropped it, so single names wouldn't do.
    errand.IsWhole |= folder.Id == 0;
    if (!folder.Watch && !m_disks.IsRemote(errand.Path)) {
        folder.Watch = m_watch.Add(open.Link());
        if (folder.Watch) {
            m_watched[*folder.Watch] = &folder;
            // Nobody reported what changed between the last reading and this watch.
            errand.IsWhole = true;
        }
    }
    // With a watch, an `IfChanged` visit to a known folder needs no whole reading, as its changes
    // come by name.
    errand.IsWhole |= visit == Visit::IfChanged && !folder.Watch && folder.ModifiedAt != now.ModifiedAt;
    folder.Id = now.Id;
    // This time was taken before the reading, so a change during it shows as a difference at the
    // next visit.
    folder.ModifiedAt = IsSettled(now.ModifiedAt) ? std::optional(now.ModifiedAt) : std::nullopt;
}

void FollowedFolders::Keep(IndexedFolder& folder, const FolderErrand& errand, FolderFindings findings)
{
    IndexedFolder::Names gone = errand.Changed;
    if (errand.IsWhole) {
        folder.Files = std::move(findings.Files);
        // After a whole reading, each known folder counts as gone unless it was found again.
        for (const auto& [name, inner] : folder.Folders())
            gone.insert(name);
    } else if (!errand.Changed.empty())
        folder.Files.Replace(errand.Changed, findings.Files);
    // If "a" and "b" have changed and only the folder "b" was found, "a" is dropped here. A name
    // that was no folder gives null and is passed over.
    for (const std::string& name : gone)
        if (!findings.Folders.contains(name))
            if (const Pointer inner = folder.Remove(name))
                Forget(inner);
    // These are planned before `Work` clears this folder's own mark, so the counts above don't
    // fall to 0 while something below is still unread.
    for (const std::string& name : findings.Folders)
        if (const Pointer inner = folder.Find(name))
            Plan(*inner, Visit::IfChanged); // it may be another one
        else
            AddFolder(folder, name);
}

/// Wakes the searches that wait for the folder, or for one that it lies in. Returns whether one was answered before.
bool FollowedFolders::TellEnd(IndexedFolder& folder)
{
    bool isRestHere = false;
    // Stops at the first folder with something pending, since those above it count that too.
    for (IndexedFolder* each = &folder; each && !each->HasPending(); each = each->Parent()) {
        each->WasRead = true;
        if (each->AwaitedSince)
            m_read.notify_all();
        each->AwaitedSince.reset();
        if (each->Rest != RestState::Owed)
            continue;
        each->Rest = RestState::Here;
        isRestHere = true;
    }
    return isRestHere;
}

void FollowedFolders::TakeChanges()
{
    for (const FolderChange& change : m_watch.Take())
        Take(change);
}

void FollowedFolders::Take(const FolderChange& change)
{
    // A change can name a watch that was given up in the meantime; it then finds no folder.
    const auto folder = m_watched.find(change.Folder);
    switch (change.What) {
    case FolderChange::Kind::Entry:
        if (folder != m_watched.end() && !IsLeftOut(folder->second->Path(), change.Name))
            Plan(*folder->second, change.Name);
        break;
    case FolderChange::Kind::Moved: Move(change); break;
    case FolderChange::Kind::Unwatched:
        // From now on searches look at the folder themselves, through `LookAgain`.
        if (folder != m_watched.end())
            Unwatch(*folder->second);
        break;
    case FolderChange::Kind::Everything:
        for (const auto& [path, top] : m_tops)
            top->ForEach([&](IndexedFolder& each) { Plan(each, Visit::Always); });
        break;
    case FolderChange::Kind::Mounts: TakeMounts(); break;
    }
}

/// Moves a folder, which keeps what was read of it. Both names are looked at all the same: there may be more to it.
void FollowedFolders::Move(const FolderChange& change)
{
    const auto from = m_watched.find(change.Folder);
    const auto to = m_watched.find(change.NewFolder);
    if (from != m_watched.end() && to != m_watched.end())
        Move(*from->second, change.Name, *to->second, change.NewName);
    Take({.Folder = change.Folder, .Name = change.Name});
    Take({.Folder = change.NewFolder, .Name = change.NewName});
}

void FollowedFolders::Move(IndexedFolder& from, const std::string& name, IndexedFolder& to, const std::string& newName)
{
    const Pointer folder = from.Find(name);
    // What was read lately can be ahead of the changes, so that the new place seems to lie in the folder itself.
    if (!folder || folder->Contains(&to) || IsLeftOut(to.Path(), newName))
        return;
    // `Remove` takes the pending count off the old parents and `Insert` adds it to the new ones.
    // The watch stays valid, as the object is the same, and a job about to read under the old path
    // notices the new one in `CarryOutNext`.
    from.Remove(name);
    if (const Pointer replaced = to.Remove(newName))
        Forget(replaced);
    to.Insert(newName, folder);
    m_places.clear();
}

void FollowedFolders::TakeMounts()
{
    // The inner loop runs over a copy, as `Remount` replaces entries of `m_tops`.
    for (const std::string& place : m_disks.Update())
        for (const auto& [path, top] : std::map(m_tops))
            Remount(top, place);
}

/// Reads anew what lies in `place`, which belongs to another disk now.
void FollowedFolders::Remount(const Pointer& top, const std::string& place)
{
    const std::string path = top->Path();
    // For the place "/mnt/", the top "/mnt/x/" is replaced altogether. For "/mnt/x/y/", only "y"
    // in that top is.
    if (path.starts_with(place)) {
        Forget(top);
        // A search that was answered without the rest is still owed the call, so the new top takes
        // over its state.
        AddTop(path)->Rest = top->Rest;
    } else if (place.starts_with(path))
        Remount(*top, std::string_view(place).substr(path.size()));
}

void FollowedFolders::Remount(IndexedFolder& folder, std::string_view place)
{
    const std::string name = TakeName(place);
    const Pointer inner = folder.Find(name);
    if (inner && !place.empty())
        return Remount(*inner, place);
    // The folder around it is read whole, finds the place again and adds it as new. If a name on
    // the way isn't known, the last known folder is read instead.
    if (inner)
        Forget(folder.Remove(name));
    Plan(folder, Visit::Always);
}

bool FollowedFolders::LookAgain(const std::vector<Pointer>& folders)
{
    bool hasBegun = false;
    // One that is `Owed` is left alone, as its earlier look still runs. `Here` skips the look just
    // once, so that the search after `restIsHere` takes what has come instead of beginning anew.
    for (const Pointer& folder : folders)
        if (folder->Rest == RestState::None) {
            hasBegun = true;
            LookAgain(*folder);
        } else if (folder->Rest == RestState::Here)
            folder->Rest = RestState::None;
    return hasBegun;
}

void FollowedFolders::LookAgain(IndexedFolder& folder)
{
    Plan(folder, Visit::IfChanged); // it may have moved together with one that isn't followed
    // When the numbers are equal, each folder has a watch and the walk is spared.
    if (m_watched.size() < Places().size())
        folder.ForEach([&](IndexedFolder& each) {
            if (!each.Watch)
                Plan(each, Visit::IfChanged);
        });
}

bool FollowedFolders::LookAgain(IndexedFolder& folder, std::string_view name)
{
    if (!folder.Watch)
        Plan(folder, std::string(name));
    return !folder.Watch;
}

bool FollowedFolders::Await(const std::vector<Pointer>& folders, Lock& lock, const std::stop_token& stop)
{
    const Time now = std::chrono::steady_clock::now();
    const auto isRead = [now](const Pointer& folder) {
        // `TellEnd` clears the time, so work that turns up later gets its full patience.
        if (folder->HasPending() && !folder->AwaitedSince) // also if there is more to read since it was told
            folder->AwaitedSince = now;
        return !folder->HasPending();
    };
    std::ranges::for_each(folders, isRead); // their time begins together
    bool areAllRead = true;
    for (const Pointer& folder : folders) {
        const auto patience = folder->WasRead ? m_limits.LaterReadings : m_limits.FirstReading;
        // The patience counts from the first search that waited. If it were 1 s and another search
        // had begun 3 s ago, this one would wait just the 50 ms.
        const Time end = std::max(now + Moment, folder->AwaitedSince.value_or(now) + patience);
        // Waiting gives up the lock, so the tree may be another afterwards. A stop ends the wait
        // too, and the check below turns it into an exception.
        areAllRead &= m_read.wait_until(lock, stop, end, [&] { return isRead(folder); });
    }
    ThrowIfCancelled(stop);
    return areAllRead;
}

bool FollowedFolders::IsComplete(const std::vector<Pointer>& folders)
{
    bool isComplete = true;
    bool isEmpty = true;
    for (const Pointer& folder : folders) {
        isEmpty &= folder->Id == 0 || folder->IsInDoubt();
        isComplete &= !folder->HasPending();
        // Marked before the exception below, so that `restIsHere` follows in that case as well.
        if (folder->HasPending())
            folder->Rest = RestState::Owed;
    }
    // Once nothing is pending, an empty result counts as an answer, even if the disk refused each
    // folder.
    if (isEmpty && !isComplete)
        throw Exception::ForUser(ErrorKind::Io, FilesNotReady);
    return isComplete;
}

}
