#pragma once

#include "base/Records.h"

namespace Quillmere {

/// A file or folder in one of the user's drives.
struct CloudFile
{
    QUuid Id;
    QUuid VersionId;
    QString Name;
    bool IsDirectory = false;
    qint64 SizeBytes = 0;
    DateTime ModifiedAt;
    QString Provider = "baidu"; // or "quark"

    /// For display: "文件夹", "PDF 文件" …
    QString Kind() const;

    RECORD(CloudFile, Id, VersionId, Name, IsDirectory, SizeBytes, ModifiedAt, LocalDefault(Provider),
           Computed(&CloudFile::Kind))
};

/// A part of what a folder holds, or of what a search in the drive found.
struct CloudPage
{
    List<CloudFile> Items;
    QString Location; // the folder's path for display
    QString ParentId; // of the folder above; absent at the root
    bool HasMore = false;
    bool Truncated = false; // the search found more than the service returns
    bool CanUpload = false;

    RECORD(CloudPage, Items, Location, ParentId, HasMore, Truncated, CanUpload)
};

}
