#pragma once

#include "base/Records.h"

namespace Quillmere {

/// What the client asks the drive to do. Each command uses a few members and leaves the others as they are.
struct QuarkCommand
{
    QString FlowId = "";
    QString DocumentId = "";   // a GUID, like the other ids
    QString ParentId = "root"; // the folder: the drive's own or a GUID
    QString Name = "";
    bool Confirmed = false;    // by the user
    QString RequestId = "";    // names a write; the same when it is repeated
    QString CouponOperationId; // the reservation that pays for a transfer
    QString CouponItemId;      // the item's id in the source drive

    RECORD(QuarkCommand, Secret(FlowId), DocumentId, ParentId, Name, Confirmed, RequestId, CouponOperationId,
           CouponItemId)
};

/// What became of a write.
struct QuarkTask
{
    QString Id;
    QString Status;     // "completed" is done; "failed" and "rejected" are not; with anything else it can still happen
    QString Kind;       // "folder", "rename" or "upload"
    int PartSize = 0;   // of an upload, in bytes
    QString DocumentId; // the GUID of what was made or changed

    RECORD(QuarkTask, Id, Status, Kind, PartSize, DocumentId)
};

struct QuarkTaskPage
{
    List<QuarkTask> Items;

    RECORD(QuarkTaskPage, Items)
};

}
