#pragma once

#include "desktop/panels/coupons/CouponCheckout.h"
#include "desktop/panels/coupons/CouponPage.h"
#include "ui/Window.h"

namespace Quillmere {

class CouponCenterView;

/// The user's coupons, quotas, membership and orders, and where all of that is bought. It does one thing at a time:
/// what is clicked meanwhile doesn't count.
class CouponCenterWindow : public Window
{
public:
    /// Shows the coupons of the user who is signed in. Whoever opens the window closes it when that user has left.
    CouponCenterWindow(Window* owner, const CouponService& service, CouponTab first);

    void Navigate(CouponTab tab);
    CouponTab Tab() const { return m_tab; }
    /// Where the user is in the history that is shown; as at its beginning when there is none.
    HistoryPosition Position() const { return m_page->Position().value_or(HistoryPosition()); }
    bool IsBusy() const { return m_isBusy; }

    /// Lets a task that lacks coupons wait until something is paid, which closes the window. False when the window is
    /// closed before, or when `wanted` fires; then it stays open.
    Task<bool> AwaitPurchase(QObject* waiter, std::stop_token wanted);
    bool IsAwaited() const { return m_waiters > 0; }

private:
    CouponActions MakeActions();

    /// Runs a step of the checkout, and then shows what has changed.
    Task<> Run(std::function<Task<>()> step);
    Task<> Refresh();
    Task<> Go(Turn turn);
    /// Checks from time to time whether a payment has arrived that the user has left open.
    Task<> WatchPayment();
    void TakePayment();

    void Choose(CouponTab tab);
    /// Reads the page. The first time, after a failure and when the user refreshes, `news` takes the place of what was
    /// told.
    Task<> Read(Turn turn, QString news = "");
    void ShowFailure(const std::exception_ptr& error);
    /// Lets the user sign in again, and then goes on.
    void SignIn();
    void SetBusy(bool isBusy);
    void Tell(const QString& text);

    const CouponService m_service;
    CouponCheckout m_checkout{*this, m_service};
    const CouponActions m_actions = MakeActions();
    CouponCenterView* const m_view;
    CouponTab m_tab;
    std::unique_ptr<CouponPage> m_page;
    bool m_isBusy = false;
    bool m_isStale = true; // the page's content is missing
    int m_waiters = 0;
    bool m_isBought = false;
};

}
