/*
 * Records a regular file's identity, size and times from one `lstat`, so that the values belong
 * together; a symbolic link is refused.
 */
#include "platform/FileStamp.h"

#include "base/Errors.h"

#include <QFile>

#include <cerrno>

#include <sys/stat.h>

namespace Quillmere {

FileStamp FileStamp::Of(const QString& path)
{
    struct stat status;
    if (::lstat(QFile::encodeName(path), &status) != 0)
        ThrowSystemError(errno, path);
    if (!S_ISREG(status.st_mode))
        throw Exception(ErrorKind::Io, path + ": not a file");
    // 2 seconds and 5 nanoseconds become 2'000'000'005.
    const auto nanoseconds = [](const timespec& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; };
    return {.Device = status.st_dev,
            .Inode = status.st_ino,
            .Size = status.st_size,
            .Written = nanoseconds(status.st_mtim),
            .Changed = nanoseconds(status.st_ctim)};
}

}
