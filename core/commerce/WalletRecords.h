#pragma once

#include "base/Records.h"

#include <algorithm>

/// All times are seconds since 1970.
namespace Quillmere {

/// The user's coupons, and what is left of today's free quotas.
struct CouponAccount
{
    int Balance = 0; // with those that are reserved or frozen
    int AvailableBalance = 0;
    QString QuotaDate;            // yyyy-MM-dd in UTC+8
    std::optional<int> ShareFree; // links that can still be made today
    std::optional<int> TransferFree;
    int ShareUsed = 0;
    int TransferUsed = 0;
    std::optional<int> ShareLimit; // a day, like the next two
    std::optional<int> TransferLimit;
    std::optional<int> DownloadLimit;
    std::optional<int> DownloadRemaining;
    std::optional<double> MembershipExpiresAt;
    bool TransferUnlimited = false;
    bool ShareUnlimited = false;

    /// Whether the reply tells about the membership.
    bool HasMembershipSnapshot() const { return ShareUnlimited || ShareLimit; }
    /// Coupons that are reserved or frozen.
    int HeldBalance() const { return std::max(0, Balance - AvailableBalance); }

    RECORD(CouponAccount, Balance, AvailableBalance, QuotaDate, ShareFree, TransferFree, ShareUsed, TransferUsed,
           ShareLimit, TransferLimit, DownloadLimit, DownloadRemaining, MembershipExpiresAt, TransferUnlimited,
           ShareUnlimited)
};

/// One movement of coupons.
struct CouponLedgerEntry
{
    qint64 Id = 0; // grows with time; pages are asked for by it
    int Delta = 0;
    int BalanceAfter = 0;
    QString EventType; // "grant", "share", "transfer", "document_unlock", "download_overage", "refund", …
    double CreatedAt = 0;
    QString Note;
    QString SourceType = ""; // of a grant: "purchase" or "contribution"; anything else is a compensation

    RECORD(CouponLedgerEntry, Id, Delta, BalanceAfter, EventType, CreatedAt, Note, SourceType)
};

struct CouponLedgerPage
{
    List<CouponLedgerEntry> Items; // newest first

    RECORD(CouponLedgerPage, Items)
};

/// Coupons for a submitted document.
struct CouponReward
{
    QString SubmissionId;
    QString DocumentId;
    int RewardCount = 0;
    QString Status; // "credited" or "unavailable"; anything else is under way
    std::optional<double> RewardedAt;

    RECORD(CouponReward, SubmissionId, DocumentId, RewardCount, Status, RewardedAt)
};

struct CouponRewardPage
{
    List<CouponReward> Items;                   // newest first
    std::optional<int> SubmissionRewardCoupons; // for each document at present; 0 when there are no rewards

    RECORD(CouponRewardPage, Items, SubmissionRewardCoupons)
};

}
