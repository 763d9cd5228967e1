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

    /// For the foot of the navigation. A narrow one has no room for it.
    Element* Entry() const { return m_entry; }

    /// Brings it to the front when it is open. Who isn't signed in is asked to sign in first.
    void Open(CouponTab tab = CouponTab::Overview);

    /// For a task that lacks coupons: true when the user has bought something. `wanted` is the task's.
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
