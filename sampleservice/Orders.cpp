/*
 * Moves a user's orders along by the clock. `BringUpToDate` compares the stored times with the
 * present and calls `TakePayment`, which delivers or sends the order to review, and
 * `DecideRefund`, which may undo a delivery. No timer runs here: an order changes when one of
 * these functions is called.
 */
#include "sampleservice/Orders.h"

#include "sampleservice/Accounts.h"
#include "sampleservice/Times.h"

#include <algorithm>

namespace Quillmere::Sample {

namespace {

constexpr double DaySeconds = 86'400, PaymentSeconds = 30 * 60, GraceSeconds = 30, ReviewSeconds = 10;

void GrantRefund(Account& user, Purchase& order, const CouponRefund& refund, const DateTime& now)
{
    order.Status = "refunded";
    // An order without membership days loses the coupons it brought. A membership order gives back
    // the coupons counted in the refund and loses its days below.
    if (order.MembershipDays == 0)
        MoveCoupons(user, -refund.CouponCount, "refund", order.PackageName, now);
    else if (refund.CouponCount > 0)
        MoveCoupons(user, refund.CouponCount, "membership_refund", order.PackageName, now);
    user.MembershipEnd -= order.MembershipDays * DaySeconds;
}

void DecideRefund(Account& user, Purchase& order, int rejections, const DateTime& now)
{
    std::vector<CouponRefund> refunds(order.Refunds.begin(), order.Refunds.end());
    // With one rejection planned, the first request gives 1 > 1 and is rejected, the second gives
    // 2 > 1 and is granted.
    const bool isGranted = int(refunds.size()) > rejections;
    refunds[0].Status = order.RefundStatus = isGranted ? "completed" : "rejected";
    if (isGranted)
        GrantRefund(user, order, refunds[0], now);
    order.Refunds = std::move(refunds);
}

}

void TakePayment(Account& user, Purchase& order, const DateTime& now)
{
    if (UnixSeconds(now) <= order.QrExpiresAt + GraceSeconds)
        return Deliver(user, order, now);
    order.Status = "payment_review";
    order.Queries = 0;
}

void Deliver(Account& user, Purchase& order, const DateTime& now)
{
    order.Status = "paid";
    order.PaidAt = UnixSeconds(now);
    if (order.CouponCount > 0)
        MoveCoupons(user, order.CouponCount, "grant", order.PackageName, now, "purchase");
    // Days that are left still count: with 5 remaining, 30 more end in 35. An expired membership
    // starts anew at the payment.
    if (order.MembershipDays > 0)
        user.MembershipEnd = std::max(user.MembershipEnd, *order.PaidAt) + order.MembershipDays * DaySeconds;
}

void BringUpToDate(Account& user, const OrderOptions& options, const DateTime& now)
{
    const double seconds = UnixSeconds(now);
    for (auto& [number, order] : user.Orders) {
        const double codeShownAt = order.QrExpiresAt - CodeSeconds;
        // Payment is checked before closing, so an order for which both are due gets paid or
        // reviewed, not closed.
        if (order.Status == "pending" && options.PaidAfter &&
            seconds >= codeShownAt + double(options.PaidAfter->count()))
            TakePayment(user, order, now);
        if (order.Status == "pending" && seconds >= order.CreatedAt + PaymentSeconds)
            order.Status = "closed";
        if (order.RefundStatus == "requested" && seconds >= order.RefundRequestedAt + ReviewSeconds)
            DecideRefund(user, order, options.RejectedRefunds, now);
    }
}

}
