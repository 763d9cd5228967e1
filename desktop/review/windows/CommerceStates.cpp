/*
 * Reads the cashier and the coupon center into records that can be written out. Values that a
 * window offers through its own methods, such as phase, tab and page, are taken from there;
 * others, such as rows, feedback and the places of buttons, are found by element name. Those names
 * must therefore stay in step with the windows.
 */
#include "desktop/review/windows/CommerceStates.h"

#include "desktop/panels/coupons/CouponCenterWindow.h"
#include "desktop/panels/coupons/CouponPaymentDialog.h"
#include "desktop/review/DeclaredName.h"
#include "ui/ScrollViewer.h"

namespace Quillmere {

PaymentState PaymentState::Of(const CouponPaymentDialog& cashier)
{
    // One presentation serves all fields taken from it, so phase, QR code and countdown belong to
    // the same moment.
    const CouponPaymentPresentation shown = cashier.Presentation();
    return {.Handle = HandleOf(&cashier),
            .Size = WindowSize::Of(cashier),
            .Phase = DeclaredName<CouponPaymentPhase::Closed>(shown.Phase),
            .OrderStatus = cashier.Order().Status,
            .QrVisible = shown.ShowQr(),
            .CanQuery = shown.CanQuery,
            .AutomaticQuery = shown.AutomaticQuery,
            .Querying = cashier.IsQuerying(),
            .Queries = cashier.QueryCount(),
            .Countdown = shown.Countdown(),
            .Ui = UiReviewProbe::Of(cashier.Content())};
}

CouponHistoryState CouponHistoryState::Of(const CouponCenterWindow& center)
{
    const auto place = [&](const char* name) { return PlacedButton::Of(FindElement(center, name)); };
    const auto tab = [&](CouponTab page, const char* label, const char* name) {
        return HistoryTabState{int(page), label, place(name)};
    };
    const auto* viewer = static_cast<const ScrollViewer*>(FindElement(center, "page"));
    // If the content is no panel, the list is empty and RenderedCount is 0. Content named failure
    // is told as Failed.
    const std::vector<QString> rows = NamesOfRows(viewer->Content());
    // Ui stays unset here; a caller that wants it fills it in afterwards.
    return {.Handle = HandleOf(&center),
            .Size = WindowSize::Of(center),
            .Closed = center.IsClosed(),
            .Selected = int(center.Tab()),
            .PageNumber = center.Position().Page,
            .RenderedCount = int(rows.size()),
            .Loading = center.IsBusy(),
            .Failed = viewer->Content()->objectName() == "failure",
            .FooterVisible = FindElement(center, "turns")->IsShown(),
            .Feedback = FindElement(center, "status")->ShownText(),
            .Scroll = viewer->Offset(),
            .RowIds = rows,
            .HistoryTabs =
                std::vector{tab(CouponTab::Orders, "购买订单", "orders"), tab(CouponTab::Ledger, "交易记录", "ledger"),
                            tab(CouponTab::Rewards, "投稿奖励", "rewards")},
            .Previous = place("previous"),
            .Next = place("next"),
            .Refresh = place("refresh")};
}

}
