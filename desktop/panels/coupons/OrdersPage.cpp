/*
 * Lists coupon and membership orders, with the buttons that each one's state allows. ReadFrom
 * fetches a page and lets the call learn its orders before it returns them; Show then teaches
 * m_actions the same order and builds its entry from title, price, state, buttons and refunds.
 * Whether an order was paid in coupons or in money is told by CouponPrice being above 0.
 */
#include "desktop/panels/coupons/CouponTexts.h"
#include "desktop/panels/coupons/HistoryPage.h"
#include "ui/OneClickButton.h"
#include "ui/OverflowText.h"

namespace Quillmere {

namespace {

using namespace CouponVisuals;
using WorkspaceVisuals::Note;

// Refunds also has this number in the words of its closing note, so the two must change together.
constexpr size_t MostRefunds = 3;

// Without days it is a plain coupon package: "name · 5 张". With 30 days it is a membership, and
// the coupons are a gift on top: "name · 30 天 · 赠 5 张券".
QString Title(const CouponOrder& order)
{
    const QString coupons = QString::number(order.CouponCount) + " 张";
    if (order.MembershipDays < 1)
        return order.PackageName + " · " + coupons;
    const QString membership = order.PackageName + " · " + QString::number(order.MembershipDays) + " 天";
    return order.CouponCount > 0 ? membership + " · 赠 " + coupons + "券" : membership;
}

TextBlock* State(const CouponOrder& order)
{
    // Being open is tested before the status, so an open order has the warning colour whatever its
    // status says.
    return Note(CouponCenter::Status(order.Status), {.Foreground = order.IsOpen()           ? Colors::Warning
                                                                   : order.Status == "paid" ? Colors::Success
                                                                                            : Colors::Secondary});
}

QString RefundText(const CouponOrder& order, const CouponRefund& refund)
{
    const QString amount = order.CouponPrice > 0 ? "退券 " + QString::number(refund.CouponCount) + " 张"
                                                 : "退款 " + CouponCenter::Money(refund.AmountFen);
    return amount + " · " + CouponCenter::Status(refund.Status);
}

Element* Refunds(const CouponOrder& order)
{
    auto* lines = new VStack(
        {.Spacing = 4, .Visible = order.NeedsSupportForRefund() || !order.Refunds.IsEmpty()},
        {Note(order.NeedsSupportForRefund() ? "会员订单退款需单独核验，请保留订单号并联系Tarvane客服。" : "")});
    const size_t count = order.Refunds.size();
    // Takes refunds from the front of the list. The closing note calls them the latest, so the
    // list must begin with the newest.
    for (size_t i = 0; i < std::min(count, MostRefunds); i++)
        lines->Add(Note(RefundText(order, order.Refunds[i])));
    if (count > MostRefunds)
        lines->Add(Note("共 " + QString::number(count) + " 条退款记录，仅展示最近 3 条。"));
    return lines;
}

class OrdersPage : public HistoryPage<CouponOrder>
{
public:
    explicit OrdersPage(const Setup& setup) : HistoryPage(setup, "购买订单") {}

protected:
    Task<List<CouponOrder>> ReadFrom(QString cursor) override
    {
        return Ask([=](const CouponCall& call) {
            const List<CouponOrder> orders = call.Client.CouponOrders(call.Session, cursor, call.Stop).Items;
            for (const CouponOrder& order : orders)
                call.Learn(order);
            return orders;
        });
    }

    Element* Show(const CouponOrder& order) override
    {
        m_actions.Learn(order);
        auto* number = new OverflowText(
            "订单号 " + order.Id, {.V = Center, .FontSize = 12, .Foreground = Colors::Secondary, .Selectable = true});
        return Entry({Bold(Title(order)), Note(CouponCenter::LocalTime(order.CreatedAt))},
                     {Bold(CouponCenter::OrderPrice(order), 18), State(order)},
                     {new Columns("*,auto", {.Spacing = 8}, {number, MakeButtons(order)}), Refunds(order)});
    }

private:
    Element* MakeButtons(const CouponOrder& order) const
    {
        // The button copies both the action and the order, as it is clicked after the references
        // given here have ended.
        const auto make = [&](const QString& text, const auto& action, const char* style, bool isEnabled = true) {
            return new OneClickButton(text, [=] { action(order); },
                                      {.Height = 32, .Style = style, .Enabled = isEnabled});
        };
        auto* buttons = new HStack(8);
        if (order.CanBeContinued()) {
            // An overdue order keeps its button, disabled and with the reason as its text.
            const bool isOverdue = order.IsPaymentOverdue(m_service.Parts().Pace.Time.Now());
            buttons->Add(make(isOverdue ? "支付期限已过" : "继续支付", m_actions.Continue, "primary", !isOverdue));
        }
        if (order.IsOpen())
            buttons->Add(make("查询支付状态", m_actions.Query, "secondary"));
        if (order.CanBeRefunded())
            buttons->Add(make(order.CouponPrice > 0 ? "申请退券" : "申请退款", m_actions.Refund, "ghost"));
        // The conditions above are independent, so there may be several buttons or none; an empty
        // row is hidden.
        buttons->Show(!buttons->Children().empty());
        return buttons;
    }
};

}

std::unique_ptr<CouponPage> MakeOrdersPage(const CouponPage::Setup& setup)
{
    return std::make_unique<OrdersPage>(setup);
}

}
