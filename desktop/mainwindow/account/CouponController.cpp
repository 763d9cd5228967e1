/*
 * Runs one coupon window at a time for the main window, whether the user opens it or a task waits
 * for a purchase. Open checks the right to buy, then the sign-in, and only then creates or reuses
 * the window and shows it. ShowForPurchase goes through Open and awaits the outcome in that
 * window. m_window may still point to a closed window, so the code asks IsClosed as well.
 */
#include "desktop/mainwindow/account/CouponController.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "ui/Button.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"

namespace Quillmere {

namespace {

Element* MakeEntry(std::function<void()> click)
{
    auto* texts =
        new VStack(4, {new TextBlock("账户与权益", {.FontSize = 13, .Foreground = Colors::Text}),
                       new TextBlock("Tarvane券 · 会员权益", {.FontSize = 11, .Foreground = Colors::Secondary})});
    auto* button = new Button(texts, std::move(click),
                              {.Height = 50, .MinWidth = 0, .Padding = {8, 6}, .Style = "flat", .Name = "账户与权益"});
    return new Border({.Margin = 4, .Background = Colors::Panel, .Radius = 8}, button);
}

}

CouponController::CouponController(MainWindowState& state, const CouponService::Pace& pace)
    : m_state(state), m_pace(pace), m_entry(MakeEntry([this] { Open(); }))
{
    m_entry->Enable(state.May.Buy);
    state.IsNavigationNarrow.Changed.Add(this, [this] { m_entry->Show(!m_state.IsNavigationNarrow); });
    state.User.Left.Add(this, [this] {
        if (m_window)
            m_window->Close();
    });
}

void CouponController::Open(CouponTab tab)
{
    Account& user = m_state.User;
    if (!m_state.May.Buy)
        return;
    if (!user.IsSignedIn())
        return user.AskToSignIn(Account::Wish::Coupons, [=, this] { Open(tab); });
    if (!m_window || m_window->IsClosed()) {
        // Holds the account by reference, so it asks for the frame's stop before it touches it.
        const auto tell = [&user, ended = StopOf(&m_state.Frame)] {
            if (!ended.stop_requested())
                user.EntitlementsChanged.Guarded("coupons");
        };
        // Each new service shares m_underWay, so that record outlasts a window that is closed and
        // opened again.
        const CouponService service(user, {.Client = m_state.AccountClient,
                                           .Commands = PendingCommands(m_state.DataFolder, m_pace.Time),
                                           .EntitlementsChanged = tell,
                                           .UnderWay = m_underWay,
                                           .Pace = m_pace});
        m_window = new CouponCenterWindow(&m_state.Frame, service, tab);
    } else if (tab != CouponTab::Overview) {
        // A plain Open() asks for the Overview and so leaves an open window on the tab it shows.
        m_window->Navigate(tab);
    }
    m_window->Show();
}

Task<bool> CouponController::ShowForPurchase(std::stop_token wanted)
{
    // Must be read before Open, which may itself create the window.
    const bool isOpen = m_window && !m_window->IsClosed();
    Open();
    if (!m_window)
        co_return false;
    // A pointer of its own: during the wait the window may go, or m_window may get another one.
    const QPointer<CouponCenterWindow> window = m_window;
    const bool isBought = co_await window->AwaitPurchase(this, wanted);
    // Closes only a window that this call opened, that nobody else awaits, and whose task has
    // given up waiting.
    if (window && !isOpen && !window->IsAwaited() && wanted.stop_requested())
        window->Close();
    co_return isBought;
}

}
