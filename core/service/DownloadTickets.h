#pragma once

#include "base/Records.h"

namespace Quillmere {

/// Permission to fetch one file version of a document, from an address that expires.
struct DownloadTicket
{
    QUuid DocumentId;
    QUuid VersionId;
    QString DownloadUrl; // signed: whoever knows it can fetch the file
    QString Filename;
    qint64 SizeBytes = 0;
    QString Sha256; // 64 hexadecimal digits, either case
    DateTime IssuedAt;
    std::optional<int> DailyDownloadRemaining; // free ones
    std::optional<int> DailyDownloadLimit;

    RECORD(DownloadTicket, DocumentId, VersionId, Secret(DownloadUrl), Filename, SizeBytes, Sha256, IssuedAt,
           DailyDownloadRemaining, DailyDownloadLimit)
};

/// Permission to fetch one file of the user's own drive.
struct CloudDownloadTicket
{
    QUuid DocumentId;
    QUuid VersionId;
    QString DownloadUrl; // signed
    QString Filename;
    qint64 SizeBytes = 0;
    DateTime IssuedAt;

    RECORD(CloudDownloadTicket, DocumentId, VersionId, Secret(DownloadUrl), Filename, SizeBytes, IssuedAt)
};

/// What the download of one file version would cost.
struct DownloadQuote
{
    QUuid DocumentId;
    QUuid VersionId;
    QString Funding; // in the service's words
    int CouponCost = 0;
    int CouponBalance = 0;
    int DailyDownloadRemaining = 0; // free ones
    int DailyDownloadLimit = 0;
    bool CanDownload = false;

    RECORD(DownloadQuote, DocumentId, VersionId, Funding, CouponCost, CouponBalance, DailyDownloadRemaining,
           DailyDownloadLimit, CanDownload)
};

}
