/*
 * Maps each operation on coupons, orders and memberships to one request and returns the record
 * that the service answers with. Calls without a body go through `AuthRequest` with the full path;
 * commands go through `CouponPost`, whose paths leave out `api/v1/`. Only a reservation needs real
 * preparation: its transfer plan is first checked and flattened. The resulting operation is then
 * looked up, completed or released by its id. Nothing is retried or remembered at this level.
 */
#include "core/commerce/Commerce.h"

#include "base/Text.h"
#include "core/commerce/OrderRecords.h"
#include "core/commerce/ProductRecords.h"
#include "core/commerce/SpendingRecords.h"
#include "core/commerce/WalletRecords.h"
#include "core/drives/CloudTransferPlan.h"

namespace Quillmere {

namespace {

// Leaves out `api/v1/` because the refunds pass this to `CouponPost`; the callers of `AuthRequest`
// put it in front themselves.
QString OrderPath(const QString& orderId)
{
    return "me/coupon-orders/" + PathPart(orderId);
}

QString OperationPath(const QString& operationId)
{
    return "api/v1/me/coupon-operations/" + PathPart(operationId);
}

// Flattens the plan into the list for the service, in the plan's order. The plan names a parent by
// index, the list by source id, so each index is translated on the way. An empty or inconsistent
// plan throws before anything is sent.
List<CouponTransferItem> ItemsOf(const CloudTransferPlan& plan)
{
    std::vector<CouponTransferItem> items;
    for (const CloudTransferItem& item : plan.Items) {
        // A parent must come before its children, since its id is read from what is already in
        // `items`. The parents -1, 0, 1 all pass; if the second item had the parent 1, itself, it
        // would be refused, because `items` holds one entry by then.
        if (!item.File || item.Parent >= int(items.size()))
            throw Exception(ErrorKind::Argument, "A transfer plan is incomplete");
        // A folder counts as 0 bytes, whatever size its record carries.
        items.push_back({.SourceId = item.File->Id,
                         .Name = item.File->Name,
                         .IsDirectory = item.File->IsDirectory,
                         .SizeBytes = item.File->IsDirectory ? 0 : item.File->SizeBytes});
        // A negative parent marks an item at the top, whose `ParentId` keeps its default.
        if (item.Parent >= 0)
            items.back().ParentId = items[size_t(item.Parent)].SourceId;
    }
    if (items.empty())
        throw Exception(ErrorKind::Argument, "A transfer plan is empty");
    return items;
}

}

CouponAccount Commerce::Coupons(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponAccount>("GET", "api/v1/me/coupons", session, stop);
}

CouponLedgerPage Commerce::CouponLedger(const QString& session, qint64 before, std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponLedgerPage>("GET", "api/v1/me/coupons/ledger?before=" + QString::number(before),
                                                 session, stop);
}

CouponRewardPage Commerce::CouponRewards(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponRewardPage>("GET", "api/v1/me/coupons/rewards", session, stop);
}

CouponPackagePage Commerce::CouponPackages(std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponPackagePage>("GET", "api/v1/coupon-packages", std::nullopt, stop);
}

MembershipPlanPage Commerce::MembershipPlans(const std::optional<QString>& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<MembershipPlanPage>("GET", "api/v1/membership-plans", session, stop);
}

CouponOrder Commerce::BuyCoupons(const QString& session, const CouponOrderCommand& command, std::stop_token stop) const
{
    return m_frame.CouponPost<CouponOrder>(session, "me/coupon-orders", command, stop);
}

CouponOrderPage Commerce::CouponOrders(const QString& session, const QString& before, std::stop_token stop) const
{
    // This cursor is text and has to be escaped for the query, unlike the ledger's numeric one.
    return m_frame.AuthRequest<CouponOrderPage>("GET", "api/v1/me/coupon-orders?before=" + EscapeData(before), session,
                                                stop);
}

CouponOrder Commerce::GetCouponOrder(const QString& session, const QString& orderId, std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponOrder>("GET", "api/v1/" + OrderPath(orderId), session, stop);
}

CouponOrder Commerce::QueryCouponOrder(const QString& session, const QString& orderId, std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponOrder>("POST", "api/v1/" + OrderPath(orderId) + "/query", session, stop);
}

CouponRefund Commerce::RequestCouponRefund(const QString& session, const QString& orderId,
                                           const CouponRefundCommand& command, std::stop_token stop) const
{
    return m_frame.CouponPost<CouponRefund>(session, OrderPath(orderId) + "/refund", command, stop);
}

CouponResult Commerce::RefundCouponOrder(const QString& session, const QString& orderId,
                                         const CouponRefundCommand& command, std::stop_token stop) const
{
    // Sends the same request as `RequestCouponRefund`, so it does ask for the refund; only the
    // record that the answer is read into differs. Calling both with different request ids asks
    // twice.
    return m_frame.CouponPost<CouponResult>(session, OrderPath(orderId) + "/refund", command, stop);
}

CouponQuote Commerce::QuoteCoupons(const QString& session, CouponQuoteCommand command, std::stop_token stop) const
{
    // The command is the method's own copy, so the caller's stays as it was. The request then
    // carries an empty list instead of an absent one.
    if (command.RequestIds.IsAbsent())
        command.RequestIds = List<QString>::Empty();
    return m_frame.CouponPost<CouponQuote>(session, "me/coupon-operations/quote", command, stop);
}

CouponOperation Commerce::ReserveCoupons(const QString& session, const QString& requestId,
                                         const CloudTransferPlan& plan, const QString& targetParentId, bool allowCoupon,
                                         std::optional<int> resumeGeneration, std::stop_token stop) const
{
    // Has to come first: it throws for an empty plan or an item without a file, and the next line
    // relies on the first item having one.
    const List<CouponTransferItem> items = ItemsOf(plan);
    const CloudFile& source = *plan.Items[0].File;
    // The first item stands for the whole transfer: its provider and id become the source. A
    // source on "baidu" goes to "quark", and one with any other provider goes to "baidu".
    const CouponReserveCommand command{.ServiceType = "transfer",
                                       .RequestId = requestId,
                                       .SourceProvider = source.Provider,
                                       .SourceId = source.Id,
                                       .TargetProvider = source.Provider == "baidu" ? "quark" : "baidu",
                                       .TargetParentId = targetParentId,
                                       .Items = items,
                                       .AllowCoupon = allowCoupon,
                                       .ResumeGeneration = resumeGeneration};
    return m_frame.CouponPost<CouponOperation>(session, "me/coupon-operations/reserve", command, stop);
}

CouponOperation Commerce::GetCouponOperation(const QString& session, const QString& operationId,
                                             std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponOperation>("GET", OperationPath(operationId), session, stop);
}

CouponOperation Commerce::ReleaseCoupons(const QString& session, const QString& operationId, std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponOperation>("POST", OperationPath(operationId) + "/release", session, stop);
}

CouponOperation Commerce::CompleteCoupons(const QString& session, const QString& operationId,
                                          std::stop_token stop) const
{
    return m_frame.AuthRequest<CouponOperation>("POST", OperationPath(operationId) + "/complete", session, stop);
}

}
