#pragma once

#include "desktop/panels/coupons/CouponCenterWindow.h"

namespace Quillmere {

struct MainWindowState;

/// Opens the coupon center, at most one, and closes it when its user leaves.
///
/// It always belongs to the main window: another owner would take it along when it closes, in the middle of a payment.
class CouponController : public QObject
{
public:
    explicit CouponController(MainWindowState& state, const CouponService::Pace& pace = {});

    /// The entry for the foot of the navigation. A narrow one has no room for it.
    Element* Entry() const { return m_entry; }

    /// Opens the coupon center, or brings it to the front. Whoever isn't signed in is asked to sign in first.
    void Open(CouponTab tab = CouponTab::Overview);

    /// Opens the coupon center for a task that lacks coupons: true when the user has bought something. `wanted` fires
    /// when the task no longer waits for that.
    Task<bool> ShowForPurchase(std::stop_token wanted);

private:
    MainWindowState& m_state;
    const CouponService::Pace m_pace;
    Element* const m_entry;
    const std::shared_ptr<CouponService::PurchasesUnderWay> m_underWay =
        std::make_shared<CouponService::PurchasesUnderWay>();
    QPointer<CouponCenterWindow> m_window;
};

}
