#include "platform/linux/TreeCopy.h"

#include "base/Errors.h"

#include <QFile>
#include <QFileInfo>

#include <cerrno>
#include <climits>
#include <csignal>

#include <linux/limits.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace Quillmere {

namespace {

constexpr size_t Chunk = 1024 * 1024; // after which a stop is heard
constexpr size_t MostAhead = 16 * Chunk;
constexpr int MostAttempts = 3;
constexpr qint64 WorkOfFile = 16 * 1024; // making a small file takes as long as copying so many bytes

constexpr mode_t Permissions = S_IRWXU | S_IRWXG | S_IRWXO;

void SetState(const struct stat& status, CopiedEntry& entry)
{
    entry.Id = status.st_ino;
    entry.Size = status.st_size;
    entry.Modified = {status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
    entry.IsFolder = S_ISDIR(status.st_mode);
}

bool IsAsCopied(const struct stat& status, const CopiedEntry& entry)
{
    return status.st_ino == entry.Id && status.st_size == entry.Size &&
           std::pair(status.st_mtim.tv_sec, status.st_mtim.tv_nsec) == entry.Modified;
}

/// The last name of a path, as the user reads it.
QString LastName(const QByteArray& path)
{
    return QFileInfo(QFile::decodeName(path)).fileName();
}

void RequireFile(const Place& place, const struct stat& status)
{
    if (!S_ISREG(status.st_mode))
        throw Exception::ForUser(ErrorKind::Io, "“" + LastName(place.Name) + "”不是普通文件，无法复制。");
}

/// Copies the tags, ratings and comments that other programs have given a file or folder.
void TakeAttributes(int from, int to)
{
    QByteArray names(std::max<ssize_t>(0, ::flistxattr(from, nullptr, 0)), '\0');
    if (names.isEmpty() || ::flistxattr(from, names.data(), size_t(names.size())) < 0)
        return;
    for (const QByteArray& name : names.split('\0')) {
        if (!name.startsWith("user."))
            continue;
        QByteArray value(XATTR_SIZE_MAX, '\0');
        if (const ssize_t size = ::fgetxattr(from, name, value.data(), size_t(value.size())); size >= 0)
            ::fsetxattr(to, name, value, size_t(size), 0);
    }
}

/// Copies attributes, permissions and times. Not every disk can keep these.
void TakeProperties(const OpenPlace& from, int to)
{
    TakeAttributes(from, to); // first, as not everybody may write to the file afterwards
    const struct stat status = from.Status();
    ::fchmod(to, status.st_mode & Permissions);
    const timespec times[] = {status.st_atim, status.st_mtim};
    ::futimens(to, times);
}

/// Whether the file may have holes: it takes less room than its size. False when the disk doesn't tell where they are.
bool HasHoles(const OpenPlace& file)
{
    const struct stat status = file.Status();
    const bool areTold = status.st_blocks * 512 < status.st_size && ::lseek(file, 0, SEEK_HOLE) >= 0;
    file.Seek(0, SEEK_SET);
    return areTold;
}

/// Whether a program has the file open for writing. It would go on even when the file's name has gone.
bool IsOpenForWriting(const Place& place)
{
    const OpenPlace file(place, O_RDONLY);
    ::fcntl(file, F_SETSIG, SIGURG); // tells of a writer who comes just now, and is ignored unlike the usual signal
    return ::fcntl(file, F_SETLEASE, F_RDLCK) != 0 && errno == EAGAIN;
}

bool IsRemovable(const Place& place, const CopiedEntry& copied)
{
    // In this order: whoever has stopped writing before the first look has changed the file by the second.
    const bool isWritten = S_ISREG(StatusOf(place).st_mode) && IsOpenForWriting(place);
    return !isWritten && IsAsCopied(StatusOf(place), copied);
}

}

void TreeCopy::Measure(const Place& place)
{
    ThrowIfCancelled(m_stop);
    m_progress.AllWork += WorkOfFile;
    const struct stat status = StatusOf(place);
    if (S_ISLNK(status.st_mode))
        return;
    if (S_ISDIR(status.st_mode)) {
        const OpenPlace folder(place, O_RDONLY | O_DIRECTORY);
        for (const QByteArray& name : NamesIn(folder))
            Measure({folder, name});
        return;
    }
    RequireFile(place, status);
    m_progress.AllWork += status.st_size;
}

CopiedEntry TreeCopy::Copy(const Place& from, const Place& to)
{
    ThrowIfCancelled(m_stop);
    const struct stat status = StatusOf(from);
    CopiedEntry copied{.Name = from.Name};
    SetState(status, copied);
    if (S_ISDIR(status.st_mode))
        CopyFolder(from, to, copied);
    else if (S_ISLNK(status.st_mode))
        CopyLink(from, to, status);
    else
        CopyFile(from, to, copied);
    m_progress.Work += WorkOfFile;
    return copied;
}

void TreeCopy::CopyFolder(const Place& from, const Place& to, CopiedEntry& copied)
{
    const OpenPlace source(from, O_RDONLY | O_DIRECTORY);
    if (::mkdirat(to.Folder, to.Name, S_IRWXU) != 0)
        ThrowFor(to);
    const OpenPlace target(to, O_RDONLY | O_DIRECTORY);
    for (const QByteArray& name : NamesIn(source))
        copied.Inner.push_back(Copy({source, name}, {target, name}));
    TakeProperties(source, target);
}

void TreeCopy::CopyLink(const Place& from, const Place& to, const struct stat& status)
{
    QByteArray where(PATH_MAX, '\0');
    const ssize_t size = ::readlinkat(from.Folder, from.Name, where.data(), size_t(where.size()));
    if (size < 0)
        ThrowFor(from);
    where.truncate(size);
    if (::symlinkat(where, to.Folder, to.Name) != 0)
        ThrowFor(to);
    const timespec times[] = {status.st_atim, status.st_mtim};
    ::utimensat(to.Folder, to.Name, times, AT_SYMLINK_NOFOLLOW);
}

void TreeCopy::CopyFile(const Place& from, const Place& to, CopiedEntry& copied)
{
    const OpenPlace source(from, O_RDONLY);
    OpenPlace target(to, O_WRONLY | O_CREAT | O_EXCL, S_IRUSR | S_IWUSR);
    for (int attempt = 1;; attempt++) {
        const struct stat status = source.Status();
        RequireFile(from, status);
        SetState(status, copied);
        CopyContent(source, target);
        if (IsAsCopied(source.Status(), copied))
            break;
        if (attempt == MostAttempts)
            throw Exception(ErrorKind::InUse, QFile::decodeName(from.Name) + ": changes while it is copied");
        source.Seek(0, SEEK_SET);
        target.Seek(0, SEEK_SET);
        target.Resize(0);
    }
    TakeProperties(source, target);
    target.Close();
}

void TreeCopy::CopyContent(const OpenPlace& source, const OpenPlace& target)
{
    const bool hasHoles = HasHoles(source);
    for (size_t ahead = 0;;) {
        ThrowIfCancelled(m_stop);
        const size_t most = hasHoles ? SkipHole(source, target) : Chunk;
        // Some disks share what is copied, and file servers copy by themselves. Others refuse.
        const ssize_t shared = ::copy_file_range(source, nullptr, target, nullptr, most, 0);
        const size_t count = shared > 0 ? size_t(shared) : CopyBytes(source, target, most);
        if (count == 0)
            return;
        m_progress.Work += qint64(count);
        ahead += count;
        if (m_isFlushed && ahead >= MostAhead) {
            ::sync_file_range(target, 0, 0, SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE);
            ahead = 0;
        }
    }
}

/// Skips a hole, if there is one, in both files. Returns how much data follows, at most a chunk; 0 at the end.
size_t TreeCopy::SkipHole(const OpenPlace& source, const OpenPlace& target)
{
    const off_t place = source.Seek(0, SEEK_CUR);
    const off_t data = source.Seek(place, SEEK_DATA);
    const off_t next = data < 0 ? source.Seek(0, SEEK_END) : data;
    const off_t end = data < 0 ? next : source.Seek(data, SEEK_HOLE);
    m_progress.Work += next - place;
    target.Resize(next);
    source.Seek(next, SEEK_SET);
    target.Seek(next, SEEK_SET);
    return std::min(size_t(end - next), Chunk);
}

size_t TreeCopy::CopyBytes(const OpenPlace& source, const OpenPlace& target, size_t most)
{
    const size_t count = source.Read({m_buffer.get(), std::min(most, BufferSize)});
    target.Write({m_buffer.get(), count});
    return count;
}

QString RemoveCopied(const Place& place, const CopiedEntry& copied)
{
    const QString name = LastName(copied.Name);
    try {
        if (!copied.IsFolder)
            return IsRemovable(place, copied) && ::unlinkat(place.Folder, place.Name, 0) == 0 ? QString() : name;
        QString kept;
        const OpenPlace folder(place, O_RDONLY | O_DIRECTORY);
        for (const CopiedEntry& inner : copied.Inner)
            if (const QString stays = RemoveCopied({folder, inner.Name}, inner); kept.isEmpty())
                kept = stays;
        const bool isGone = ::unlinkat(place.Folder, place.Name, AT_REMOVEDIR) == 0;
        return isGone || !kept.isEmpty() ? kept : name;
    } catch (const Exception& error) {
        return error.Kind() == ErrorKind::NotFound ? QString() : name;
    }
}

}
