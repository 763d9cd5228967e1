/*
 * Lists one folder and reads the status of its entries through the same open descriptor, so the
 * answers stay with that folder even if its path is given to another. `Next` returns one entry per
 * call, and none at the end.
 */
#include "platform/OpenFolder.h"

#include "base/Errors.h"

#include <cerrno>
#include <cstring>

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Quillmere {

namespace {

FileType TypeOf(mode_t mode)
{
    return S_ISREG(mode) ? FileType::File : S_ISDIR(mode) ? FileType::Folder : FileType::Other;
}

std::optional<FileStatus> Status(int folder, const char* name)
{
    struct statx status;
    // AT_EMPTY_PATH lets an empty name stand for the folder itself, which the constructor uses.
    constexpr int flags = AT_SYMLINK_NOFOLLOW | AT_NO_AUTOMOUNT | AT_EMPTY_PATH;
    constexpr unsigned fields = STATX_TYPE | STATX_SIZE | STATX_MTIME | STATX_INO;
    if (::statx(folder, name, flags, fields, &status) != 0)
        return {};
    // Only the part below a second passes through nanoseconds. Whole seconds are added as ticks,
    // 10'000'000 each, since 64 bits of nanoseconds since 1970 end in the year 2262.
    const DateTime modified = DateTime::FromUnixTime(std::chrono::nanoseconds(status.stx_mtime.tv_nsec));
    return FileStatus{TypeOf(status.stx_mode), qint64(status.stx_size),
                      DateTime{modified.Ticks + status.stx_mtime.tv_sec * 10'000'000}, status.stx_ino};
}

}

struct OpenFolder::Handle
{
    explicit Handle(const std::string& path)
    {
        const int file = ::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        Stream = file < 0 ? nullptr : ::fdopendir(file);
        if (!Stream)
            ThrowSystemError(errno, QString::fromStdString(path));
    }
    ~Handle() { ::closedir(Stream); }
    Handle(const Handle&) = delete;

    DIR* Stream;
};

// The status is read through the handle, so `m_handle` has to be initialized before `m_status`.
OpenFolder::OpenFolder(const std::string& path)
    : m_path(path), m_handle(std::make_unique<Handle>(path)), m_status(StatusOf("").value_or(FileStatus()))
{
}

OpenFolder::~OpenFolder() = default;
OpenFolder::OpenFolder(OpenFolder&&) noexcept = default;

std::string OpenFolder::Link() const
{
    // Valid only in this process, and while this object keeps the folder open.
    return "/proc/self/fd/" + std::to_string(::dirfd(m_handle->Stream));
}

std::optional<OpenFolder::Entry> OpenFolder::Next()
{
    // `readdir` returns null both at the end and on failure; only errno tells them apart.
    errno = 0;
    const dirent* entry = nullptr;
    do {
        entry = ::readdir(m_handle->Stream);
    } while (entry && (std::strcmp(entry->d_name, ".") == 0 || std::strcmp(entry->d_name, "..") == 0));
    if (!entry && errno != 0)
        ThrowSystemError(errno, QString::fromStdString(m_path));
    if (!entry)
        return {};
    if (entry->d_type != DT_UNKNOWN)
        return Entry{entry->d_name, TypeOf(DTTOIF(entry->d_type))};
    // Not every file system gives the type in the listing. An entry that has vanished since gets
    // the default one.
    return Entry{entry->d_name, StatusOf(entry->d_name).value_or(FileStatus()).Type};
}

std::optional<FileStatus> OpenFolder::StatusOf(const char* name) const
{
    return Quillmere::Status(::dirfd(m_handle->Stream), name);
}

}
