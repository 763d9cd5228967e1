/*
 * Checks the rules that the commerce records compute from their own fields, without any service:
 * whether a membership runs, what a quote allows, how a plan is sold and what an order permits.
 * Most tests go through a table of cases, with the record's JSON or the tested value as the
 * message on failure. Times are passed in as seconds, so no result depends on the real clock.
 */
#include "base/Json.h"
#include "core/commerce/Membership.h"
#include "core/commerce/OrderRecords.h"
#include "core/commerce/ProductRecords.h"
#include "core/commerce/SpendingRecords.h"
#include "core/commerce/WalletRecords.h"

#include <gtest/gtest.h>

#include <limits>

namespace Quillmere {

using namespace std::chrono_literals;

TEST(CommerceRules, TellWhetherAMembershipIsInForce)
{
    // End is in Unix seconds and is compared with a present time of 1000.
    struct Case
    {
        std::optional<double> End;
        bool IsInForce, IsShown;
    };
    constexpr double Infinite = std::numeric_limits<double>::infinity();
    // An end of exactly 1000 is already over. An expired end is still shown, whereas from
    // 253'402'272'000 on the membership is in force but has no end to show. NaN is neither, as any
    // ordering comparison with it is false.
    const Case cases[] = {
        {{}, false, false},
        {0, false, false},
        {-1, false, false},
        {999, false, true},
        {1000, false, true},
        {1001, true, true},
        {253'402'271'999, true, true},
        {253'402'272'000, true, false},
        {Infinite, true, false},
        {std::numeric_limits<double>::quiet_NaN(), false, false},
    };
    for (const Case& one : cases) {
        // The -2 labels the case without an end; -1 is a case of its own.
        EXPECT_EQ(Membership::IsInForce(one.End, DateTime::FromUnixTime(1000s)), one.IsInForce) << one.End.value_or(-2);
        EXPECT_EQ(Membership::ShownEnd(one.End), one.IsShown ? one.End : std::nullopt) << one.End.value_or(-2);
    }
}

TEST(CommerceRules, AllowCouponsOnlyForWhatWasQuoted)
{
    struct Case
    {
        CouponQuote Quote;
        // OfMany is the answer of AllowsCoupon, OfOne that of AllowsCouponForOnly.
        bool OfMany, OfOne;
    };
    // If the quote has no list of ids, its count is enough for a single request but not for one
    // among many. A list that is present decides alone, even when empty, and "A" does not stand
    // for "a".
    const Case cases[] = {
        {{.CouponCount = 0}, false, false},
        {{.CouponCount = 1}, false, true},
        {{.CouponCount = 1, .CouponRequestIds = List<QString>::Empty()}, false, false},
        {{.CouponCount = 1, .CouponRequestIds = {"A"}}, false, false},
        {{.CouponCount = 1, .CouponRequestIds = {"b", "a"}}, true, true},
    };
    for (const Case& one : cases) {
        EXPECT_EQ(one.Quote.AllowsCoupon("a"), one.OfMany) << WriteJson(one.Quote).toStdString();
        EXPECT_EQ(one.Quote.AllowsCouponForOnly("a"), one.OfOne) << WriteJson(one.Quote).toStdString();
    }

    const CouponAccount wallet{.Balance = 12, .AvailableBalance = 9};
    // Held coupons are 12 - 9 = 3. In the next line the available ones exceed the balance, and the
    // result stops at 0 instead of going negative.
    EXPECT_EQ(wallet.HeldBalance(), 3);
    EXPECT_EQ(CouponAccount{.AvailableBalance = 1}.HeldBalance(), 0);
    // What counts is the available 9, not the balance of 12: a price of 10 can't be reserved, and
    // 11 lacks 11 - 9 = 2 coupons.
    EXPECT_TRUE(QuoteOne(9, wallet).CanReserve);
    EXPECT_FALSE(QuoteOne(10, wallet).CanReserve);
    EXPECT_EQ(QuoteOne(11, wallet).MissingCoupons(), 2);
    EXPECT_EQ(QuoteOne(1, wallet).MissingCoupons(), 0);
}

TEST(CommerceRules, TellHowAPlanIsSold)
{
    const MembershipPlan plan{.Id = "monthly", .Name = "n", .AmountFen = 1200, .Days = 30, .CouponCount = 2};
    // The prefix membership: marks the plan's id among the packages. The days are not carried
    // over.
    EXPECT_EQ(plan.AsPackage(), (CouponPackage{"membership:monthly", "n", 1200, 2}));
    // The two switches are independent: PurchaseEnabled alone does not open the sale for coupons.
    // Even with the right switch, a plan without a coupon price is not sold for them.
    const MembershipPlanPage open{.CouponPurchaseEnabled = true}, closed{.PurchaseEnabled = true};
    EXPECT_FALSE(open.SellsForCoupons(plan));
    EXPECT_TRUE(open.SellsForCoupons({.CouponPrice = 1}));
    EXPECT_FALSE(closed.SellsForCoupons({.CouponPrice = 1}));
}

TEST(CommerceRules, TellWhatCanBeDoneWithAnOrder)
{
    struct Case
    {
        CouponOrder Order;
        const char* Offers;
    };
    // Continuing takes a pending order with its RequestId; one in payment_review can just be
    // queried. An order with both coupons and membership days goes to support instead of a refund.
    // After a rejected or failed refund another may be asked for, but not while one is requested
    // or once the order is refunded.
    const Case cases[] = {
        {{.Status = "pending", .PackageId = "p", .RequestId = "r", .CreatedAt = 201}, "query continue"},
        {{.Status = "pending", .PackageId = "p", .RequestId = "r", .CreatedAt = 200}, "query continue overdue"},
        {{.Status = "pending", .PackageId = "p", .RequestId = "r"}, "query continue"},
        {{.Status = "pending", .PackageId = "p"}, "query"},
        {{.Status = "payment_review", .PackageId = "p", .RequestId = "r"}, "query"},
        {{.Status = "closed", .PackageId = "p", .RequestId = "r"}, ""},
        {{.CouponCount = 9, .Status = "paid"}, "refund"},
        {{.Status = "paid", .MembershipDays = 30}, "refund"},
        {{.CouponCount = 9, .Status = "paid", .MembershipDays = 30}, "support"},
        {{.Status = "paid", .RefundStatus = {}}, ""},
        {{.Status = "paid", .RefundStatus = "requested"}, ""},
        {{.Status = "paid", .RefundStatus = "rejected"}, "refund"},
        {{.Status = "paid", .RefundStatus = "failed"}, "refund"},
        {{.Status = "refunded", .RefundStatus = "failed"}, ""},
    };
    for (const auto& [order, offers] : cases) {
        QString found;
        const auto add = [&](bool isOffered, const char* name) { found += isOffered ? name : ""; };
        add(order.IsOpen(), "query ");
        add(order.CanBeContinued(), "continue ");
        // At 2000 an order from 200 is 1800 seconds old and overdue, one from 201 with 1799 is
        // not. Without a creation time it is not overdue either.
        add(order.IsPaymentOverdue(DateTime::FromUnixTime(2000s)), "overdue ");
        add(order.CanBeRefunded(), "refund ");
        add(order.NeedsSupportForRefund(), "support ");
        EXPECT_EQ(found.trimmed(), offers) << WriteJson(order).toStdString();
    }
}

TEST(CommerceRules, AcceptOnlyTheMembershipThatWasAgreedTo)
{
    const CouponOrderCommand agreed{.ExpectedCouponPrice = 12, .ExpectedMembershipDays = 30};
    const CouponOrder order{.Status = "paid", .PaymentMethod = "coupon", .MembershipDays = 30, .CouponPrice = 12};
    EXPECT_TRUE(order.IsPaidAsAgreed(agreed));
    // A command without expected values agrees to nothing, so even a paid order does not pass.
    EXPECT_FALSE(order.IsPaidAsAgreed({}));
    // Changes one field in a copy of the good order, so that each refusal can be put down to that
    // field.
    const auto isAccepted = [&](auto CouponOrder::* member, auto value) {
        CouponOrder other = order;
        other.*member = value;
        return other.IsPaidAsAgreed(agreed);
    };
    EXPECT_FALSE(isAccepted(&CouponOrder::Status, "pending"));
    EXPECT_FALSE(isAccepted(&CouponOrder::PaymentMethod, "alipay"));
    // The days must be equal: one more than agreed is refused too.
    EXPECT_FALSE(isAccepted(&CouponOrder::MembershipDays, 31));
    EXPECT_FALSE(isAccepted(&CouponOrder::CouponPrice, 13));
}

}
