/*
 * Drives the coupon center: it connects the view's events, the current page and the checkout, and
 * lets one operation run at a time. Choose puts a new page in place, Read fills it, and Run puts a
 * checkout step before such a read. The flag m_isBusy is shared by all of them and turns away
 * clicks while something runs. The flag m_isStale decides whether a read replaces the status line
 * or leaves the last message standing. Beside this, WatchPayment looks after an open payment, and
 * AwaitPurchase lets another task wait for the window to close after a purchase.
 */
#include "desktop/panels/coupons/CouponCenterWindow.h"

#include "base/ErrorSink.h"
#include "core/commerce/ProductRecords.h"
#include "core/commerce/WalletRecords.h"
#include "desktop/panels/coupons/CouponCenterView.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

std::unique_ptr<CouponPage> MakePage(CouponTab tab, const CouponPage::Setup& setup)
{
    switch (tab) {
    case CouponTab::Overview: return MakeOverviewPage(setup);
    case CouponTab::Orders: return MakeOrdersPage(setup);
    case CouponTab::Ledger: return MakeLedgerPage(setup);
    case CouponTab::Rewards: return MakeRewardsPage(setup);
    case CouponTab::Plans: return MakePlansPage(setup);
    case CouponTab::Packages: return MakePackagesPage(setup);
    }
    return {};
}

}

// The checkout is built from m_service and the actions refer to the checkout, so the header must
// keep these members in that order.
CouponCenterWindow::CouponCenterWindow(Window* owner, const CouponService& service, CouponTab first)
    : Window({.Title = "账户与权益", .Size = {880, 560}, .MinSize = {820, 460}, .Owner = owner}),
      m_service(service),
      m_view(new CouponCenterView(service.Parts().Hint))
{
    SetContent(m_view);
    m_view->TabChosen += [this](CouponTab tab) { Navigate(tab); };
    m_view->TurnWanted += [this](Turn turn) { Spawn(this, Go(turn)); };
    m_view->RefreshWanted += [this] { Spawn(this, Refresh()); };
    m_view->CloseWanted += [this] { Close(); };
    m_checkout.Told += [this](const QString& text, const QColor& color) { m_view->Tell(text, color); };
    m_checkout.PaymentBegun += [this] { Choose(CouponTab::Orders); };
    m_checkout.PurchaseConfirmed += [this] { TakePayment(); };
    Loaded += [this] { m_view->FocusTab(); };
    Closed += m_service.Parts().EntitlementsChanged;
    // Comes before the first Read, which needs m_page.
    Choose(first);
    Spawn(this, Read(Turn::Stay));
    Spawn(this, WatchPayment());
}

CouponActions CouponCenterWindow::MakeActions()
{
    // Turns a member function of the checkout into an action. The arguments are copied into the
    // step, because it runs on after the click's own references are gone.
    const auto run = [this](auto step) {
        return [=, this](const auto&... arguments) {
            Spawn(this, Run([=, this] { return (m_checkout.*step)(arguments...); }));
        };
    };
    return {.Open = [this](CouponTab tab) { Navigate(tab); },
            .Buy = run(&CouponCheckout::Buy),
            .BuyWithCoupons = run(&CouponCheckout::BuyWithCoupons),
            .Check = run(&CouponCheckout::Check),
            .Continue = run(&CouponCheckout::Continue),
            .Query = run(&CouponCheckout::Query),
            .Refund = run(&CouponCheckout::Refund),
            .Learn = [this](const CouponOrder& order) { m_checkout.Learn(order); }};
}

void CouponCenterWindow::Navigate(CouponTab tab)
{
    if (m_isBusy || tab == m_tab)
        return;
    Choose(tab);
    Spawn(this, Read(Turn::Stay));
}

// Destroys the former page, so it mustn't run while Read awaits that page. Navigate checks the
// busy flag for this, and a payment begins within a checkout step, which Run finishes before it
// reads.
void CouponCenterWindow::Choose(CouponTab tab)
{
    m_tab = tab;
    m_page = MakePage(tab, {this, m_service, m_actions});
    m_view->Select(tab);
    m_view->ShowPosition({});
    m_view->ShowPage(WorkspaceVisuals::Empty("正在加载…"));
}

Task<> CouponCenterWindow::Run(std::function<Task<>()> step)
{
    if (m_isBusy)
        co_return;
    if (!m_service.User().IsSignedIn()) {
        SignIn();
        co_return;
    }
    SetBusy(true);
    // The flag stays set from here through the Read, which clears it at its end, so no click gets
    // in between the step and the new page.
    co_await step();
    co_await Read(Turn::Stay);
}

Task<> CouponCenterWindow::Refresh()
{
    if (m_isBusy)
        co_return;
    Tell("正在刷新…");
    // Makes Read replace "正在刷新…": by the news when it succeeds, by an empty line when it fails.
    m_isStale = true;
    co_await Read(Turn::First, "已刷新。");
    m_service.Parts().EntitlementsChanged();
}

Task<> CouponCenterWindow::Go(Turn turn)
{
    if (m_isBusy)
        co_return;
    co_await Read(turn, m_page->IsAtHand(turn) ? "已显示之前读取的奖励记录，可刷新核对最新状态。" : "");
}

Task<> CouponCenterWindow::Read(Turn turn, QString news)
{
    SetBusy(true);
    try {
        m_view->ShowPage(co_await m_page->Read(turn));
        m_view->ShowPosition(m_page->Position());
        // After a checkout step the flag is normally false, so a receipt just told survives the
        // reading of the page.
        if (std::exchange(m_isStale, false))
            Tell(news);
    } catch (const std::exception&) {
        ShowFailure(std::current_exception());
    }
    SetBusy(false);
}

void CouponCenterWindow::ShowFailure(const std::exception_ptr& error)
{
    ReportError(error, "CouponCenter", false);
    // If content was missing already, the line still says something like "正在加载…" and is cleared.
    // If this is the first failure after a success, what was told before stays.
    if (std::exchange(m_isStale, true))
        Tell("");
    m_view->ShowFailure();
    if (IsUnauthorized(error))
        SignIn();
}

void CouponCenterWindow::SignIn()
{
    // The sign-in may outlast the window, hence the QPointer. A window that is busy by then is
    // left to its own read.
    m_service.User().AskToSignIn(Account::Wish::Coupons, [window = QPointer(this)] {
        if (window && !window->m_isBusy)
            Spawn(window, window->Read(Turn::Stay));
    });
}

Task<> CouponCenterWindow::WatchPayment()
{
    while (true) {
        co_await Delay(this, m_service.Parts().Pace.Second * SecondsBetweenQueries);
        // Passed on as well, because the user may start something while the checkout waits for its
        // answer.
        const auto isFree = [this] { return !m_isBusy; };
        if (isFree() && m_checkout.IsWatching() && m_service.User().IsSignedIn() &&
            co_await m_checkout.WatchPayment(isFree))
            co_await Read(Turn::Stay);
    }
}

void CouponCenterWindow::TakePayment()
{
    m_service.Parts().EntitlementsChanged();
    // Set before Close, since the handler in AwaitPurchase reads it when the window closes. With
    // nobody waiting, the window stays open.
    m_isBought = IsAwaited();
    if (m_isBought)
        Close();
}

// The window may be gone when the wait ends, so the result is a local that the Closed handler
// fills, and the counter is reached through a QPointer.
Task<bool> CouponCenterWindow::AwaitPurchase(QObject* waiter, std::stop_token wanted)
{
    const QPointer<CouponCenterWindow> window(this);
    bool isBought = false;
    std::optional<std::stop_callback<Wakeup>> atStop;
    m_waiters++;
    co_await Happened(waiter, this, [&](QObject* scope, Wakeup wake) {
        // Wakes at once if the stop was already requested, as a stop_callback then runs in its
        // constructor.
        atStop.emplace(wanted, wake);
        Closed.Add(scope, [&isBought, this, wake] {
            isBought = m_isBought;
            wake();
        });
    });
    if (window)
        window->m_waiters--;
    co_return isBought && !wanted.stop_requested();
}

void CouponCenterWindow::SetBusy(bool isBusy)
{
    m_isBusy = isBusy;
    m_view->SetBusy(isBusy);
}

void CouponCenterWindow::Tell(const QString& text)
{
    m_view->Tell(text, Colors::Secondary);
}

}
