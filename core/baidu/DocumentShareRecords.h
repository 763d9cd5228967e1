#pragma once

#include "base/Records.h"

namespace Quillmere {

/// A link to a file in a Baidu drive. Whoever has address and code can open it.
struct DocumentShare
{
    QString ShareUrl;
    QString ExtractionCode;
    DateTime ExpiresAt;

    RECORD(DocumentShare, Secret(ShareUrl), Secret(ExtractionCode), ExpiresAt)
};

/// Asks for a link to one of the library's documents.
struct DocumentShareRequest
{
    QUuid VersionId;
    QUuid RequestId; // the same when the request is repeated
    bool AllowCoupon = false;

    RECORD(DocumentShareRequest, VersionId, RequestId, AllowCoupon)
};

struct ReusableDocumentShare
{
    std::optional<DocumentShare> Share;

    RECORD(ReusableDocumentShare, Share)
};

}
