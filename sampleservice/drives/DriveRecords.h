#pragma once

#include "base/Records.h"

/// What the service remembers of the users' cloud drives.
namespace Quillmere::Sample {

/// A file or folder in a drive or in a share.
struct DriveFile
{
    QUuid Id;
    QUuid Folder; // null at the top
    QString Name;
    bool IsDirectory = false;
    qint64 SizeBytes = 0;
    DateTime ModifiedAt;
    QString Content; // describes the file's bytes, see `Contents`

    /// Names the content: 64 hexadecimal digits, and as a GUID. Another one when the bytes are others.
    QString Version() const;
    QUuid VersionId() const { return QUuid::createUuidV5(Id, Content); }

    RECORD(DriveFile, Id, Folder, Name, IsDirectory, SizeBytes, ModifiedAt, Content)
};

/// A write to a drive. Each request id has one, however often the request comes.
struct DriveTask
{
    QString Id;
    QString Kind;                 // "folder", "rename", "upload", "copy", "move" or "delete"
    QString Request;              // its JSON
    QString Status = "completed"; // or "uploading", "rejected", "failed"
    QString DocumentId;           // of what was made or changed
    DateTime StartedAt;
    int PartSize = 0;                       // of an upload, like the next
    std::map<int, QString> Sha1States = {}; // those before each part, as the client tells them

    RECORD(DriveTask, Id, Kind, Request, Status, DocumentId, StartedAt, PartSize, Sha1States)
};

/// A link to what lies in a drive, or to one of the library's documents.
struct ShareLink
{
    QString Drive; // its key; absent for a document
    QUuid FileId;
    QString Code;
    DateTime ExpiresAt;

    RECORD(ShareLink, Drive, FileId, Code, ExpiresAt)
};

/// What a share link holds, on its way into a drive.
struct ShareCopy
{
    QString RequestId;
    QString ShareId;
    QString Status;          // as in `ShareJob`
    QUuid Parent;            // where its folder is made
    QUuid Folder;            // null as long as there is none
    List<DriveFile> Files;   // with the ids that they have in the drive
    DateTime StartedAt = {}; // its way into the drive

    RECORD(ShareCopy, RequestId, ShareId, Status, Parent, Folder, Files, StartedAt)
};

}
