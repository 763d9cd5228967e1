/*
 * Holds a regular file open under an exclusive `flock` for as long as the object lives. The
 * constructor opens or creates the file, locks it, then checks that the path still leads to the
 * same file, and starts over if not. Reads and writes share the descriptor's position, which
 * `Rewind` and `Truncate` set. Renaming and removing go by path instead, so both first check that
 * the path still names the locked file.
 */
#include "platform/FileLock.h"

#include "base/Errors.h"
#include "platform/Moves.h"

#include <QFile>

#include <cerrno>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr size_t WriteBack = 16 * 1024 * 1024;

}

struct FileLock::Handle
{
    Handle(const QString& path, mode_t mode) : File(Open(path, O_EXCL, mode)), m_isNew(File >= 0)
    {
        // Opening with O_EXCL first tells whether the file was made here; only a name that is
        // taken leads to the second, plain open.
        if (!m_isNew && errno == EEXIST)
            File = Open(path, 0, mode);
        if (File < 0)
            ThrowSystemError(errno, path);
    }
    ~Handle()
    {
        // Closing alone would leave the lock to a child process that is between fork and exec.
        ::flock(File, LOCK_UN);
        ::close(File);
    }
    Handle(const Handle&) = delete;

    void Lock(const QString& path) const
    {
        if (::flock(File, LOCK_EX | LOCK_NB) == 0)
            return;
        // Saved at once, as `unlink` may set errno anew.
        const int error = errno;
        if (error == EWOULDBLOCK)
            throw Exception(ErrorKind::InUse, path + ": in use");
        // A file made here goes again if it can't be locked, so that a failed attempt leaves no
        // empty file. A file in use must stay, which is why that case has thrown already.
        if (m_isNew)
            ::unlink(QFile::encodeName(path));
        if (error == ENOLCK)
            throw Exception::ForUser(ErrorKind::Io, "该磁盘不支持文件锁，请更换文件夹。");
        ThrowSystemError(error, path);
    }

    bool IsFile() const
    {
        struct stat status;
        return ::fstat(File, &status) == 0 && S_ISREG(status.st_mode);
    }

    bool IsNamed(const QString& path) const
    {
        // `lstat` keeps a symbolic link at the path from passing for the file it points to. A
        // missing path counts as not named.
        struct stat open, named;
        return ::fstat(File, &open) == 0 && ::lstat(QFile::encodeName(path), &named) == 0 &&
               open.st_ino == named.st_ino && open.st_dev == named.st_dev;
    }

    /// Lets the disk begin early, so that `Flush` finds little left to wait for.
    void CountWritten(size_t bytes)
    {
        // Two writes of 10 MiB bring the count to 20 MiB, past the limit of 16: the whole file is
        // queued for the disk, and the count returns to 0, not 4. A failure is ignored, since
        // `Flush` is what makes the data last.
        m_written += bytes;
        if (m_written < WriteBack)
            return;
        ::sync_file_range(File, 0, 0, SYNC_FILE_RANGE_WRITE);
        m_written = 0;
    }

    // Must stay declared before `m_isNew`, which is initialized from it.
    int File;

private:
    static int Open(const QString& path, int flags, mode_t mode)
    {
        // O_NOFOLLOW makes a symbolic link at the end of the path an error.
        constexpr int always = O_RDWR | O_CREAT | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC;
        return ::open(QFile::encodeName(path), always | flags, mode);
    }

    const bool m_isNew;
    size_t m_written = 0;
};

FileLock::FileLock(const QString& path, Access access) : m_path(path)
{
    const mode_t mode = access == Access::UserOnly ? 0600 : 0666; // the latter less the user's own mask
    // The last owner may have renamed or removed the file after it was opened here.
    do {
        m_handle = std::make_unique<Handle>(path, mode);
        if (!m_handle->IsFile())
            throw Exception(ErrorKind::Io, path + ": not a file");
        m_handle->Lock(path);
    } while (!m_handle->IsNamed(path));
}

FileLock FileLock::Await(const QString& path, std::chrono::milliseconds limit)
{
    // The limit is looked at only after a failed attempt, so even a limit of 0 gives one try.
    // Errors other than InUse are thrown at once.
    const auto end = std::chrono::steady_clock::now() + limit;
    while (true) {
        try {
            return FileLock(path);
        } catch (const Exception& error) {
            if (error.Kind() != ErrorKind::InUse || std::chrono::steady_clock::now() > end)
                throw;
        }
        std::this_thread::sleep_for(2ms);
    }
}

FileLock::~FileLock() = default;
FileLock::FileLock(FileLock&&) noexcept = default;
FileLock& FileLock::operator=(FileLock&&) noexcept = default;

qint64 FileLock::Size() const
{
    struct stat status;
    if (::fstat(m_handle->File, &status) != 0)
        ThrowSystemError(errno, m_path);
    return status.st_size;
}

size_t FileLock::Read(std::span<char> into)
{
    // May return fewer bytes than asked for, and 0 at the end of the file.
    const ssize_t count = TEMP_FAILURE_RETRY(::read(m_handle->File, into.data(), into.size()));
    if (count < 0)
        ThrowSystemError(errno, m_path);
    return size_t(count);
}

void FileLock::Write(std::span<const char> bytes)
{
    // The system may take only a part: of 100 bytes with 60 taken, the next round writes the last
    // 40.
    while (!bytes.empty()) {
        const ssize_t count = TEMP_FAILURE_RETRY(::write(m_handle->File, bytes.data(), bytes.size()));
        if (count < 0)
            ThrowSystemError(errno, m_path);
        bytes = bytes.subspan(size_t(count));
        m_handle->CountWritten(size_t(count));
    }
}

void FileLock::Rewind()
{
    if (::lseek(m_handle->File, 0, SEEK_SET) < 0)
        ThrowSystemError(errno, m_path);
}

void FileLock::Truncate(qint64 size)
{
    // `ftruncate` leaves the position alone, so the seek is what makes the next `Write` continue
    // at the new end.
    if (TEMP_FAILURE_RETRY(::ftruncate(m_handle->File, size)) != 0 || ::lseek(m_handle->File, size, SEEK_SET) < 0)
        ThrowSystemError(errno, m_path);
}

void FileLock::RequireRoom(qint64 size) const
{
    struct stat file;
    struct statvfs disk;
    if (::fstat(m_handle->File, &file) != 0 || ::fstatvfs(m_handle->File, &disk) != 0)
        ThrowSystemError(errno, m_path);
    // Some file systems report no size at all; the check is skipped there.
    const bool isKnown = disk.f_blocks > 0;
    // `st_blocks` counts units of 512 bytes, whatever the disk's block size. With 4 MiB already
    // allocated, a size of 10 MiB needs only 6 MiB free.
    if (isKnown && size - file.st_blocks * 512 > qint64(disk.f_bavail * disk.f_frsize))
        ThrowSystemError(ENOSPC, m_path);
}

void FileLock::Reserve(qint64 size)
{
    RequireRoom(size); // or it would fill up a disk that is too small before it fails
    const qint64 content = Size();
    // FALLOC_FL_KEEP_SIZE takes the space without moving the file's end, so `Size` still tells how
    // much content there is.
    if (size <= content || TEMP_FAILURE_RETRY(::fallocate(m_handle->File, FALLOC_FL_KEEP_SIZE, 0, size)) == 0)
        return;
    const int error = errno;
    if (error == EOPNOTSUPP || error == ENOSYS) // not every disk can do this
        return;
    Truncate(content); // gives back what was taken before the disk refused
    ThrowSystemError(error, m_path);
}

void FileLock::Flush()
{
    if (TEMP_FAILURE_RETRY(::fsync(m_handle->File)) != 0)
        ThrowSystemError(errno, m_path);
}

void FileLock::Rename(const QString& target)
{
    CheckName();
    // `m_path` changes only after the move, so a name that is already taken leaves the object with
    // its old path.
    MoveWithoutReplacing(m_path, target);
    m_path = target;
}

void FileLock::Remove()
{
    CheckName();
    // The file stays open and locked under no name until the object goes.
    if (::unlink(QFile::encodeName(m_path)) != 0)
        ThrowSystemError(errno, m_path);
}

/// Throws when the file has lost its name: whoever deleted it by hand may have made room for another's.
void FileLock::CheckName() const
{
    if (!m_handle->IsNamed(m_path))
        throw Exception(ErrorKind::NotFound, m_path + ": removed or replaced while open");
}

}
