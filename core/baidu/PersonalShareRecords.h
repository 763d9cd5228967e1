#pragma once

#include "core/baidu/DocumentShareRecords.h"

namespace Quillmere {

/// Asks for a link to a file or folder in the user's own Baidu drive.
struct PersonalBaiduShareCommand
{
    QUuid RequestId;  // names the task; the same when the request is repeated
    QUuid DocumentId; // of the drive's `CloudFile`
    bool AllowCoupon = false;

    RECORD(PersonalBaiduShareCommand, RequestId, DocumentId, AllowCoupon)
};

/// How far the service has come with the link.
struct PersonalBaiduShareResult
{
    QUuid RequestId;
    QUuid DocumentId;
    QString Status; // "completed", "retryable", "intent", "pending" or "uncertain"; anything else has failed
    int Attempts = 0;
    std::optional<DocumentShare> Share;
    QString ErrorCode = "";
    QString Message = "";
    int RetryAfter = 0; // seconds

    RECORD(PersonalBaiduShareResult, RequestId, DocumentId, Status, Attempts, Share, ErrorCode, Message, RetryAfter)
};

struct ReusablePersonalSharesRequest
{
    List<PersonalBaiduShareCommand> Items;

    RECORD(ReusablePersonalSharesRequest, Items)
};

/// The links to those of the requested files that have one already.
struct ReusablePersonalShares
{
    List<PersonalBaiduShareResult> Items;

    RECORD(ReusablePersonalShares, Items)
};

}
