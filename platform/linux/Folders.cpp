/*
 * Finds the program's own folders and answers questions about paths, their owners, links and
 * mounts. `DataFolder` and `StateFolder` create what they return, while `DownloadFolder` only
 * names it. `IsSamePath` and `IsWithin` compare text without asking the disk, so where links
 * matter, paths must first go through `WithCanonicalParent` or `CanonicalFolder`.
 */
#include "platform/Folders.h"

#include "base/Errors.h"
#include "base/Files.h"

#include <QDir>
#include <QStandardPaths>
#include <QTemporaryFile>

#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Quillmere {

namespace {

std::filesystem::path Absolute(const QString& path)
{
    return QFile::encodeName(QDir::current().absoluteFilePath(path)).toStdString();
}

QString FromSystem(const std::filesystem::path& path)
{
    return QFile::decodeName(path.c_str());
}

uid_t OwnerOf(const QString& path)
{
    struct stat status;
    if (::lstat(QFile::encodeName(path), &status) != 0)
        ThrowSystemError(errno, path);
    return status.st_uid;
}

/// The folder's canonical path. The folder is made if it is missing, for its user alone.
QString PrivateFolder(const QString& home, const QString& name)
{
    const QString folder = home + '/' + name;
    MakeFolderOf(folder);
    // The mode applies from the moment the folder exists. One that is already there keeps its own
    // mode.
    if (::mkdir(QFile::encodeName(folder), S_IRWXU) != 0 && errno != EEXIST)
        ThrowSystemError(errno, folder);
    // Empty if the path leads nowhere, as with a dangling link, for which `mkdir` reports EEXIST.
    const QString canonical = QDir(folder).canonicalPath();
    if (canonical.isEmpty())
        ThrowSystemError(ENOENT, folder);
    return canonical;
}

}

QString DataFolder(DataSet set)
{
    return PrivateFolder(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation),
                         set == DataSet::Sample ? "Quillmere-sample" : "Quillmere");
}

QString StateFolder()
{
    // An unset or relative value falls back to .local/state in the home folder.
    const QString home = qEnvironmentVariable("XDG_STATE_HOME");
    return PrivateFolder(QDir::isAbsolutePath(home) ? home : QDir::homePath() + "/.local/state", "Quillmere");
}

QString DownloadFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::DownloadLocation);
}

bool IsSamePath(const QString& a, const QString& b)
{
    return QDir::cleanPath(a) == QDir::cleanPath(b);
}

bool IsWithin(const QString& path, const QString& folder)
{
    // The closing slashes keep "/a/bc" out of "/a/b", and let a folder count as within itself. The
    // root ends in a slash already; a second one would match no ordinary path.
    const QString inner = QDir::cleanPath(path) + '/';
    const QString outer = QDir::cleanPath(folder);
    return inner.startsWith(outer.endsWith('/') ? outer : outer + '/');
}

QString WithCanonicalParent(const QString& path)
{
    std::filesystem::path outside = Absolute(path);
    // Drops closing slashes, so that "/a/b/" has the name "b".
    while (!outside.has_filename() && outside.has_relative_path())
        outside = outside.parent_path();
    std::error_code error;
    const std::filesystem::path name = outside.filename();
    // A last part of "." or ".." is no name to keep, so the whole path is resolved. Otherwise only
    // the parent is: where "/x" links to "/data", "/x/f" becomes "/data/f", even if "f" is itself
    // a link.
    const bool isStep = name.empty() || name == "." || name == "..";
    const std::filesystem::path result = isStep
                                             ? std::filesystem::weakly_canonical(outside, error)
                                             : std::filesystem::weakly_canonical(outside.parent_path(), error) / name;
    if (error)
        ThrowSystemError(error.value(), path);
    return FromSystem(result);
}

QString CanonicalFolder(const QString& path)
{
    std::error_code error;
    // Parts that don't exist yet are no error; they are only tidied as text.
    const std::filesystem::path result = std::filesystem::weakly_canonical(Absolute(path), error);
    if (error)
        ThrowSystemError(error.value(), path);
    return QDir::cleanPath(FromSystem(result));
}

bool IsDisk(const QString& path)
{
    struct statx status;
    if (::statx(AT_FDCWD, QFile::encodeName(path), AT_SYMLINK_NOFOLLOW, 0, &status) != 0)
        ThrowSystemError(errno, path);
    // The attribute also marks bind mounts, which share their device number with the original
    // folder.
    return path == "/" || (status.stx_attributes & STATX_ATTR_MOUNT_ROOT);
}

bool IsOwnFolder(const QString& folder)
{
    const uid_t owner = OwnerOf(folder);
    if (owner == ::geteuid())
        return true;
    // Where this user is shown as another, so is the owner of what they make. The folder's owner may have put another
    // file in its place by now: its handle tells.
    QTemporaryFile probe(folder + "/XXXXXX");
    struct stat made;
    // Ownership stays unproven, and the answer false, if the probe can't be made.
    return probe.open() && ::fstat(probe.handle(), &made) == 0 && made.st_uid == owner;
}

bool MakePrivate(const QString& folder)
{
    const bool isOwn = IsOwnFolder(folder);
    if (isOwn)
        ::chmod(QFile::encodeName(folder), S_IRWXU);
    // A folder of root's is accepted too, but its mode stays as it is.
    return isOwn || OwnerOf(folder) == 0;
}

bool HasLink(const QString& path)
{
    // For "/a/b/c" this looks at "/a/b/c", "/a/b" and "/a".
    for (std::filesystem::path part = Absolute(path); part.has_relative_path(); part = part.parent_path()) {
        std::error_code error;
        const std::filesystem::file_status status = std::filesystem::symlink_status(part, error);
        if (status.type() == std::filesystem::file_type::symlink)
            return true;
        // A missing part has the type `not_found` and passes; `none` means that the system
        // couldn't tell.
        if (status.type() == std::filesystem::file_type::none)
            ThrowSystemError(error.value(), FromSystem(part));
    }
    return false;
}

}
