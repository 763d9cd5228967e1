/*
 * Pins the JSON form of the records for the wallet, for spending, and for products and orders.
 * Most of it goes through ExpectForm with sample texts. The separate checks cover what such a text
 * can't show: values that stand in for absent members, and the difference between a member that is
 * absent and one that is null.
 */
#include "core/commerce/OrderRecords.h"
#include "core/commerce/ProductRecords.h"
#include "core/commerce/SpendingRecords.h"
#include "core/commerce/WalletRecords.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

static const QByteArray Id = "67c8770b-44f1-410a-ab9a-f9b5446f13ee";

TEST(CommerceRecords, HaveTheWalletsForm)
{
    // The whole numbers mostly differ from their neighbours, so that two members mixed up in the
    // record would show. The end of the membership is a fraction, 1.5, and needs a floating-point
    // field.
    ExpectForm<CouponAccount>(
        R"({"balance":9,"available_balance":8,"quota_date":"2026-01-01","share_free":1,"transfer_free":2,)"
        R"("share_used":3,"transfer_used":4,"share_limit":5,"transfer_limit":6,"download_limit":7,)"
        R"("download_remaining":8,"membership_expires_at":1.5,"transfer_unlimited":true,"share_unlimited":true})");
    // The id 5000000000 is beyond 2147483647, the largest signed 32-bit number, so it needs a
    // 64-bit field. The note may be null.
    ExpectForm<CouponLedgerPage>(R"({"items":[{"id":5000000000,"delta":-1,"balance_after":2,"event_type":"grant",)"
                                 R"("created_at":1.5,"note":null,"source_type":"purchase"}]})");
    ExpectForm<CouponRewardPage>(R"({"items":[{"submission_id":"s","document_id":"d","reward_count":1,)"
                                 R"("status":"credited","rewarded_at":60}],"submission_reward_coupons":0})");
    // The answer to HasMembershipSnapshot is not read from a member of that name. It follows from
    // the presence of data such as share_limit, and a limit of 0 counts as present.
    EXPECT_FALSE(ReadJson<CouponAccount>(R"({"has_membership_snapshot":true})")->HasMembershipSnapshot());
    EXPECT_TRUE(ReadJson<CouponAccount>(R"({"share_limit":0})")->HasMembershipSnapshot());
}

TEST(CommerceRecords, HaveTheFormOfSpending)
{
    ExpectForm<CouponQuoteCommand>(R"({"service_type":"share","units":2,"request_ids":["a","b"]})");
    ExpectForm<CouponQuote>(
        R"({"available_balance":1,"units":2,"free_units":3,"coupon_count":4,"can_reserve":true,)"
        R"("reserved_coupon_count":5,"coupon_request_ids":["a"],"free_request_ids":["b"],"share_unlimited":true})");
    // The source is given as a GUID, while the target folder is plain text, as "p" shows. Inside
    // an item, both source_id and parent_id are GUIDs.
    ExpectForm<CouponReserveCommand>(R"({"service_type":"transfer","request_id":"r","source_provider":"baidu",)"
                                     R"("source_id":")" +
                                     Id +
                                     R"(","target_provider":"quark","target_parent_id":"p","items":[{"source_id":")" +
                                     Id + R"(","parent_id":")" + Id +
                                     R"(","name":"n","is_directory":true,"size_bytes":5}],"allow_coupon":true,)"
                                     R"("resume_generation":2})");
    ExpectForm<CouponOperation>(R"({"id":"i","user_id":"u","service_type":"transfer","request_id":"r","resource":"x",)"
                                R"("source":"s","status":"reserved","generation":2})");
    // Without a generation in the answer the operation counts as the first, 1 and not 0.
    EXPECT_EQ(ReadJson<CouponOperation>("{}")->Generation, 1);
    // An unfilled result still writes both members.
    EXPECT_EQ(WriteJson(CouponResult()), R"({"unlocked":false,"status":""})");
    ExpectForm<CouponUnlockCommand>(R"({"request_id":")" + Id + R"(","allow_coupon":true})");
    ExpectForm<CouponUnlockPage>(R"({"document_ids":[")" + Id + R"("],"next_cursor":"c"})");
    ExpectForm<CouponAccess>(R"({"download_access":"coupon","unlocked":true})");
}

TEST(CommerceRecords, HaveTheFormOfProductsAndOrders)
{
    // Amounts are whole fen, hundredths of a yuan: 100 stands for one yuan, and no fraction can be
    // lost.
    ExpectForm<CouponPackagePage>(
        R"({"purchase_enabled":true,"items":[{"id":"i","name":"n","amount_fen":100,"coupon_count":2}]})");
    ExpectForm<MembershipPlanPage>(
        R"({"purchase_enabled":true,"notice":"n","items":[{"id":"i","name":"n","amount_fen":1,"days":2,)"
        R"("coupon_count":3,"status":"s","coupon_price":4}],"basic_daily_download_limit":1,)"
        R"("member_daily_download_limit":2,"expires_at":1.5,"coupon_purchase_enabled":true,)"
        R"("basic_daily_share_limit":3,"member_daily_share_limit":4,"basic_daily_transfer_limit":5,)"
        R"("member_daily_transfer_limit":6,"transfer_unlimited":true,"share_unlimited":true})");
    // An order carries its own list of refunds beside refund_status, and the amounts and coupons
    // of a refund are separate from those of the order.
    ExpectForm<CouponOrderPage>(
        R"({"items":[{"id":"i","package_name":"n","amount_fen":1,"coupon_count":2,"status":"paid","payment_url":"u",)"
        R"("refund_status":"requested","refunds":[{"id":"i","status":"s","amount_fen":1,"coupon_count":2}],)"
        R"("package_id":"p","request_id":"r","created_at":1.5,"paid_at":2.5,"qr_png_base64":"q","qr_expires_at":3.5,)"
        R"("precreate_status":"s","payment_method":"alipay","membership_days":3,"coupon_price":4}],)"
        R"("next_cursor":"c"})");
    ExpectForm<CouponRefundCommand>(R"({"request_id":")" + Id + R"(","reason":"r"})");

    // Left open without its closing brace, so that the two forms below can end it differently.
    const QByteArray order = R"({"package_id":"p","request_id":")" + Id + '"';
    // The payment method and the three expected values may be missing altogether, as in this
    // shorter form.
    ExpectForm<CouponOrderCommand>(order + "}");
    ExpectForm<CouponOrderCommand>(order + R"(,"payment_method":"coupon","expected_coupon_price":1,)"
                                           R"("expected_membership_days":2,"expected_amount_fen":3})");
    // An absent refund_status is read as empty but not null, and an explicit null stays null.
    // CanBeRefunded depends on this: a paid order with a null status is not offered a refund, one
    // with the default status is.
    EXPECT_FALSE(ReadJson<CouponOrder>("{}")->RefundStatus.isNull());
    EXPECT_TRUE(ReadJson<CouponOrder>(R"({"refund_status":null})")->RefundStatus.isNull());
}

}
