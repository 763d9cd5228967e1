#pragma once

#include "base/Records.h"

/// A request id names one unit of an operation: one share link or one transfer. Another try sends the same one.
namespace Quillmere {

struct CouponAccount;

struct CouponQuoteCommand
{
    QString ServiceType; // "share" or "transfer"
    int Units = 1;
    List<QString> RequestIds; // one for each unit

    RECORD(CouponQuoteCommand, ServiceType, Units, RequestIds)
};

/// What the units cost.
struct CouponQuote
{
    int AvailableBalance = 0;
    int Units = 0;
    int FreeUnits = 0;
    int CouponCount = 0;     // 0 when nothing is paid with coupons
    bool CanReserve = false; // whether the coupons suffice
    int ReservedCouponCount = 0;
    List<QString> CouponRequestIds; // those that are paid with coupons
    List<QString> FreeRequestIds;
    bool ShareUnlimited = false;

    int MissingCoupons() const;
    /// Whether the unit with this request id may be paid with coupons, once the user has agreed to the quote.
    bool AllowsCoupon(const QString& requestId) const;
    /// The same for the quote's only unit, which needs no list of ids.
    bool AllowsCouponForOnly(const QString& requestId) const;

    RECORD(CouponQuote, AvailableBalance, Units, FreeUnits, CouponCount, CanReserve, ReservedCouponCount,
           CouponRequestIds, FreeRequestIds, ShareUnlimited)
};

/// Makes a quote for one thing at a known price, without asking the service.
CouponQuote QuoteOne(int price, const CouponAccount& wallet);

/// One file or folder of a transfer between the drives.
struct CouponTransferItem
{
    QUuid SourceId;
    std::optional<QUuid> ParentId; // `SourceId` of its folder within the transfer
    QString Name;
    bool IsDirectory = false;
    qint64 SizeBytes = 0; // 0 for a folder

    RECORD(CouponTransferItem, SourceId, ParentId, Name, IsDirectory, SizeBytes)
};

struct CouponReserveCommand
{
    QString ServiceType; // "transfer"
    QString RequestId;
    QString SourceProvider; // "baidu" or "quark"
    QUuid SourceId;
    QString TargetProvider;
    QString TargetParentId;
    List<CouponTransferItem> Items;
    bool AllowCoupon = false;            // the user agreed to pay
    std::optional<int> ResumeGeneration; // of the released operation that this one takes over

    RECORD(CouponReserveCommand, ServiceType, RequestId, SourceProvider, SourceId, TargetProvider, TargetParentId,
           Items, AllowCoupon, ResumeGeneration)
};

/// A reservation that the service holds.
struct CouponOperation
{
    QString Id;
    QString UserId;
    QString ServiceType;
    QString RequestId;
    QString Resource; // of a transfer: source provider, source id and target folder with colons between them
    QString Source;
    QString Status; // "reserved", "executing", "released", …
    int Generation = 1;

    RECORD(CouponOperation, Id, UserId, ServiceType, RequestId, Resource, Source, Status, Generation)
};

struct CouponResult
{
    bool Unlocked = false;
    QString Status = "";

    RECORD(CouponResult, Unlocked, Status)
};

// The program doesn't use these yet.

struct CouponUnlockCommand
{
    QUuid RequestId;
    bool AllowCoupon = false;

    RECORD(CouponUnlockCommand, RequestId, AllowCoupon)
};

struct CouponUnlockPage
{
    List<QUuid> DocumentIds;
    QString NextCursor;

    RECORD(CouponUnlockPage, DocumentIds, NextCursor)
};

struct CouponAccess
{
    QString DownloadAccess;
    bool Unlocked = false;

    RECORD(CouponAccess, DownloadAccess, Unlocked)
};

}
