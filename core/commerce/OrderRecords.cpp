/*
 * Derives what can still be done with an order from its own fields and, where needed, the time or
 * the agreed command.
 */
#include "core/commerce/OrderRecords.h"

namespace Quillmere {

using namespace std::chrono_literals;

bool CouponOrder::IsOpen() const
{
    return Status == "pending" || Status == "payment_review";
}

bool CouponOrder::CanBeContinued() const
{
    return Status == "pending" && !PackageId.isEmpty() && !RequestId.isEmpty();
}

bool CouponOrder::IsPaymentOverdue(const DateTime& now) const
{
    constexpr double PaymentSeconds = 1800;
    // At exactly 1800 seconds the payment is overdue; with an unknown time it never is.
    return CreatedAt > 0 && double(now.ToUnixTime() / 1s) - CreatedAt >= PaymentSeconds;
}

bool CouponOrder::IsPaidAsAgreed(const CouponOrderCommand& agreed) const
{
    // An absent expectation equals no number, so a command without the price or the days never
    // passes.
    return PaymentMethod == "coupon" && Status == "paid" && agreed.ExpectedCouponPrice == CouponPrice &&
           agreed.ExpectedMembershipDays == MembershipDays;
}

bool CouponOrder::NeedsSupportForRefund() const
{
    return Status == "paid" && MembershipDays > 0 && CouponCount > 0;
}

bool CouponOrder::CanBeRefunded() const
{
    // A null status leaves open whether there was a refund, so it doesn't count as none; an empty
    // one does.
    const bool hasNoRefund = !RefundStatus.isNull() && (RefundStatus.isEmpty() || IsRefundRefused());
    return Status == "paid" && hasNoRefund && !NeedsSupportForRefund();
}

}
