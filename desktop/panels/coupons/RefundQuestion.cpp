/*
 * Asks in a modal window whether an order is to be refunded, and tells what that means for it.
 * AskAboutRefund takes the content from Describe and waits until the window closes; the answer is
 * true only if the confirming action has run.
 */
#include "desktop/panels/coupons/RefundQuestion.h"

#include "core/commerce/OrderRecords.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/panels/coupons/CouponTexts.h"
#include "ui/Window.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

QString Consequence(const CouponOrder& order)
{
    // Days mark a membership. Without them it is a coupon package, whose coupons are frozen in the
    // meantime.
    if (order.MembershipDays <= 0)
        return "提交后暂时冻结对应的券。审核通过后，款项原路退回支付宝。";
    return order.CouponPrice > 0 ? "审核通过后，Tarvane券退回账户。" : "审核通过后，款项原路退回支付宝。";
}

Element* Describe(const CouponOrder& order)
{
    TextBlock* name = WorkspaceVisuals::Text(order.PackageName);
    name->Set({.Weight = 700});
    return new VStack(12, {name, WorkspaceVisuals::Note("原支付 " + CouponCenter::OrderPrice(order)),
                           WorkspaceVisuals::Note(Consequence(order))});
}

}

Task<bool> AskAboutRefund(Window* owner, CouponOrder order)
{
    const QString title = order.CouponPrice > 0 ? "申请退券" : "申请退款";
    bool isConfirmed = false;
    auto* window = new Window({.Title = title, .Size = {500, 300}, .MinSize = {440, 250}, .Owner = owner});
    Button* cancel = DialogFrame::Action("取消", "secondary", [=] { window->Close(); });
    // The window pointer is copied, while the flag is written by reference: it lives in this
    // coroutine, which stays suspended as long as the window is shown.
    Button* confirm = DialogFrame::Action(title, "primary", [&, window] {
        isConfirmed = true;
        window->Close();
    });
    const QString rule =
        order.MembershipDays > 0 ? "仅最后一笔仍有效且未使用的会员订单可申请退款。" : "按订单中未使用的券数计算退款。";
    window->SetContent(DialogFrame::Content("核对退款信息", rule, Describe(order), nullptr, {cancel, confirm}));
    DialogFrame::ConfirmationKeys(*window, cancel);
    co_await window->ShowModal();
    co_return isConfirmed;
}

}
