/*
 * Checks how an order turns into what the payment window shows and into the words of the coupon
 * center. Both are computed from plain records, and the clock is passed in as a fixed time, so
 * neither a window nor a service is needed.
 */
#include "desktop/panels/coupons/CouponPayment.h"

#include "core/commerce/OrderRecords.h"
#include "core/commerce/WalletRecords.h"
#include "desktop/panels/coupons/CouponTexts.h"

#include <gtest/gtest.h>

namespace Quillmere {

using namespace std::chrono_literals;

TEST(CouponPayment, ShowsWhatTheUserCanDoNow)
{
    using enum CouponPaymentPhase;
    // Rows are filled by position. Those that stop early get an empty countdown, a code that is
    // there and no failure.
    struct Case
    {
        CouponOrder Order;
        CouponPaymentPhase Phase;
        bool CanQuery, AutomaticQuery;
        const char* Countdown = "";
        bool HasCode = true, HasFailed = false;
    };
    // The clock stands at 1000. Expiry at 1065 leaves 65 seconds, "01:05"; half a second is
    // rounded up to "00:01"; at 1000 exactly the code has expired. Automatic queries go on for a
    // while after that: 29 seconds late (971) they still run, 30 seconds late (970) they have
    // ended, though the user can still ask. A paid order stays Paid even when the last request
    // failed.
    const Case cases[] = {
        {{.Status = "pending", .QrExpiresAt = 1'065}, Waiting, true, true, "剩余 01:05"},
        {{.Status = "pending", .QrExpiresAt = 1'000.5}, Waiting, true, true, "剩余 00:01"},
        {{.Status = "pending", .QrExpiresAt = 1'065}, Unavailable, true, true, "", false},
        {{.Status = "pending", .QrExpiresAt = 1'065}, Network, true, true, "", true, true},
        {{.Status = "pending", .QrExpiresAt = 1'000}, Expired, true, true},
        {{.Status = "pending", .QrExpiresAt = 971}, Expired, true, true},
        {{.Status = "pending", .QrExpiresAt = 970}, Expired, true, false},
        {{.Status = "pending"}, Unavailable, true, false},
        {{.Status = "pending", .QrExpiresAt = 1'065, .PrecreateStatus = "sending"}, Reviewing, true, true},
        {{.Status = "pending", .QrExpiresAt = 1'065, .PaymentMethod = "legacy"}, Unavailable, true, true},
        {{.Status = "payment_review", .QrExpiresAt = 1'065}, Reviewing, true, true},
        {{.Status = "paid", .QrExpiresAt = 1'065}, Paid, false, false, "", true, true},
        {{.Status = "refunded"}, Closed, false, false},
    };
    for (const Case& one : cases) {
        const auto shown =
            CouponPaymentPresentation::From(one.Order, DateTime::FromUnixTime(1000s), one.HasCode, one.HasFailed);
        EXPECT_EQ(shown.Phase, one.Phase) << ToText(one.Order).toStdString();
        EXPECT_EQ(shown.CanQuery, one.CanQuery) << ToText(one.Order).toStdString();
        EXPECT_EQ(shown.AutomaticQuery, one.AutomaticQuery) << ToText(one.Order).toStdString();
        EXPECT_EQ(shown.Countdown(), one.Countdown);
    }
}

TEST(CouponPayment, TellsWhatAnOrderBrings)
{
    // Membership days come before coupons, and coupons that come with a membership are worded as a
    // gift. A coupon price changes the sentence to tell how many were spent.
    const std::pair<CouponOrder, const char*> receipts[] = {
        {{.CouponCount = 10}, "10 张Tarvane券已到账。"},
        {{.MembershipDays = 30}, "会员有效期增加 30 天。"},
        {{.CouponCount = 5, .MembershipDays = 30}, "会员有效期增加 30 天。5 张赠券已到账。"},
        {{.MembershipDays = 30, .CouponPrice = 12}, "已使用 12 张券，会员有效期增加 30 天。"},
    };
    for (const auto& [order, receipt] : receipts)
        EXPECT_EQ(CouponPaymentPresentation::Receipt(order), receipt);
    // Amounts are in fen, 100 to the yuan. Whole yuan lose their decimals, others keep two: 990
    // gives "¥9.90".
    const std::pair<int, const char*> prices[] = {{5, "¥0.05"}, {100, "¥1"}, {990, "¥9.90"}, {1999, "¥19.99"}};
    for (const auto& [fen, text] : prices)
        EXPECT_EQ(CouponCenter::Money(fen), text);
    // The price in coupons wins over the amount of money when an order has both.
    EXPECT_EQ(CouponCenter::OrderPrice({.AmountFen = 1200, .CouponPrice = 12}), "12 张券");
    EXPECT_EQ(CouponCenter::Status("payment_review"), "支付结果待确认");
    // A status without a text of its own is shown as it came.
    EXPECT_EQ(CouponCenter::Status("new"), "new");
    EXPECT_EQ(CouponCenter::Entry({.EventType = "grant", .SourceType = "purchase"}), "购买到账");
    EXPECT_EQ(CouponCenter::Entry({.EventType = "grant"}), "人工补偿");
    // This second is 09:30 UTC and is expected as 17:30, so the text is in UTC+8. A time too large
    // for a date, like the one below, gives no text instead of a wrong date.
    EXPECT_EQ(CouponCenter::MembershipEnd(1'785'576'600), "2026-08-01 17:30 到期");
    EXPECT_EQ(CouponCenter::MembershipEnd(1e300), "");
}

}
