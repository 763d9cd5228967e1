/*
 * Turns an order, the present time and two flags from the caller into what the cashier displays.
 * From settles a paid or ended order first and hands an open one to ShowOpen, then sets the two
 * query flags, which therefore stay false once an order has ended. Nothing is kept between calls,
 * so an order can move from waiting to expired merely because a later time is passed in.
 */
#include "desktop/panels/coupons/CouponPayment.h"

#include "core/commerce/OrderRecords.h"

#include <cmath>
#include <limits>

namespace Quillmere {

namespace {

using enum CouponPaymentPhase;

/// How long the cashier still asks the service by itself when the payment code has expired: the money can arrive late.
constexpr double GraceSeconds = 30;

// The order of the checks decides: a failed query hides even a code that is still valid, and a
// payment under review wins over an expired code.
CouponPaymentPresentation ShowOpen(const CouponOrder& order, double secondsLeft, bool hasCode, bool hasFailed)
{
    if (hasFailed)
        return {Network, "暂时无法查询", "请检查网络后查询原订单。\n已付款请勿重复支付。"};
    if (order.Status == "payment_review")
        return {Reviewing, "支付结果待确认", "请稍后查询原订单，避免重复付款。"};
    if (order.PaymentMethod == "legacy")
        return {Unavailable, "网页支付订单", "请查询原订单的付款结果。"};
    if (order.PrecreateStatus == "uncertain" || order.PrecreateStatus == "sending")
        return {Reviewing, "订单正在核对", "请稍后查询此订单。"};
    if (order.QrExpiresAt > 0 && secondsLeft <= 0)
        return {Expired, "二维码已过期", "请先查询原订单。\n确认未付款后再购买。"};
    // The check above has returned for an expired code, so the time left is positive here.
    // Rounding up keeps the last part of a second at 1, not 0: 124.2 seconds become 125, shown as
    // 02:05. The cap keeps a far expiry within int.
    if (order.QrExpiresAt > 0 && hasCode)
        return {.Phase = Waiting,
                .Title = "支付宝扫码支付",
                .Detail = "在手机上核对金额并付款",
                .RemainingSeconds = int(std::min<double>(std::ceil(secondsLeft), std::numeric_limits<int>::max()))};
    return {Unavailable, "二维码暂不可用", "请查询此订单，确认付款状态后再继续。"};
}

QString EndTitle(const QString& status)
{
    return status == "closed" ? "订单已关闭" : status == "refunded" ? "订单已退款" : "订单状态已更新";
}

}

CouponPaymentPresentation CouponPaymentPresentation::From(const CouponOrder& order, const DateTime& now, bool hasCode,
                                                          bool hasFailed)
{
    if (order.Status == "paid")
        return {Paid, "支付成功", Receipt(order)};
    if (!order.IsOpen())
        return {Closed, EndTitle(order.Status), "可在购买订单中查看详情。"};
    // Without an expiry (0) this is hugely negative, which is why each use of it also checks
    // QrExpiresAt.
    const double secondsLeft = order.QrExpiresAt - std::chrono::duration<double>(now.ToUnixTime()).count();
    CouponPaymentPresentation shown = ShowOpen(order, secondsLeft, hasCode, hasFailed);
    shown.CanQuery = true;
    // At 29 seconds past the expiry, -29 + 30 is still positive and the asking goes on; at 30 it
    // stops.
    shown.AutomaticQuery = order.QrExpiresAt > 0 && secondsLeft + GraceSeconds > 0;
    return shown;
}

QString CouponPaymentPresentation::Receipt(const CouponOrder& order)
{
    const QString coupons = QString::number(order.CouponCount) + " 张";
    if (order.MembershipDays <= 0)
        return coupons + "Tarvane券已到账。";
    // Days without a coupon price mean that money was paid, and only then can coupons come as a
    // gift.
    const QString membership = "会员有效期增加 " + QString::number(order.MembershipDays) + " 天。";
    if (order.CouponPrice > 0)
        return "已使用 " + QString::number(order.CouponPrice) + " 张券，" + membership;
    return order.CouponCount > 0 ? membership + coupons + "赠券已到账。" : membership;
}

QString CouponPaymentPresentation::Countdown() const
{
    // Minutes don't turn into hours: 3600 seconds read 60:00.
    return ShowQr() ? QString("剩余 %1:%2")
                          .arg(RemainingSeconds / 60, 2, 10, QChar('0'))
                          .arg(RemainingSeconds % 60, 2, 10, QChar('0'))
                    : "";
}

}
