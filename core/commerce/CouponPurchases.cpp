/*
 * Buys memberships with coupons and resolves purchases whose answer got lost. `Buy` records the
 * command, sends it, and settles the record once the order is paid as agreed; a final refusal
 * settles it, too, while other failures leave it. `Check` resolves what was left, either by
 * sending the same command again or by searching the user's orders. `Learn` does so from an order
 * that was obtained elsewhere.
 */
#include "core/commerce/CouponPurchases.h"

#include "base/Text.h"
#include "core/commerce/Commerce.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// How long a command can be on its way: one that the service doesn't know after that won't get there any more.
constexpr auto LongestWay = 1min;

}

bool CouponPurchases::IsFinal(const QString& refusal)
{
    return refusal == "COUPON_INSUFFICIENT" || refusal == "MEMBERSHIP_PLAN_CHANGED";
}

CouponOrder CouponPurchases::Buy(const QString& session, const CouponOrderCommand& command, std::stop_token stop) const
{
    bool isKept = false;
    try {
        isKept = m_commands.Keep(AsPending(command));
    } catch (const Exception& error) {
        throw Exception::ForUser(error.Kind(), "无法保存购买记录，订单未提交。请检查磁盘剩余空间和文件夹的访问权限。");
    }
    if (!isKept) // there is nothing to check when the record can't be read
        throw Exception::ForUser(ErrorKind::AlreadyExists, IsPending(command.PackageId)
                                                               ? "此方案有用券订单待核对，未重复提交。"
                                                               : "订单待确认，请先查看购买订单。");
    const CouponOrder order = Send(session, command, stop);
    // Throwing here leaves the record in place, so the package stays blocked until an order that
    // isn't open settles it through `Check` or `Learn`.
    if (!order.IsPaidAsAgreed(command))
        throw Exception(ErrorKind::InvalidData, "The order isn't the membership that the user has agreed to");
    m_commands.Settle(AsPending(command));
    return order;
}

CouponPurchases::Finding CouponPurchases::Check(const QString& session, const QString& packageId,
                                                const std::optional<CouponOrderCommand>& agreed,
                                                std::stop_token stop) const
{
    const std::optional<PendingCommand> pending = m_commands.Find(m_user, packageId);
    if (!pending)
        throw Exception::ForUser(ErrorKind::NotFound, "原用券订单已核对，请查看购买订单。");
    // If `Renew` returns false, the command isn't sent again, even though the user has agreed, and
    // the lookup decides instead.
    if (!agreed || !m_commands.Renew(AsPending(*agreed)))
        return LookUp(session, *pending, stop);
    const CouponOrder order = Send(session, *agreed, stop);
    if (!order.IsOpen())
        m_commands.Settle(*pending);
    return {order, order.IsOpen()};
}

CouponOrder CouponPurchases::Send(const QString& session, const CouponOrderCommand& command, std::stop_token stop) const
{
    try {
        return m_service.BuyCoupons(session, command, stop);
    } catch (const LibraryException& refusal) {
        // After any other error the command may still have been carried out, so its record has to
        // survive.
        if (IsFinal(refusal.Code))
            m_commands.Settle(AsPending(command));
        throw;
    }
}

CouponPurchases::Finding CouponPurchases::LookUp(const QString& session, const PendingCommand& command,
                                                 std::stop_token stop) const
{
    // The age is taken before the search, which can be slow. If a command is 50 seconds old now
    // and the search takes 20, it may have arrived after its page was read; an age of 70 seconds,
    // taken afterwards, would wrongly rule that out.
    const bool mayArrive = m_commands.Age(command) < LongestWay;
    const std::optional<CouponOrder> order = Find(session, command, stop);
    // During the first minute `Abandon` isn't even called. Later the purchase stays pending only
    // if `Abandon` returns false. An error during the search skips this step, so a failed search
    // never abandons anything.
    if (!order)
        return {{}, mayArrive || !m_commands.Abandon(command)};
    if (!order->IsOpen())
        m_commands.Settle(command);
    return {order, order->IsOpen()};
}

/// Looks for the command's order among the newest ones, page by page, down to those that are clearly older.
std::optional<CouponOrder> CouponPurchases::Find(const QString& session, const PendingCommand& command,
                                                 std::stop_token stop) const
{
    // The margin of a day allows for a local clock that runs ahead of the service's, which would
    // make the order look older than its command.
    const double oldest = double((command.SentAt + -24h).ToUnixTime() / 1s);
    QString before;
    while (true) {
        const List<CouponOrder> orders = m_service.CouponOrders(session, before, stop).Items;
        // Comparing parsed ids makes their spelling irrelevant, such as missing hyphens; an id
        // that can't be parsed matches nothing.
        const auto* found = std::ranges::find(orders, command.RequestId,
                                              [](const CouponOrder& order) { return ParseGuid(order.RequestId); });
        if (found != orders.end())
            return *found;
        if (orders.IsEmpty())
            return {};
        const CouponOrder& last = orders[orders.size() - 1];
        // An unknown time, 0, doesn't end the search. A page that ends with the same order as the
        // previous one does, as the loop would otherwise go on forever.
        const bool isOlder = last.CreatedAt > 0 && last.CreatedAt < oldest;
        if (isOlder || last.Id == before)
            return {};
        before = last.Id;
    }
}

void CouponPurchases::Learn(const CouponOrder& order) const
{
    const std::optional<QUuid> request = ParseGuid(order.RequestId);
    // An order whose request id isn't a GUID can't be matched to a record and is passed over.
    if (request && !order.IsOpen())
        m_commands.Settle({.User = m_user, .Subject = order.PackageId, .RequestId = *request});
}

PendingCommand CouponPurchases::AsPending(const CouponOrderCommand& command) const
{
    return {.User = m_user, .Subject = command.PackageId, .RequestId = command.RequestId};
}

}
