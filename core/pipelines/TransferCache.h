#pragma once

#include "core/service/LibraryException.h"
#include "platform/FreeSpace.h"

#include <functional>

/// The folders on this computer that drive files pass through: on their way from one drive to the other, and into the
/// library. A file that has come completely lies beside what its download keeps to go on with.
namespace Quillmere {

struct TransferSpaceException : LibraryException
{
    TransferSpaceException(qint64 available, qint64 required);

    qint64 AvailableBytes;
    qint64 RequiredBytes; // with those that stay free
};

using FreeSpaceProbe = std::function<qint64(const QString& path)>;

/// Returns how many bytes are free where the path lies. Throws `TransferSpaceException` when these aren't as many as
/// the file still needs, and 128 MiB.
qint64 CheckTransferSpace(const QString& path, qint64 fileBytes, const FreeSpaceProbe& freeSpace = FreeSpace);

/// Makes the folder. One that is a link, lies behind one, has one in place of its files, or can't be written is
/// refused. Other users may work in the folder that the user has picked, too. The program's own folders (".Tarvane…")
/// and all in them are for this user alone, and refused when they belong to another.
void ValidateTransferCache(const QString& folder);

/// How many bytes of this file an unfinished download has left on the disk. They need no room again.
qint64 PartialBytes(const QString& path);

/// Runs `download`, which fetches a drive's file of this size to `path` and returns its SHA-256. A finished copy there
/// goes first, but what an unfinished download has left stays, so that this one can go on.
QString DownloadIntoCache(const QString& path, qint64 size, const FreeSpaceProbe& freeSpace,
                          const std::function<QString()>& download);

/// Deletes the file and what is left of its download. What can't be deleted stays.
void DeleteTransferCacheFiles(const QString& path);

/// Deletes the folder of a transfer between the drives, unless something else lies in it.
void DeleteTransferTask(const QString& folder);

}
