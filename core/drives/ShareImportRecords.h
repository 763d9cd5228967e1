#pragma once

#include "base/Records.h"

/// How the service copies what a share link holds into the user's own drive: the same for both drives.
namespace Quillmere {

/// The user's drive, as far as imports need it.
struct ShareContext
{
    QString BindingId;
    QString AccountName = "";

    RECORD(ShareContext, BindingId, AccountName)
};

/// Asks what the link holds. A `ShareJob` answers this and all later steps.
struct ShareInspect
{
    QString RequestId; // 32 hexadecimal digits; the same when the request is repeated
    QString ShareId;
    QString Passcode;
    QString ParentId;  // "root" or the GUID of the folder that the copies are saved into
    QString BindingId; // of the user's drive

    RECORD(ShareInspect, RequestId, ShareId, Secret(Passcode), ParentId, BindingId)
};

/// A file or folder of the share.
struct ShareItem
{
    int Index = 0;  // in the list
    int Parent = 0; // index of its folder, -1 at the top
    QString Name;
    qint64 SizeBytes = 0;
    bool IsDirectory = false;
    QString DocumentId = ""; // the GUID of the copy in the user's drive
    QString Version = "";    // of the copy's content: 64 hexadecimal digits; Baidu's only

    RECORD(ShareItem, Index, Parent, Name, SizeBytes, IsDirectory, DocumentId, Version)
};

struct ShareJob
{
    QString Id;
    QString RequestId;
    QString Status; // "inspecting", "ready", "saving", "verifying", "cloud_saved", "access_required", "failed" …
    QString Name;
    QString FolderName; // in the user's drive
    qint64 TotalBytes = 0;
    int Files = 0;                 // without folders
    List<ShareItem> Items;         // each folder before what it holds
    List<ShareItem> DownloadItems; // the same as copies in the user's drive, once they are there
    QString ErrorCode = "";
    QString CloudFolderId = "";

    RECORD(ShareJob, Id, RequestId, Status, Name, FolderName, TotalBytes, Files, Items, DownloadItems, ErrorCode,
           CloudFolderId)
};

}
