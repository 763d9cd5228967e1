/*
 * Sells coupon packages and memberships, and follows each purchase from the order through its
 * payment to a refund. Everything hangs on the account's Orders, a map from running numbers to
 * purchases, which the functions change in place through references. Buy adds an order, which is
 * either paid with coupons at once or left pending with a QR code; Query then moves a pending
 * order on, and Refund works on one that is paid. Buy and Refund recognise a repeated request by
 * its id and answer from what is stored, so that a client can safely send either again. Functions
 * refuse by throwing a Refusal.
 */
#include "base/Text.h"
#include "core/commerce/ProductRecords.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/Orders.h"
#include "sampleservice/QrCode.h"
#include "sampleservice/Routes.h"
#include "sampleservice/Times.h"

#include <ranges>

namespace Quillmere::Sample {

namespace {

constexpr size_t PageSize = 20;
// Plans cuts this off, so that "membership:monthly" is listed as "monthly". An order must name the
// full id, as OrderedProduct compares it with the table.
const QString PlanPrefix = "membership:";

// Days tells the two kinds of product apart: 0 for a coupon package, more for a membership.
// Packages and Plans divide the table by it, and orders carry it on as MembershipDays.
struct Product
{
    const char* Id;
    const char* Name;
    // In hundredths of a yuan, so 1000 is 10 yuan.
    int AmountFen;
    int Coupons;         // with a membership a gift, for those who pay with money
    int Days = 0;        // of membership
    int CouponPrice = 0; // none when it costs money only
};

// Each package needs more than 0 coupons, because MakeRefund divides by that number. The id of a
// membership must begin with PlanPrefix, because Plans cuts off that many characters unseen.
constexpr Product Products[] = {
    {"trial", "10 张券", 1000, 10},
    {"standard", "50 张券", 5000, 50},
    {"large", "100 张券", 10000, 100},
    {"membership:monthly", "月度会员", 1200, 0, 30, 12},
    {"membership:yearly", "年度会员", 9900, 10, 365, 99},
};

Answer Packages(Call&)
{
    std::vector<CouponPackage> packages;
    for (const Product& product : Products) {
        if (product.Days == 0)
            packages.push_back({product.Id, product.Name, product.AmountFen, product.Coupons});
    }
    return Json(CouponPackagePage{true, std::move(packages)});
}

Answer Plans(Call& call)
{
    std::vector<MembershipPlan> plans;
    for (const Product& product : Products) {
        if (product.Days > 0)
            plans.push_back({.Id = QString(product.Id).sliced(PlanPrefix.size()),
                             .Name = product.Name,
                             .AmountFen = product.AmountFen,
                             .Days = product.Days,
                             .CouponCount = product.Coupons,
                             .Status = "active",
                             .CouponPrice = product.CouponPrice});
    }
    MembershipPlanPage page{.PurchaseEnabled = true,
                            .Notice = "示例服务：订单都是虚构的，不会产生费用。",
                            .Items = std::move(plans),
                            .BasicDailyDownloadLimit = BasicDownloadLimit,
                            .MemberDailyDownloadLimit = MemberDownloadLimit,
                            .CouponPurchaseEnabled = true,
                            .TransferUnlimited = true,
                            .ShareUnlimited = !call.Options.FreeLinks};
    // What counts is whether the option is set, not its value: 0 free links is a limit too, while
    // an unset option means unlimited sharing.
    if (const std::optional<int> links = call.Options.FreeLinks) {
        page.BasicDailyShareLimit = *links;
        page.MemberDailyShareLimit = *links * MemberLinkFactor;
    }
    // The user is asked for only when the request has credentials, so the plans can also be read
    // without an account.
    if (!call.Header("Authorization").isNull() && call.User().MembershipEnd > 0)
        page.ExpiresAt = call.User().MembershipEnd;
    return Json(page);
}

// Refuses before it changes anything, so a refused purchase costs no coupons.
void PayWithCoupons(Account& user, Purchase& order, const Product& product, const DateTime& now)
{
    if (product.CouponPrice == 0)
        throw Refusal{422, "INVALID_ARGUMENT", "该商品不能用券购买"};
    if (AvailableBalance(user) < product.CouponPrice)
        throw Refusal{409, "COUPON_INSUFFICIENT", "Tarvane券不足，请先获取"};
    MoveCoupons(user, -product.CouponPrice, "membership_purchase", product.Name, now);
    order.PaymentMethod = "coupon";
    order.CouponPrice = product.CouponPrice;
    // Neither money nor a gift belongs to a purchase with coupons: the yearly membership goes from
    // 9900 fen and 10 coupons to 0 and 0, with a CouponPrice of 99. This has to precede Deliver,
    // which gets the order as it then stands.
    order.AmountFen = order.CouponCount = 0;
    Deliver(user, order, now);
}

// Each call sets the expiry anew, counted from now. Buy relies on that when a pending order is
// asked for again.
void ShowQrCode(const Call& call, Purchase& order)
{
    order.PaymentMethod = "alipay";
    order.PrecreateStatus = "ready";
    order.QrPngBase64 =
        QString::fromLatin1(MakeQrPng(call.Settings.ServiceOrigin + "pay/" + order.Id.toLatin1()).toBase64());
    order.QrExpiresAt = UnixSeconds(call.Now) + CodeSeconds;
}

// The reference leads into the constant table, so it stays valid. A client may state the price and
// terms it has shown to the user; what it leaves out counts as agreeing, and one difference is
// enough for a refusal. A null request id is refused because Buy finds repeated requests by it.
const Product& OrderedProduct(const CouponOrderCommand& command)
{
    const auto product =
        std::ranges::find(Products, command.PackageId, [](const Product& each) { return QString(each.Id); });
    if (product == std::end(Products) || command.RequestId.isNull())
        throw Refusal{422, "INVALID_ARGUMENT", "商品或请求编号无效"};
    if (command.ExpectedAmountFen.value_or(product->AmountFen) != product->AmountFen ||
        command.ExpectedMembershipDays.value_or(product->Days) != product->Days ||
        command.ExpectedCouponPrice.value_or(product->CouponPrice) != product->CouponPrice)
        throw Refusal{409, "MEMBERSHIP_PLAN_CHANGED", "商品的价格或期限已变化，请重新确认"};
    return *product;
}

Answer Buy(Call& call)
{
    Account& user = call.User();
    const auto command = call.Body<CouponOrderCommand>();
    const QString requestId = GuidText(command.RequestId);
    // A request id that has an order already gets that order back, and the rest of the command is
    // ignored. This comes before the product is checked, so a repeat succeeds even if the expected
    // price no longer fits.
    for (auto& [number, order] : user.Orders) {
        if (order.RequestId != requestId)
            continue;
        if (order.Status == "pending")
            ShowQrCode(call, order);
        return Json<CouponOrder>(order);
    }

    const Product& product = OrderedProduct(command);
    Purchase order;
    order.Id = GuidText(QUuid::createUuid());
    order.PackageName = product.Name;
    order.AmountFen = product.AmountFen;
    order.CouponCount = product.Coupons;
    order.Status = "pending";
    order.PackageId = product.Id;
    order.RequestId = requestId;
    order.CreatedAt = UnixSeconds(call.Now);
    order.MembershipDays = product.Days;
    if (command.PaymentMethod == "coupon")
        PayWithCoupons(user, order, product, call.Now);
    else
        ShowQrCode(call, order);
    // Stored last, so that a refusal by PayWithCoupons leaves no order behind. The numbers run 1,
    // 2, 3 and so on, and Orders depends on their growing with time. Removing an order would make
    // a number come up twice.
    user.Orders[int(user.Orders.size()) + 1] = order;
    return Json<CouponOrder>(order);
}

/// Finds an order by its id, with or without hyphens. The end when there is none.
std::map<int, Purchase>::iterator FindOrder(Account& user, const QString& id)
{
    return std::ranges::find_if(user.Orders,
                                [&](const auto& each) { return ParseGuid(each.second.Id) == ParseGuid(id); });
}

// Returns the stored order itself, so changes to it last. Only the caller's own orders are
// searched: the id of somebody else's gives the same 404 as an unknown one.
Purchase& NamedOrder(Call& call)
{
    Account& user = call.User();
    const auto found = FindOrder(user, call.Name);
    return found == user.Orders.end() ? throw Refusal{404, "ORDER_NOT_FOUND", "订单不存在"} : found->second;
}

/// Lists the orders, newest first, beginning after the one that the cursor names.
Answer Orders(Call& call)
{
    Account& user = call.User();
    const QString before = call.Query("before");
    const auto cursor = FindOrder(user, before);
    // Numbers below the end are listed. Without a cursor that is all of them, with an unknown
    // cursor none. With 25 orders the first page holds 25 to 6 and its cursor names order 6; the
    // second holds 5 to 1.
    const int end = before.isEmpty() ? INT_MAX : cursor == user.Orders.end() ? 0 : cursor->first;
    std::vector<CouponOrder> orders;
    for (const auto& [number, order] : std::views::reverse(user.Orders)) {
        if (number < end && orders.size() < PageSize)
            orders.push_back(order);
    }
    // The page is the last if it reaches the order with the lowest number. An empty page is tested
    // first, since it has no last entry to look at.
    const bool isLast = orders.empty() || orders.back().Id == user.Orders.begin()->second.Id;
    // Taken before the list is moved away in the next line.
    const QString next = isLast ? QString() : orders.back().Id;
    return Json(CouponOrderPage{std::move(orders), next});
}

Answer Order(Call& call)
{
    return Json<CouponOrder>(NamedOrder(call));
}

/// Asks for the payment. The second time it has arrived, unless the options say when, and the second time a review
/// ends.
Answer Query(Call& call)
{
    Purchase& order = NamedOrder(call);
    // The count is kept in the order and never reset, so every query after the first counts as the
    // second. One query takes at most one of the two steps below.
    const bool isSecond = ++order.Queries >= 2;
    if (isSecond && order.Status == "payment_review")
        Deliver(call.User(), order, call.Now);
    else if (isSecond && order.Status == "pending" && !call.Orders.PaidAfter)
        TakePayment(call.User(), order, call.Now);
    return Json<CouponOrder>(order);
}

/// Answers with what both kinds of client read.
struct RefundAnswer : CouponRefund
{
    // Refund fills in just the inherited part, so this stays false.
    bool Unlocked = false;

    RECORD_EXTENDING(RefundAnswer, CouponRefund, Unlocked)
};

void CheckRefundable(const Account& user, const Purchase& order)
{
    if (!order.RefundStatus.isEmpty() && order.RefundStatus != "rejected")
        throw Refusal{409, "COUPON_REFUND_EXISTS", "该订单已有退款申请"};
    // The balance matters for packages alone, since a membership gives back its price and not what
    // is left of its coupons. This check also has to come before the next one, which reads the
    // time of payment.
    if (order.Status != "paid" || (order.MembershipDays == 0 && AvailableBalance(user) == 0))
        throw Refusal{409, "ORDER_NOT_REFUNDABLE", "订单未支付，或券已用完"};
    // A follower is a membership paid for later. The comparison is strict, so the order isn't its
    // own follower.
    const bool hasFollower = std::ranges::any_of(user.Orders, [&](const auto& each) {
        const Purchase& other = each.second;
        return other.MembershipDays > 0 && other.Status == "paid" && *other.PaidAt > *order.PaidAt;
    });
    if (order.MembershipDays > 0 && (hasFollower || order.NeedsSupportForRefund()))
        throw Refusal{409, "MEMBERSHIP_REFUND_REVIEW_REQUIRED", "只有最近一笔会员订单可以申请退款"};
}

/// A package gives back what is left of its coupons, a membership its price.
CouponRefund MakeRefund(const Account& user, const Purchase& order)
{
    CouponRefund refund{.Id = GuidText(QUuid::createUuid()), .Status = "requested"};
    if (order.MembershipDays > 0) {
        refund.AmountFen = order.AmountFen;
        refund.CouponCount = order.CouponPrice;
    } else {
        // No more than the order brought, and no more than the user still has. With 20 coupons
        // left of the package of 50 for 5000 fen, 5000 * 20 / 50 = 2000 fen go back; fractions are
        // dropped.
        refund.CouponCount = std::min(order.CouponCount, AvailableBalance(user));
        refund.AmountFen = order.AmountFen * refund.CouponCount / order.CouponCount;
    }
    return refund;
}

Answer Refund(Call& call)
{
    const auto command = call.Body<CouponRefundCommand>();
    Purchase& order = NamedOrder(call);
    const QString requestId = GuidText(command.RequestId);
    // A repeat of the latest request skips the checks, which would now refuse it because of the
    // refund it made itself. An order remembers one request id, so after a rejection a new id
    // starts another refund.
    if (order.RefundRequestId != requestId) {
        CheckRefundable(call.User(), order);
        std::vector<CouponRefund> refunds = {MakeRefund(call.User(), order)};
        // The new refund goes in front of the earlier ones, because the answer below is read from
        // the first place.
        refunds.insert(refunds.end(), order.Refunds.begin(), order.Refunds.end());
        order.Refunds = std::move(refunds);
        order.RefundStatus = "requested";
        order.RefundRequestId = requestId;
        order.RefundRequestedAt = UnixSeconds(call.Now);
    }
    RefundAnswer answer;
    static_cast<CouponRefund&>(answer) = order.Refunds[0];
    return Json(answer);
}

}

Routes OrderRoutes()
{
    return {{"GET", "coupon-packages", Packages},         {"GET", "membership-plans", Plans},
            {"GET", "me/coupon-orders", Orders},          {"POST", "me/coupon-orders", Buy},
            {"GET", "me/coupon-orders/*", Order},         {"POST", "me/coupon-orders/*/query", Query},
            {"POST", "me/coupon-orders/*/refund", Refund}};
}

}
