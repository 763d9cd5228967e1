/*
 * Reads, replaces and makes files and folders, and takes apart or shortens their names. Both
 * functions that write a file finish with `FlushFolder`, because flushing a file doesn't ensure
 * that its name is on the disk too. `errno` is cleared before Qt is called, so that a failure that
 * sets none isn't reported with an older number.
 */
#include "base/Files.h"

#include "base/Errors.h"
#include "base/Text.h"

#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

namespace Quillmere {

QByteArray ReadFile(const QString& path, qint64 limit)
{
    // A missing path passes this test, so that `open` fails and reports it as `NotFound`.
    if (const QFileInfo place(path); place.exists() && !place.isFile())
        throw Exception(ErrorKind::Io, path + ": not a file");
    QFile file(path);
    errno = 0;
    if (!file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        ThrowSystemError(errno, path);
    if (file.size() > limit)
        throw Exception(ErrorKind::InvalidData, path + ": larger than expected");
    QByteArray content = file.readAll(); // `read` would make room for the whole limit
    if (file.error() != QFileDevice::NoError)
        ThrowSystemError(errno, path);
    return content;
}

void ReplaceFile(const QString& path, const QByteArray& content)
{
    QSaveFile file(path);
    errno = 0;
    // Without a buffer, because `commit` doesn't notice when the rest of one can't be written.
    if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered) || file.write(content) != content.size() ||
        !file.commit())
        ThrowSystemError(errno, path);
    FlushFolder(QFileInfo(path).canonicalPath()); // where a link leads
}

void FlushFolder(const QString& folder)
{
    const int handle = ::open(QFile::encodeName(folder), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0)
        return;
    ::fsync(handle);
    ::close(handle);
}

void MakeFile(const QString& path, const QByteArray& content, bool isProgram)
{
    const QFile::Permissions data(0x6666), program(0x7777); // less the user's own mask
    QFile file(path);
    errno = 0;
    // `NewOnly` tests the name and takes it in one step, so no other program can make the file in
    // between.
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly | QIODevice::Unbuffered, isProgram ? program : data))
        ThrowSystemError(errno, path);
    if (file.write(content) == content.size() && ::fsync(file.handle()) == 0)
        return FlushFolder(QFileInfo(path).absolutePath());
    // Kept first, because `remove` can change `errno`. The incomplete file goes, so that it
    // doesn't occupy the name.
    const int error = errno;
    file.remove();
    ThrowSystemError(error, path);
}

void MakeFolder(const QString& path)
{
    std::error_code error;
    std::filesystem::create_directories(path.toStdU16String(), error);
    if (error)
        ThrowSystemError(error.value(), path);
}

void MakeFolderOf(const QString& path)
{
    MakeFolder(QFileInfo(path).absolutePath());
}

QString Extension(const QString& path)
{
    const qsizetype dot = path.lastIndexOf('.');
    // A dot in a folder's name doesn't count: `a.b/c` has its last slash after its last dot, and
    // so no extension.
    const bool isInFolder = path.lastIndexOf('/') > dot || path.lastIndexOf('\\') > dot;
    return dot < 0 || isInFolder || dot == path.size() - 1 ? QString() : path.sliced(dot);
}

QString FitFileName(const QString& name, qsizetype room, qsizetype units)
{
    // The two limits differ: 100 Chinese characters of three bytes each are 100 units but 300
    // bytes, which is over 255.
    const auto fits = [&](const QString& text) {
        return text.size() <= units && text.toUtf8().size() + room <= LongestNameBytes;
    };
    if (fits(name))
        return name;
    const qsizetype dot = name.lastIndexOf('.');
    // A dot at the very start begins a hidden name, and a long tail after a dot is hardly an
    // extension. Both count as part of the stem, which may be cut.
    const bool hasExtension = dot > 0 && name.size() - dot <= 16;
    const QString extension = hasExtension ? name.sliced(dot) : QString();
    QString stem = Truncated(hasExtension ? name.first(dot) : name, units);
    // With `.pdf` and no `room`, those 100 characters shrink to 83: 249 + 4 bytes fit, while 252 +
    // 4 don't. An empty stem ends the loop even if the extension alone is too long.
    while (!stem.isEmpty() && !fits(stem + extension))
        stem = Truncated(stem, stem.size() - 1);
    return stem.trimmed() + extension;
}

}
