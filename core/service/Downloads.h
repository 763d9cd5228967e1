#pragma once

#include "core/service/DownloadTickets.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

/// Permissions to fetch documents.
class Downloads
{
public:
    explicit Downloads(const RequestFrame& frame) : m_frame(frame) {}

    /// This is when the service counts the download and spends coupons. Without `allowOverage`, the user's consent to
    /// spend them, it refuses a download that costs some with "COUPON_CONFIRM_REQUIRED".
    DownloadTicket DownloadAddress(const QUuid& documentId, const QUuid& versionId, const QString& session,
                                   bool allowOverage, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
