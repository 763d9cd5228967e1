#pragma once

#include "base/Records.h"

/// How the client changes the user's own Baidu drive. Ids of requests and of what lies in the drive are GUIDs, and
/// "root" is the drive's own folder. A `PersonalUploadTask` answers everything but `PersonalPartCommand`.
namespace Quillmere {

/// Makes a folder, or announces a file.
struct PersonalUploadCommand
{
    QString RequestId; // the same when the request is repeated
    QString ParentId;
    QString Name;
    qint64 Size = 0;
    List<QString> Blocks;      // MD5 of each 4 MiB, in lower-case hexadecimal digits
    QString CouponOperationId; // the reservation that pays for a transfer
    QString CouponItemId;      // the item's id in the source drive

    RECORD(PersonalUploadCommand, RequestId, ParentId, Name, Size, Blocks, CouponOperationId, CouponItemId)
};

/// Asks where to send a block.
struct PersonalPartCommand
{
    QString TaskId;
    int Number = 0; // from 0

    RECORD(PersonalPartCommand, TaskId, Number)
};

/// Completes an upload. Without a task it asks for the folder that the program uploads into.
struct PersonalFinishCommand
{
    QString TaskId = "";

    RECORD(PersonalFinishCommand, TaskId)
};

struct PersonalManageCommand
{
    QString RequestId;
    QString DocumentId;
    QString Operation;     // "rename", "delete", "copy" or "move"
    QString ParentId = ""; // where to copy or move
    QString Name = "";     // the new one
    bool Confirmed = true; // by the user

    RECORD(PersonalManageCommand, RequestId, DocumentId, Operation, ParentId, Name, Confirmed)
};

struct PersonalUploadTask
{
    QString Id;
    QString Status;     // "completed", "rejected", "uploading"; with anything else the outcome is open
    QString DocumentId; // of what was made or changed
    int PartSize = 0;
    List<int> Missing; // the blocks that the drive wants, in this order

    RECORD(PersonalUploadTask, Id, Status, DocumentId, PartSize, Missing)
};

struct PersonalPartTicket
{
    QString UploadUrl;
    QString Md5; // that the block must have

    RECORD(PersonalPartTicket, Secret(UploadUrl), Md5)
};

}
