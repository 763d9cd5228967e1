/*
 * Moves files and folders without replacing what has the target's name. The single steps return
 * error numbers, which the functions for the rest of the program turn into exceptions.
 */
#include "platform/Moves.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "platform/linux/MoveSteps.h"

#include <QFile>
#include <QFileInfo>

#include <cerrno>
#include <cstdio>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Quillmere {

namespace {

/// Whether the file system can't do it this way, rather than not at all.
bool IsRefused(int error)
{
    // EPERM is what `link` reports for folders. EEXIST and EXDEV are not listed, as another way
    // would not help.
    return error == EINVAL || error == ENOSYS || error == EOPNOTSUPP || error == EPERM || error == EMLINK;
}

}

int MoveByFlag(const QByteArray& from, const QByteArray& to)
{
    return ::renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_NOREPLACE) == 0 ? 0 : errno;
}

int MoveByLink(const QByteArray& from, const QByteArray& to)
{
    if (::link(from, to) != 0)
        return errno;
    if (::unlink(from) == 0)
        return 0;
    // Both names lead to the file here, so the new one is taken back.
    const int error = errno;
    ::unlink(to);
    return error;
}

int MoveOverPlaceholder(const QByteArray& from, const QByteArray& to)
{
    struct stat status;
    if (::lstat(from, &status) != 0)
        return errno;
    const bool isFolder = S_ISDIR(status.st_mode);
    // Either call fails if the name is taken. The kinds must match, as `rename` replaces a folder
    // only by a folder, and only an empty one.
    const int placeholder =
        isFolder ? ::mkdir(to, S_IRWXU) : ::open(to, O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (placeholder < 0)
        return errno;
    if (!isFolder)
        ::close(placeholder);
    if (::rename(from, to) == 0)
        return 0;
    const int error = errno;
    isFolder ? ::rmdir(to) : ::unlink(to);
    return error;
}

int MoveByAnyWay(const QByteArray& from, const QByteArray& to)
{
    // Starting with a refusal makes the first way run. An EEXIST from it then ends the search.
    int error = EINVAL;
    for (const auto move : {MoveByFlag, MoveByLink, MoveOverPlaceholder})
        if (IsRefused(error))
            error = move(from, to);
    return error;
}

void MoveWithoutReplacing(const QString& from, const QString& to)
{
    RenameWithoutReplacing(from, to);
    FlushFolder(QFileInfo(to).absolutePath());
}

void RenameWithoutReplacing(const QString& from, const QString& to)
{
    const int error = MoveByAnyWay(QFile::encodeName(from), QFile::encodeName(to));
    if (error != 0)
        ThrowSystemError(error, error == EEXIST ? to : from);
}

}
