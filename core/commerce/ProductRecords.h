#pragma once

#include "base/Records.h"

/// What users can buy. Prices are in fen, a hundredth of a yuan.
namespace Quillmere {

struct CouponPackage
{
    QString Id;
    QString Name;
    int AmountFen = 0;
    int CouponCount = 0;

    RECORD(CouponPackage, Id, Name, AmountFen, CouponCount)
};

struct CouponPackagePage
{
    bool PurchaseEnabled = false;
    List<CouponPackage> Items;

    RECORD(CouponPackagePage, PurchaseEnabled, Items)
};

/// The product id by which orders name a plan.
QString MembershipProductId(const QString& planId);

struct MembershipPlan
{
    QString Id;
    QString Name;
    int AmountFen = 0;
    int Days = 0;
    int CouponCount = 0; // gift coupons
    QString Status;
    int CouponPrice = 0; // 0 when it can't be bought with coupons

    /// Plans are ordered in the same way as packages.
    CouponPackage AsPackage() const;

    RECORD(MembershipPlan, Id, Name, AmountFen, Days, CouponCount, Status, CouponPrice)
};

/// The plans, and the daily quotas without and with a membership.
struct MembershipPlanPage
{
    bool PurchaseEnabled = false; // with money
    QString Notice;
    List<MembershipPlan> Items;
    std::optional<int> BasicDailyDownloadLimit;
    std::optional<int> MemberDailyDownloadLimit;
    std::optional<double> ExpiresAt; // the user's own membership, in seconds since 1970
    bool CouponPurchaseEnabled = false;
    std::optional<int> BasicDailyShareLimit;
    std::optional<int> MemberDailyShareLimit;
    std::optional<int> BasicDailyTransferLimit;
    std::optional<int> MemberDailyTransferLimit;
    bool TransferUnlimited = false; // the limits of transfers are then void
    bool ShareUnlimited = false;

    bool SellsForCoupons(const MembershipPlan& plan) const;

    RECORD(MembershipPlanPage, PurchaseEnabled, Notice, Items, BasicDailyDownloadLimit, MemberDailyDownloadLimit,
           ExpiresAt, CouponPurchaseEnabled, BasicDailyShareLimit, MemberDailyShareLimit, BasicDailyTransferLimit,
           MemberDailyTransferLimit, TransferUnlimited, ShareUnlimited)
};

}
