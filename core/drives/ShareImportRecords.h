#pragma once

#include "base/Records.h"

/// The same for both drives: how the service copies what a share link holds into the user's own drive.
namespace Quillmere {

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

/// `Item` is a file or folder of the share. They come in one list, each folder before what it holds.
template <class Item>
struct ShareJob
{
    QString Id;
    QString RequestId;
    QString Status; // "inspecting", "ready", "saving", "verifying", "cloud_saved", "access_required", "failed" …
    QString Name;
    QString FolderName; // in the user's drive
    qint64 TotalBytes = 0;
    int Files = 0; // without folders
    List<Item> Items;
    List<Item> DownloadItems; // the same as copies in the user's drive, once they are there
    QString ErrorCode = "";
    QString CloudFolderId = "";

    RECORD(ShareJob, Id, RequestId, Status, Name, FolderName, TotalBytes, Files, Items, DownloadItems, ErrorCode,
           CloudFolderId)
};

}
