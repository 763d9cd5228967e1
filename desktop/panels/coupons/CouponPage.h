#pragma once

#include "desktop/panels/coupons/CouponService.h"
#include "desktop/panels/coupons/HistoryPager.h"

namespace Quillmere {

struct CouponAccount;
struct CouponPackage;
class Element;
struct MembershipPlan;

enum class CouponTab { Overview, Orders, Ledger, Rewards, Plans, Packages };

/// What the coupon center's pages let the user do.
struct CouponActions
{
    std::function<void(CouponTab)> Open;
    std::function<void(const CouponPackage&)> Buy;
    std::function<void(const MembershipPlan&, const CouponAccount&)> BuyWithCoupons;
    std::function<void(const MembershipPlan&)> Check;
    std::function<void(const CouponOrder&)> Continue;
    std::function<void(const CouponOrder&)> Query;
    std::function<void(const CouponOrder&)> Refund;
    /// Called with each order that is shown.
    std::function<void(const CouponOrder&)> Learn;
};

/// One page of the coupon center. It lives until the user goes to another one.
class CouponPage
{
public:
    struct Setup
    {
        QObject* Owner; // of the calls
        const CouponService& Service;
        const CouponActions& Actions;
    };

    explicit CouponPage(const Setup& setup) : m_owner(setup.Owner), m_service(setup.Service), m_actions(setup.Actions)
    {
    }
    virtual ~CouponPage() = default;

    /// Asks for the page's content, and returns it. Only a history has turns.
    virtual Task<Element*> Read(Turn turn) = 0;
    /// Where the user is in a history; absent on other pages.
    virtual std::optional<HistoryPosition> Position() const { return {}; }
    /// Whether the turn leads to what was read before.
    virtual bool IsAtHand(Turn turn) const
    {
        Q_UNUSED(turn)
        return false;
    }

protected:
    template <class Function>
    auto Ask(Function function) const
    {
        return m_service.Ask(m_owner, std::move(function));
    }

    QObject* const m_owner;
    const CouponService& m_service;
    const CouponActions& m_actions;
};

// Each of these is defined in its page's source file.
std::unique_ptr<CouponPage> MakeOverviewPage(const CouponPage::Setup& setup);
std::unique_ptr<CouponPage> MakeOrdersPage(const CouponPage::Setup& setup);
std::unique_ptr<CouponPage> MakeLedgerPage(const CouponPage::Setup& setup);
std::unique_ptr<CouponPage> MakeRewardsPage(const CouponPage::Setup& setup);
std::unique_ptr<CouponPage> MakePlansPage(const CouponPage::Setup& setup);
std::unique_ptr<CouponPage> MakePackagesPage(const CouponPage::Setup& setup);

}
