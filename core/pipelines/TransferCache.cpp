#include "core/pipelines/TransferCache.h"

#include "base/Files.h"
#include "core/drives/LinkGuard.h"
#include "platform/FileLock.h"
#include "platform/Folders.h"

#include <QDir>
#include <QFileInfo>
#include <QUuid>

#include <algorithm>

namespace Quillmere {

namespace {

/// A transfer's files, in the order in which they can go: what is left when the program is killed still makes sense.
constexpr const char* TaskFiles[] = {
    "content",   "content.part",  "content.quark.part", "content.quark.part.json", "content.quark.part.json.tmp",
    "task.json", "task.json.tmp", "task.steps"};

}

TransferSpaceException::TransferSpaceException(qint64 available, qint64 required)
    : LibraryException("CLOUD_INSUFFICIENT_SPACE", "互传临时盘空间不足"),
      AvailableBytes(available),
      RequiredBytes(required)
{
}

qint64 CheckTransferSpace(const QString& path, qint64 fileBytes, const FreeSpaceProbe& freeSpace)
{
    qint64 required = 0;
    if (fileBytes < 0 || __builtin_add_overflow(fileBytes, ReservedSpace, &required))
        throw Exception(ErrorKind::Argument, "No file has this size");
    const qint64 available = freeSpace(path);
    if (available < required)
        throw TransferSpaceException(available, required);
    return available;
}

void ValidateTransferCache(const QString& folder)
{
    RefuseLinks(folder, "临时目录包含链接，请更换缓存目录。");
    MakeFolder(folder);
    for (QString own = folder; own.contains("/.Tarvane"); own = QFileInfo(own).path()) {
        if (!MakePrivate(own))
            throw Exception::ForUser(ErrorKind::Io, "临时目录属于其他用户，请更换缓存目录。");
    }
    for (const char* name : TaskFiles) {
        if (QFileInfo(folder + "/" + name).isSymLink())
            throw Exception::ForUser(ErrorKind::Io, "互传缓存包含链接，请更换缓存目录。");
    }
    FileLock(folder + "/" + QUuid::createUuid().toString(QUuid::Id128) + ".probe").Remove();
}

qint64 PartialBytes(const QString& path)
{
    return QFileInfo(path + ".part").size() + QFileInfo(path + ".quark.part").size();
}

QString DownloadIntoCache(const QString& path, qint64 size, const FreeSpaceProbe& freeSpace,
                          const std::function<QString()>& download)
{
    QFile::remove(path);
    CheckTransferSpace(path, std::max<qint64>(0, size - PartialBytes(path)), freeSpace);
    return download();
}

void DeleteTransferCacheFiles(const QString& path)
{
    for (const char* suffix : {"", ".part", ".quark.part", ".quark.part.json", ".quark.part.json.tmp"})
        QFile::remove(path + suffix);
}

void DeleteTransferTask(const QString& folder)
{
    for (const char* name : TaskFiles)
        QFile::remove(folder + "/" + name);
    for (const QString& probe : QDir(folder).entryList({"*.probe"})) // of programs that were killed
        QFile::remove(folder + "/" + probe);
    QDir().rmdir(folder);
}

}
