#pragma once

#include "base/Records.h"

namespace Quillmere {

/// Announces a file. A `QuarkTask` answers this and `QuarkUploadFinish`.
struct QuarkUploadStart
{
    QString RequestId; // a GUID; the same when the request is repeated
    QString ParentId;  // "root" or a GUID
    QString Name;
    qint64 Size = 0;
    QString Sha256; // of the whole file, in lower-case hexadecimal digits, like the next two
    QString Sha1;
    QString Md5;
    QString CouponOperationId; // the reservation that pays for a transfer
    QString CouponItemId;      // the item's id in the source drive

    RECORD(QuarkUploadStart, RequestId, ParentId, Name, Size, Sha256, Sha1, Md5, CouponOperationId, CouponItemId)
};

/// Asks where to send a part.
struct QuarkUploadPart
{
    QString TaskId;
    int Number = 0; // from 1
    qint64 Offset = 0;
    int Size = 0;
    List<quint32> Sha1State = List<quint32>::Empty(); // after all that comes before the part: none or five words

    RECORD(QuarkUploadPart, TaskId, Number, Offset, Size, Sha1State)
};

struct QuarkPartTicket
{
    QString TaskId;
    int Number = 0;
    QString UploadUrl;
    std::map<QString, QString> Headers; // to send with the part
    int Size = 0;
    List<QString> AllowedHosts; // that the address may lead to

    RECORD(QuarkPartTicket, TaskId, Number, Secret(UploadUrl), Secret(Headers), Size, AllowedHosts)
};

/// Proves that a part has arrived.
struct QuarkPartReceipt
{
    int PartNumber = 0;
    QString Etag; // with its quotes, as the server sent it

    RECORD(QuarkPartReceipt, PartNumber, Etag)
};

struct QuarkUploadFinish
{
    QString TaskId;
    List<QuarkPartReceipt> Parts = List<QuarkPartReceipt>::Empty();

    RECORD(QuarkUploadFinish, TaskId, Parts)
};

}
