#pragma once

#include "core/service/RequestFrame.h"

namespace Quillmere {

struct CloudTransferPlan;
struct CouponAccount;
struct CouponLedgerPage;
struct CouponOperation;
struct CouponOrder;
struct CouponOrderCommand;
struct CouponOrderPage;
struct CouponPackagePage;
struct CouponQuote;
struct CouponQuoteCommand;
struct CouponRefund;
struct CouponRefundCommand;
struct CouponResult;
struct CouponRewardPage;
struct MembershipPlanPage;

/// The user's coupons and orders, and what is on sale. The service alone decides prices, quotas and balances.
class Commerce
{
public:
    explicit Commerce(const RequestFrame& frame) : m_frame(frame) {}

    CouponAccount Coupons(const QString& session, std::stop_token stop) const;
    /// The movements of coupons before the one with this id; with 0, the newest.
    CouponLedgerPage CouponLedger(const QString& session, qint64 before, std::stop_token stop) const;
    CouponRewardPage CouponRewards(const QString& session, std::stop_token stop) const;

    CouponPackagePage CouponPackages(std::stop_token stop) const;
    /// The plans; with a session, the user's own membership, too.
    MembershipPlanPage MembershipPlans(const std::optional<QString>& session, std::stop_token stop) const;

    /// Creates the order, or finds the one that the same request id has created.
    CouponOrder BuyCoupons(const QString& session, const CouponOrderCommand& command, std::stop_token stop) const;
    /// `before` is a page's cursor.
    CouponOrderPage CouponOrders(const QString& session, const QString& before, std::stop_token stop) const;
    CouponOrder GetCouponOrder(const QString& session, const QString& orderId, std::stop_token stop) const;
    /// The order, after the service has checked whether it is paid.
    CouponOrder QueryCouponOrder(const QString& session, const QString& orderId, std::stop_token stop) const;
    CouponRefund RequestCouponRefund(const QString& session, const QString& orderId, const CouponRefundCommand& command,
                                     std::stop_token stop) const;
    /// The same for callers that need nothing of the refund.
    CouponResult RefundCouponOrder(const QString& session, const QString& orderId, const CouponRefundCommand& command,
                                   std::stop_token stop) const;

    CouponQuote QuoteCoupons(const QString& session, CouponQuoteCommand command, std::stop_token stop) const;
    /// Sets coupons aside for a transfer into the folder `targetParentId` of the other drive. `resumeGeneration` is
    /// that of the same transfer's released reservation.
    CouponOperation ReserveCoupons(const QString& session, const QString& requestId, const CloudTransferPlan& plan,
                                   const QString& targetParentId, bool allowCoupon, std::optional<int> resumeGeneration,
                                   std::stop_token stop) const;
    CouponOperation GetCouponOperation(const QString& session, const QString& operationId, std::stop_token stop) const;
    CouponOperation ReleaseCoupons(const QString& session, const QString& operationId, std::stop_token stop) const;
    CouponOperation CompleteCoupons(const QString& session, const QString& operationId, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
