/*
 * Carries out purchases, payments and refunds for the coupon center, and reports through the
 * events Told, PaymentBegun and PurchaseConfirmed. Buy and Continue go through Pay to OpenPayment,
 * while BuyWithCoupons pays from the wallet without a payment dialog. Orders that come back pass
 * to Learn, which drops request ids that have served, or to Conclude, which tells the outcome.
 * Since an answer can be lost after the service has acted, request ids are remembered in
 * m_unanswered, m_agreed and m_refunds before anything is sent. A repeated try can thus refer to
 * the same request instead of starting another.
 */
#include "desktop/panels/coupons/CouponCheckout.h"

#include "base/ErrorSink.h"
#include "base/Text.h"
#include "core/commerce/ProductRecords.h"
#include "core/commerce/WalletRecords.h"
#include "desktop/panels/CouponQuestion.h"
#include "desktop/panels/coupons/CouponPayment.h"
#include "desktop/panels/coupons/CouponPaymentDialog.h"
#include "desktop/panels/coupons/CouponTexts.h"
#include "desktop/panels/coupons/RefundQuestion.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Theme.h"
#include "ui/Window.h"

namespace Quillmere {

namespace {

constexpr char Submitting[] = "正在提交订单…";
constexpr char Unconfirmed[] = "付款结果待确认，请点击「核对原用券订单」。";

}

Task<> CouponCheckout::Buy(CouponPackage package)
{
    return Pay(package.Id, {});
}

Task<> CouponCheckout::Continue(CouponOrder order)
{
    return Pay(order.PackageId, ParseGuid(order.RequestId));
}

/// Orders a package, and lets the user pay. With the request id of an earlier order, that one comes back.
Task<> CouponCheckout::Pay(QString packageId, std::optional<QUuid> request)
{
    Tell(Submitting);
    CouponOrder order;
    try {
        order = co_await (request ? Send({.PackageId = packageId, .RequestId = *request}) : Order(packageId));
    } catch (const std::exception&) {
        // Only a final refusal frees the package for a new id. After other failures the order may
        // exist, so the id stays and the next Buy sends it again. Continue brings an id of its own
        // and leaves the map alone.
        if (!request && CouponPurchases::IsFinal(RefusalCode(std::current_exception())))
            m_unanswered.erase(packageId); // the next try is another purchase
        if (IsUnauthorized(std::current_exception()))
            Tell(""); // the order wasn't taken, and the sign-in that follows says why
        else
            TellFailure(std::current_exception(), "订单待确认，请先查看购买订单。");
        co_return;
    }
    co_await OpenPayment(order);
}

// Suppose the first try sends id A and its answer is lost: A stays in the map. The next Buy sends
// A again; if that order is still open, it is returned. If it has ended, A is erased and the loop
// goes round once more with a new id B, whose order is returned whatever its status.
Task<CouponOrder> CouponCheckout::Order(QString packageId)
{
    while (true) {
        const bool isRepeated = m_unanswered.contains(packageId);
        if (!isRepeated)
            m_unanswered[packageId] = {.PackageId = packageId, .RequestId = QUuid::createUuid()};
        const CouponOrder order = co_await Send(m_unanswered[packageId]);
        m_unanswered.erase(packageId);
        if (!isRepeated || order.IsOpen())
            co_return order;
        // The order of a lost answer has ended since, so it isn't what the user buys now.
    }
}

Task<CouponOrder> CouponCheckout::Send(CouponOrderCommand command) const
{
    return m_service.Send(
        &m_window, [=](const CouponCall& call) { return call.Client.BuyCoupons(call.Session, command, call.Stop); });
}

Task<> CouponCheckout::OpenPayment(CouponOrder order)
{
    // An order that has ended unpaid, such as one continued too late, has nothing left to pay. A
    // paid one skips the dialog and goes straight to Conclude.
    if (!order.IsOpen() && order.Status != "paid") {
        Tell("订单状态已更新，请查看购买订单。");
        co_return;
    }
    if (order.IsOpen()) {
        // Set before the dialog opens, so that WatchPayment can follow the order if the user
        // closes the dialog without paying.
        m_watched = order.Id;
        Tell("");
        PaymentBegun();
        order = co_await CouponPaymentDialog::Show(&m_window, m_service, order);
        Learn(order);
    }
    // Asked again because the dialog returns a newer state of the order. If it is still open,
    // nothing is concluded and it stays watched.
    if (!order.IsOpen())
        Conclude(order);
}

Task<> CouponCheckout::BuyWithCoupons(MembershipPlan plan, CouponAccount wallet)
{
    const CouponQuote quote = QuoteOne(plan.CouponPrice, wallet);
    if (!quote.CanReserve)
        co_return;
    // With 12 coupons available and a price of 5, the question says that 7 remain.
    const QString detail = QString("有效期增加 %1 天，付款后剩余 %2 张券。")
                               .arg(plan.Days)
                               .arg(wallet.AvailableBalance - plan.CouponPrice);
    if (!co_await CouponCenter::Confirm(&m_window, {quote, plan.Name, detail}, {}))
        co_return;
    Tell(Submitting);
    // Carries the price and days the user has just agreed to. A refusal with
    // MEMBERSHIP_PLAN_CHANGED is told by TellFailure as a plan to be looked at again.
    const CouponOrderCommand command{.PackageId = plan.AsPackage().Id,
                                     .RequestId = QUuid::createUuid(),
                                     .PaymentMethod = "coupon",
                                     .ExpectedCouponPrice = plan.CouponPrice,
                                     .ExpectedMembershipDays = plan.Days};
    // Remembered before sending, so that Check knows the agreed command even when the answer is
    // lost. A later purchase of the same plan replaces it.
    m_agreed[command.PackageId] = command;
    try {
        const auto buy = [=](const CouponCall& call) { return call.Purchases.Buy(call.Session, command, call.Stop); };
        Conclude(co_await m_service.Send(&m_window, buy, command.PackageId));
    } catch (const std::exception&) {
        TellFailure(std::current_exception(), Unconfirmed);
    }
}

Task<> CouponCheckout::Check(MembershipPlan plan)
{
    const QString package = plan.AsPackage().Id;
    // Looked up with contains first, because operator[] would insert an empty command. It is empty
    // when this checkout hasn't sent a coupon purchase of the plan, and Check then goes by the
    // package alone.
    const auto agreed = m_agreed.contains(package) ? std::optional(m_agreed[package]) : std::nullopt;
    Tell("正在核对原用券订单…");
    try {
        const auto check = [=](const CouponCall& call) {
            return call.Purchases.Check(call.Session, package, agreed, call.Stop);
        };
        const CouponPurchases::Finding found = co_await m_service.Send(&m_window, check, package);
        // Without an order there are two cases: it may still turn up, so the user should check
        // again later, or no coupons were taken and the plan can be bought anew.
        if (found.Order)
            Conclude(*found.Order);
        else
            Warn(found.IsPending ? "暂未查到原用券订单，请一分钟后再核对。" : "原用券订单没有扣券，可重新购买。");
    } catch (const std::exception&) {
        TellFailure(std::current_exception(), Unconfirmed);
    }
}

Task<> CouponCheckout::Query(CouponOrder order)
{
    Tell("查询中…");
    try {
        const CouponOrder now = co_await m_service.Ask(&m_window, [id = order.Id](const CouponCall& call) {
            return call.Learn(call.Client.QueryCouponOrder(call.Session, id, call.Stop));
        });
        // Learn comes first, because Conclude can lead to the window being closed.
        Learn(now);
        Conclude(now);
    } catch (const std::exception&) {
        TellFailure(std::current_exception(), "暂时无法查询。如果已付款，请稍后查询原订单。");
    }
}

// Returns true only when the watched order has reached an outcome that was told, which is the
// caller's sign to read the page again. The caller makes sure beforehand that an order is being
// watched.
Task<bool> CouponCheckout::WatchPayment(std::function<bool()> isFree)
{
    // Copied because m_watched can change during the wait, when the user begins another payment.
    const QString id = m_watched;
    CouponOrder order;
    try {
        order = co_await m_service.Ask(&m_window, [=](const CouponCall& call) {
            return call.Learn(call.Client.GetCouponOrder(call.Session, id, call.Stop));
        });
    } catch (const std::exception&) { // the next time will do
        co_return false;
    }
    Learn(order);
    // What was learned is kept in any case, but the outcome is told only if the window is still
    // free and the same order is still watched. While it is pending, the next round asks again.
    if (!isFree() || m_watched != id || order.Id != id || order.Status == "pending")
        co_return false;
    Conclude(order);
    co_return true;
}

Task<> CouponCheckout::Refund(CouponOrder order)
{
    if (co_await AskAboutRefund(&m_window, order))
        co_await RequestRefund(order);
}

Task<> CouponCheckout::RequestRefund(CouponOrder order)
{
    const bool isMembership = order.MembershipDays > 0;
    // try_emplace keeps an entry that is there already, so a second try after a lost answer sends
    // the same id. The number of refunds the order had at the first try is kept with it, for Learn
    // to compare.
    const auto [request, isNew] =
        m_refunds.try_emplace(order.Id, RefundRequest{QUuid::createUuid(), order.Refunds.size()});
    const CouponRefundCommand command{request->second.Id,
                                      isMembership ? "用户申请会员订单退款" : "用户申请退还未消费Tarvane券"};
    Tell("正在提交…");
    try {
        co_await m_service.Send(&m_window, [=, id = order.Id](const CouponCall& call) {
            return call.Client.RefundCouponOrder(call.Session, id, command, call.Stop);
        });
        // Lets Learn drop the id once the order shows a refused refund, without comparing the
        // number of refunds.
        request->second.IsAccepted = true;
        Tell(isMembership ? "已提交退款申请，等待审核。" : "已提交退款申请，对应的券已冻结。");
    } catch (const LibraryException& refusal) {
        TellRefundRefusal(refusal);
    } catch (const std::exception&) {
        TellFailure(std::current_exception(), "退款申请待确认，请刷新原订单查看。");
    }
}

void CouponCheckout::TellRefundRefusal(const LibraryException& refusal)
{
    if (refusal.Code == "MEMBERSHIP_REFUND_REVIEW_REQUIRED")
        Warn("仅最后一笔仍有效且未使用的会员订单可申请退款。");
    else if (refusal.Code == "COUPON_REFUND_EXISTS")
        Tell("此订单已有退款申请，可在订单详情查看进度。");
    else
        Tell(UserMessages::For(std::make_exception_ptr(refusal), "Refund"));
}

// Takes in the newest state of an order and forgets request ids that mustn't be used again. It
// tells the user nothing, so it can be called for any order that was read.
void CouponCheckout::Learn(const CouponOrder& order)
{
    // Compared by request id rather than by package, so an old order of the same package doesn't
    // remove the id of a newer try.
    if (!order.IsOpen())
        std::erase_if(m_unanswered,
                      [id = ParseGuid(order.RequestId)](const auto& each) { return each.second.RequestId == id; });
    // If the order had 1 refund when the request was made and still has 1, the refusal belongs to
    // that earlier refund and the id is kept. With 2, the request has arrived and was refused, so
    // its id goes.
    const auto request = m_refunds.find(order.Id);
    if (request == m_refunds.end() || !order.IsRefundRefused())
        return;
    // Another refund needs another id, or the service takes it for the refused one.
    if (request->second.IsAccepted || order.Refunds.size() > request->second.FormerRefunds)
        m_refunds.erase(request);
}

void CouponCheckout::Conclude(const CouponOrder& order)
{
    // Ends the watching at any outcome, paid or not; another order's outcome leaves it running.
    if (order.Id == m_watched && order.Status != "pending")
        m_watched.clear();
    if (order.Status != "paid")
        return Tell("订单状态 · " + CouponCenter::Status(order.Status));
    // The receipt is told before PurchaseConfirmed, whose handler may close the window.
    Told(CouponPaymentPresentation::Receipt(order), Colors::Success);
    PurchaseConfirmed();
}

void CouponCheckout::Tell(const QString& text)
{
    Told(text, Colors::Secondary);
}

void CouponCheckout::Warn(const QString& text)
{
    Told(text, Colors::Warning);
}

// Rethrows the error to choose a text by its type. The handlers are tried in order, so the
// service's refusals come before the general Exception. A refusal with an unknown code gets
// `otherwise`, the caller's text for an unclear outcome.
void CouponCheckout::TellFailure(const std::exception_ptr& error, const QString& otherwise)
{
    ReportError(error, "Purchase", false);
    try {
        std::rethrow_exception(error);
    } catch (const LibraryException& refusal) {
        Warn(refusal.Code == "COUPON_INSUFFICIENT"       ? "可用券不足。请补券后再试。"
             : refusal.Code == "MEMBERSHIP_PLAN_CHANGED" ? "方案有更新，请重新核对价格和天数。"
                                                         : otherwise);
    } catch (const Exception& failure) {
        Warn(failure.IsForUser() ? failure.Message() : otherwise);
    } catch (const std::exception&) {
        Warn(otherwise);
    }
}

}
