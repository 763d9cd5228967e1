/*
 * Reports changes in watched folders through inotify, and changes of the mount table through
 * /proc. `Wait` sleeps until there is news or a stop is requested, and `Take` then empties the
 * queue without blocking and returns the changes as a list. Watches are counted against a limit,
 * and the count falls only when `Take` reads that the system has dropped one.
 */
#include "platform/FolderWatch.h"

#include <QFile>

#include <algorithm>
#include <functional>
#include <unordered_map>

#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <unistd.h>

namespace Quillmere {

namespace {

constexpr uint32_t Events = IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO | IN_CLOSE_WRITE | IN_ATTRIB;

int HalfOfWatches()
{
    // The system's limit holds for all programs of the user together. If it can't be read, the
    // result is 0 and no folder is watched.
    QFile limit("/proc/sys/fs/inotify/max_user_watches");
    return limit.open(QIODevice::ReadOnly) ? limit.readAll().trimmed().toInt() / 2 : 0;
}

/// Turns the system's events into changes.
class Translation
{
public:
    void Add(const inotify_event& event)
    {
        // On an overflow the system has dropped events, so no single folder can be named. Events
        // without a name concern the watched folder itself and are left out.
        if (event.mask & IN_Q_OVERFLOW)
            m_changes.push_back({.What = FolderChange::Kind::Everything});
        else if (event.mask & IN_IGNORED)
            m_changes.push_back({.What = FolderChange::Kind::Unwatched, .Folder = event.wd});
        else if (event.len > 0 && !CompletesMove(event))
            m_changes.push_back({.Folder = event.wd, .Name = event.name});
    }

    std::vector<FolderChange> Changes() && { return std::move(m_changes); }

private:
    /// A folder's move comes in two events. Where one is missing, the folder came from elsewhere, or has left.
    bool CompletesMove(const inotify_event& event)
    {
        // Notes the index that `Add` is about to fill. With two changes so far, a departure with
        // cookie 7 becomes entry 2; the arrival with cookie 7 then rewrites entry 2 and adds none.
        // An index stays valid when the vector grows, a pointer would not.
        if ((event.mask & IN_ISDIR) && (event.mask & IN_MOVED_FROM))
            m_moves[event.cookie] = m_changes.size();
        const auto move = m_moves.find(event.cookie);
        if (!(event.mask & IN_MOVED_TO) || move == m_moves.end())
            return false;
        FolderChange& change = m_changes[move->second];
        change.What = FolderChange::Kind::Moved;
        change.NewFolder = event.wd;
        change.NewName = event.name;
        return true;
    }

    std::vector<FolderChange> m_changes;
    std::unordered_map<uint32_t, size_t> m_moves;
};

}

/// Each is -1 where the system has no more; the rest works without it.
struct FolderWatch::Files
{
    ~Files()
    {
        for (const int file : {Watch, Mounts, Stop})
            ::close(file);
    }

    const int Watch = ::inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    const int Mounts = ::open("/proc/self/mountinfo", O_RDONLY | O_CLOEXEC);
    const int Stop = ::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
};

FolderWatch::FolderWatch(std::optional<int> limit)
    : m_files(std::make_unique<Files>()), m_limit(limit ? *limit : HalfOfWatches())
{
}

FolderWatch::~FolderWatch() = default;

std::optional<int> FolderWatch::Add(const std::string& path)
{
    // IN_MASK_CREATE makes a second watch on the same folder fail, where it would otherwise return
    // the first one's number and be counted twice.
    constexpr uint32_t options = IN_ONLYDIR | IN_EXCL_UNLINK | IN_MASK_CREATE;
    if (m_count >= m_limit)
        return {};
    const int folder = ::inotify_add_watch(m_files->Watch, path.c_str(), Events | options);
    if (folder < 0)
        return {};
    ++m_count;
    return folder;
}

// Leaves the count alone: the system answers with IN_IGNORED, and `Take` counts that.
void FolderWatch::Remove(int folder)
{
    ::inotify_rm_watch(m_files->Watch, folder);
}

void FolderWatch::Wait(std::stop_token stop)
{
    // If the stop was requested before, this runs at once and `poll` returns immediately.
    const std::stop_callback wake(stop, [this] { ::eventfd_write(m_files->Stop, 1); });
    // `poll` skips negative descriptors, so a source that couldn't be opened just stays silent.
    pollfd sources[] = {{m_files->Watch, POLLIN, 0}, {m_files->Mounts, POLLPRI, 0}, {m_files->Stop, POLLIN, 0}};
    ::poll(sources, std::size(sources), -1);
    if (sources[1].revents)
        m_mountsChanged = true;
}

std::vector<FolderChange> FolderWatch::Take()
{
    Translation translation;
    alignas(inotify_event) char buffer[64 * 1024];
    for (ssize_t size = 0; (size = ::read(m_files->Watch, buffer, sizeof(buffer))) > 0;)
        for (const char* at = buffer; at < buffer + size;) {
            const auto* event = reinterpret_cast<const inotify_event*>(at);
            translation.Add(*event);
            // `len` includes the padding after the name: a header of 16 bytes and a `len` of 16
            // put the next event 32 bytes on.
            at += sizeof(inotify_event) + event->len;
        }
    std::vector<FolderChange> changes = std::move(translation).Changes();
    m_count -= int(std::ranges::count(changes, FolderChange::Kind::Unwatched, &FolderChange::What));
    // Reads and clears in one step, so a change that `Wait` notes meanwhile is kept for the next
    // call.
    if (m_mountsChanged.exchange(false))
        changes.push_back({.What = FolderChange::Kind::Mounts});
    return changes;
}

}
