#include "platform/Trash.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "platform/Folders.h"
#include "platform/linux/MoveSteps.h"
#include "platform/linux/Places.h"

#include <QDateTime>
#include <QFileInfo>
#include <QStandardPaths>
#include <QUrl>
#include <QUuid>

#include <cerrno>

#include <unistd.h>

/// Follows the desktops' common rules: the user's trash takes what lies on the same disk; every other disk has its own
/// in its top folder. Beside each file in "files" lies a note in "info" that says where it came from. Qt can do this,
/// too, but follows a link that somebody else has put in the trash's place.
namespace Quillmere {

namespace {

struct TrashFolder
{
    QString Path;
    QString Top; // which the notes' paths begin at; empty for the user's own trash
};

QString TopFolder(const QString& path)
{
    return IsDisk(path) ? path : TopFolder(QFileInfo(path).path());
}

/// Makes the folder if it is missing. False for a link or another user's folder: those would lead files astray.
bool IsPrivateFolder(const QString& path)
{
    const QByteArray name = QFile::encodeName(path);
    const int error = ::mkdir(name, S_IRWXU) == 0 ? 0 : errno;
    if (error == ENOSPC || error == EDQUOT)
        ThrowSystemError(error, path);
    struct stat status;
    return (error == 0 || error == EEXIST) && ::lstat(name, &status) == 0 && S_ISDIR(status.st_mode) &&
           IsOwnFolder(path);
}

bool IsUsable(const QString& trash)
{
    return IsPrivateFolder(trash) && IsPrivateFolder(trash + "/files") && IsPrivateFolder(trash + "/info");
}

/// Whether the disk's owner made a folder for the trash of all its users.
bool IsCommonTrash(const QString& path)
{
    struct stat status;
    return ::lstat(QFile::encodeName(path), &status) == 0 && S_ISDIR(status.st_mode) && (status.st_mode & S_ISVTX);
}

[[noreturn]] void RefuseForWantOfTrash()
{
    throw Exception::ForUser(ErrorKind::AccessDenied, "此磁盘没有可用的回收站，文件未删除。");
}

TrashFolder TrashFor(const QString& folder)
{
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    MakeFolder(data);
    const QString home = CanonicalFolder(data);
    const QString top = TopFolder(folder);
    if (TopFolder(home) == top && IsUsable(home + "/Trash"))
        return {home + "/Trash", ""};
    const QString prefix = top.endsWith('/') ? top : top + '/';
    const QString user = QString::number(::getuid());
    if (IsCommonTrash(prefix + ".Trash") && IsUsable(prefix + ".Trash/" + user))
        return {prefix + ".Trash/" + user, prefix};
    if (IsUsable(prefix + ".Trash-" + user))
        return {prefix + ".Trash-" + user, prefix};
    RefuseForWantOfTrash();
}

struct TrashPlaces
{
    QByteArray File;
    QByteArray Note;
};

TrashPlaces FreePlaces(const QString& trash, const QString& name)
{
    const QString ending = ".trashinfo";
    const QString fitted = FitFileName(name, ending.size());
    const TrashPlaces places{QFile::encodeName(trash + "/files/" + fitted),
                             QFile::encodeName(trash + "/info/" + fitted + ending)};
    const bool isFree = ::faccessat(AT_FDCWD, places.File, F_OK, AT_SYMLINK_NOFOLLOW) != 0 &&
                        ::faccessat(AT_FDCWD, places.Note, F_OK, AT_SYMLINK_NOFOLLOW) != 0;
    return isFree ? places : FreePlaces(trash, QUuid::createUuid().toString(QUuid::Id128) + '-' + name);
}

QByteArray NoteOn(const QString& path, const QString& top)
{
    return "[Trash Info]\nPath=" + QUrl::toPercentEncoding(path.sliced(top.size()), "/") +
           "\nDeletionDate=" + QDateTime::currentDateTime().toString(Qt::ISODate).toUtf8() + '\n';
}

}

void MoveToTrash(const QString& path)
{
    const QFileInfo item(path);
    const TrashFolder trash = TrashFor(item.path());
    const TrashPlaces places = FreePlaces(trash.Path, item.fileName());
    OpenPlace note({.Name = places.Note}, O_WRONLY | O_CREAT | O_EXCL, S_IRUSR | S_IWUSR);
    try {
        note.Write(NoteOn(path, trash.Top));
        note.Close();
        const int error = MoveByAnyWay(QFile::encodeName(path), places.File);
        if (error == EXDEV)
            RefuseForWantOfTrash();
        if (error != 0)
            ThrowSystemError(error, path);
    } catch (...) {
        ::unlink(places.Note);
        throw;
    }
}

}
