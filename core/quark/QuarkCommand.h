#pragma once

#include "base/Records.h"

namespace Quillmere {

/// What is asked of the user's Quark drive; each request sets the few members that it needs.
struct QuarkCommand
{
    QString FlowId = "";
    QString DocumentId = ""; // the file or folder, as `GuidText` writes it
    QString ParentId = "root";
    QString Name = "";
    bool Confirmed = false; // by the user
    QString RequestId = ""; // of a write: the same when it is repeated
    std::optional<QString> CouponOperationId;
    std::optional<QString> CouponItemId;

    RECORD(QuarkCommand, FlowId, DocumentId, ParentId, Name, Confirmed, RequestId, CouponOperationId, CouponItemId)
};

}
