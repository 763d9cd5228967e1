#include "core/commerce/Commerce.h"
#include "core/commerce/OrderRecords.h"
#include "core/commerce/ProductRecords.h"
#include "core/commerce/SpendingRecords.h"
#include "core/commerce/WalletRecords.h"
#include "core/drives/CloudTransferPlan.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

namespace {

const QUuid A("67C8770B-44F1-410A-AB9A-F9B5446F13EE"), B("0A0B0C0D-44F1-410A-AB9A-F9B5446F13EE");

}

TEST_F(ServiceFixture, ReadsCouponsBuysAndRefunds)
{
    const Commerce commerce(Frame);
    Answer = {.Body = "{}"};
    ExpectRequests({
        {[&] { commerce.Coupons("s", {}); }, "GET /api/v1/me/coupons Bearer s"},
        {[&] { commerce.CouponLedger("s", -1, {}); }, "GET /api/v1/me/coupons/ledger?before=-1 Bearer s"},
        {[&] { commerce.CouponRewards("s", {}); }, "GET /api/v1/me/coupons/rewards Bearer s"},
        {[&] { commerce.CouponPackages({}); }, "GET /api/v1/coupon-packages"},
        {[&] { commerce.MembershipPlans({}, {}); }, "GET /api/v1/membership-plans"},
        {[&] { commerce.MembershipPlans("s", {}); }, "GET /api/v1/membership-plans Bearer s"},
        {[&] { commerce.BuyCoupons("s", {.PackageId = "p", .RequestId = A}, {}); },
         R"(POST /api/v1/me/coupon-orders Bearer s )"
         R"({"package_id":"p","request_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee"})"},
        {[&] {
             commerce.BuyCoupons("s",
                                 {.PackageId = "p",
                                  .RequestId = A,
                                  .PaymentMethod = "coupon",
                                  .ExpectedCouponPrice = 1,
                                  .ExpectedMembershipDays = 2,
                                  .ExpectedAmountFen = 3},
                                 {});
         },
         R"(POST /api/v1/me/coupon-orders Bearer s )"
         R"({"package_id":"p","request_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","payment_method":"coupon",)"
         R"("expected_coupon_price":1,"expected_membership_days":2,"expected_amount_fen":3})"},
        {[&] { commerce.CouponOrders("s", "a /", {}); }, "GET /api/v1/me/coupon-orders?before=a%20%2F Bearer s"},
        {[&] { commerce.GetCouponOrder("s", "a/", {}); }, "GET /api/v1/me/coupon-orders/a%2F Bearer s"},
        {[&] { commerce.QueryCouponOrder("s", "a/", {}); }, "POST /api/v1/me/coupon-orders/a%2F/query Bearer s"},
        {[&] { commerce.RefundCouponOrder("s", "a/", {A, "r"}, {}); },
         R"(POST /api/v1/me/coupon-orders/a%2F/refund Bearer s )"
         R"({"request_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","reason":"r"})"},
        {[&] { commerce.QuoteCoupons("s", {.ServiceType = "share"}, {}); },
         R"(POST /api/v1/me/coupon-operations/quote Bearer s {"service_type":"share","units":1,"request_ids":[]})"},
        {[&] { commerce.GetCouponOperation("s", "a/", {}); }, "GET /api/v1/me/coupon-operations/a%2F Bearer s"},
        {[&] { commerce.ReleaseCoupons("s", "a/", {}); }, "POST /api/v1/me/coupon-operations/a%2F/release Bearer s"},
        {[&] { commerce.CompleteCoupons("s", "a/", {}); }, "POST /api/v1/me/coupon-operations/a%2F/complete Bearer s"},
    });

    RequestCount = 0;
    EXPECT_EQ(Failure([&] { commerce.RefundCouponOrder("s", "", {A, "r"}, {}); }), ErrorKind::Argument);
    EXPECT_EQ(Failure([&] { commerce.GetCouponOperation("s", {}, {}); }), ErrorKind::Argument);
    EXPECT_EQ(RequestCount, 0);
}

TEST_F(ServiceFixture, ReservesCouponsForATransfer)
{
    const Commerce commerce(Frame);
    Answer = {.Body = "{}"};
    const CloudFile folder{.Id = A, .Name = "f", .IsDirectory = true, .SizeBytes = 9};
    const CloudFile file{.Id = B, .Name = "a.pdf", .SizeBytes = 7, .Provider = "quark"};
    ExpectRequests({
        {[&] { commerce.ReserveCoupons("s", "r", {.Items = {{-1, folder}, {0, file}}}, "t", true, 2, {}); },
         R"(POST /api/v1/me/coupon-operations/reserve Bearer s {"service_type":"transfer","request_id":"r",)"
         R"("source_provider":"baidu","source_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","target_provider":"quark",)"
         R"("target_parent_id":"t","items":[{"source_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","parent_id":null,)"
         R"("name":"f","is_directory":true,"size_bytes":0},{"source_id":"0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee",)"
         R"("parent_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","name":"a.pdf","is_directory":false,"size_bytes":7}],)"
         R"("allow_coupon":true,"resume_generation":2})"},
    });
    commerce.ReserveCoupons("s", "r", {.Items = {{-1, file}}}, "t", false, {}, {});
    EXPECT_TRUE(Sent().contains(R"("target_provider":"baidu")"));
    EXPECT_TRUE(Sent().endsWith(R"("resume_generation":null})"));

    RequestCount = 0;
    for (const CloudTransferPlan& plan : {CloudTransferPlan(), CloudTransferPlan{.Items = {{0, file}}},
                                          CloudTransferPlan{.Items = {{-1, std::nullopt}}}})
        EXPECT_EQ(Failure([&] { commerce.ReserveCoupons("s", "r", plan, "t", false, {}, {}); }), ErrorKind::Argument);
    EXPECT_EQ(RequestCount, 0);
}

}
