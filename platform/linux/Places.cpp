/*
 * Works on files by an open folder and a name in it rather than by full path, so that a walk
 * through a tree keeps to the folders it has opened, even if they are renamed meanwhile. An
 * `OpenPlace` owns its descriptor and serves as the folder for places one level down. Failures are
 * thrown with a path put together just for the message.
 */
#include "platform/linux/Places.h"

#include "base/Errors.h"

#include <QFile>

#include <cerrno>
#include <cstring>
#include <memory>
#include <utility>

#include <dirent.h>
#include <unistd.h>

namespace Quillmere {

namespace {

/// The place as a path, for diagnostics.
QString PathOf(const Place& place)
{
    // Where no open folder is given, the link has no target and the name stands alone.
    const QString folder = QFile::symLinkTarget("/proc/self/fd/" + QString::number(place.Folder));
    const QString name = QFile::decodeName(place.Name);
    return folder.isEmpty() ? name : folder + '/' + name;
}

bool IsFolder(const Place& place)
{
    struct stat status;
    return ::fstatat(place.Folder, place.Name, &status, AT_SYMLINK_NOFOLLOW) == 0 && S_ISDIR(status.st_mode);
}

}

void ThrowFor(const Place& place, std::source_location where)
{
    // Read first, because finding the path makes system calls that may change errno.
    const int error = errno;
    ThrowSystemError(error, PathOf(place), where);
}

OpenPlace::OpenPlace(const Place& place, int flags, mode_t mode)
    : m_place(place), m_handle(::openat(place.Folder, place.Name, flags | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, mode))
{
    if (m_handle < 0)
        ThrowFor(place);
}

OpenPlace::~OpenPlace()
{
    if (m_handle >= 0)
        ::close(m_handle);
}

struct stat OpenPlace::Status() const
{
    struct stat status;
    if (::fstat(m_handle, &status) != 0)
        ThrowFor(m_place);
    return status;
}

size_t OpenPlace::Read(std::span<char> into) const
{
    const ssize_t count = TEMP_FAILURE_RETRY(::read(m_handle, into.data(), into.size()));
    if (count < 0)
        ThrowFor(m_place);
    return size_t(count);
}

void OpenPlace::Write(std::span<const char> bytes) const
{
    while (!bytes.empty()) {
        const ssize_t count = TEMP_FAILURE_RETRY(::write(m_handle, bytes.data(), bytes.size()));
        if (count < 0)
            ThrowFor(m_place);
        bytes = bytes.subspan(size_t(count));
    }
}

off_t OpenPlace::Seek(off_t offset, int whence) const
{
    const off_t place = ::lseek(m_handle, offset, whence);
    // ENXIO is how a search for data or holes reports that none follows; the caller gets -1 for
    // it.
    if (place < 0 && errno != ENXIO)
        ThrowFor(m_place);
    return place;
}

void OpenPlace::Resize(off_t size) const
{
    if (::ftruncate(m_handle, size) != 0)
        ThrowFor(m_place);
}

void OpenPlace::Close()
{
    // The handle is given up before the result is known, so the destructor won't close the number
    // again, which may belong to another file by then.
    if (::close(std::exchange(m_handle, -1)) != 0)
        ThrowFor(m_place);
}

struct stat StatusOf(const Place& place)
{
    struct stat status;
    if (::fstatat(place.Folder, place.Name, &status, AT_SYMLINK_NOFOLLOW) != 0)
        ThrowFor(place);
    return status;
}

std::vector<QByteArray> NamesIn(const OpenPlace& folder)
{
    std::vector<QByteArray> names;
    // A second descriptor with its own position: the listing starts at the beginning, and `folder`
    // stays open afterwards.
    const int own = ::openat(folder, ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC); // `closedir` closes it
    const std::unique_ptr<DIR, int (*)(DIR*)> list(own < 0 ? nullptr : ::fdopendir(own), ::closedir);
    if (!list)
        ThrowFor({folder, "."});
    errno = 0;
    while (const dirent* entry = ::readdir(list.get()))
        if (std::strcmp(entry->d_name, ".") != 0 && std::strcmp(entry->d_name, "..") != 0)
            names.emplace_back(entry->d_name);
    if (errno != 0)
        ThrowFor({folder, "."});
    return names;
}

// Deletes depth first and never follows links. Whatever can't be deleted stays, along with the
// folders above it, and nothing is reported.
void RemoveTree(const Place& place) noexcept
{
    // Without AT_REMOVEDIR this removes anything but a folder. If it fails on something else, or
    // on a missing name, there is no more to do.
    if (::unlinkat(place.Folder, place.Name, 0) == 0 || !IsFolder(place))
        return;
    try {
        ::fchmodat(place.Folder, place.Name, S_IRWXU, 0); // a copy of a folder that may not be written to
        const OpenPlace folder(place, O_RDONLY | O_DIRECTORY);
        // The names are complete before the first removal, so deleting doesn't disturb the
        // listing.
        for (const QByteArray& name : NamesIn(folder))
            RemoveTree({folder, name});
    } catch (const Exception&) { // what can't be read stays
    }
    ::unlinkat(place.Folder, place.Name, AT_REMOVEDIR);
}

}
