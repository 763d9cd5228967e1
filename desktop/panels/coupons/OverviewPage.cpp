/*
 * Shows a user's membership, coupons and what is left of the daily quotas on three cards. Read
 * fetches the account, and the end of the membership with it, then hands both to the Show methods,
 * which only build elements and request nothing more. The two upper cards lead on to other tabs
 * through m_actions.
 */
#include "core/commerce/Membership.h"
#include "core/commerce/ProductRecords.h"
#include "core/commerce/WalletRecords.h"
#include "desktop/panels/AccountVisuals.h"
#include "desktop/panels/coupons/CouponPage.h"
#include "desktop/panels/coupons/CouponTexts.h"
#include "desktop/panels/coupons/CouponVisuals.h"
#include "ui/Button.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

using namespace CouponVisuals;

class OverviewPage : public CouponPage
{
public:
    using CouponPage::CouponPage;

    // The turn has no name because there is only one page: each read fetches everything anew.
    Task<Element*> Read(Turn) override
    {
        const auto [wallet, membershipEnd] = co_await Ask([](const CouponCall& call) {
            const CouponAccount account = call.Client.Coupons(call.Session, call.Stop);
            // An account with a membership snapshot carries the end itself and spares the second
            // request. Both are returned by value, since the account is local to the call.
            return std::pair(account, account.HasMembershipSnapshot()
                                          ? account.MembershipExpiresAt
                                          : call.Client.MembershipPlans(call.Session, call.Stop).ExpiresAt);
        });
        co_return new VStack(12,
                             {new Columns("*,*", {.Spacing = 10}, {ShowMembership(membershipEnd), ShowCoupons(wallet)}),
                              ShowQuotas(wallet), WorkspaceVisuals::Note("超出今日额度时，会先确认用券。")});
    }

private:
    Element* ShowMembership(std::optional<double> end) const
    {
        const std::optional<double> shown = Membership::ShownEnd(end);
        const bool isMember = Membership::IsInForce(shown, m_service.Parts().Pace.Time.Now());
        // Three cases: a membership in force, one with an end that is no longer in force, and no
        // end at all, which is a basic user.
        const QString title = isMember ? "Tarvane会员" : shown ? "会员已到期" : "普通用户";
        return WorkspaceVisuals::Card(new VStack(
            8,
            {new VStack(4, {Bold(title, 18), WorkspaceVisuals::Note(CouponCenter::MembershipEnd(shown.value_or(0)))}),
             new Button(isMember ? "续费会员" : "查看会员方案", [this] { m_actions.Open(CouponTab::Plans); },
                        {.H = Align::Left, .Style = "primary"})}));
    }

    Element* ShowCoupons(const CouponAccount& wallet) const
    {
        // With 2 held coupons the note ends in "· 另有 2 张预留或冻结"; with none it says nothing of them.
        const QString held =
            wallet.HeldBalance() > 0 ? " · 另有 " + QString::number(wallet.HeldBalance()) + " 张预留或冻结" : QString();
        return WorkspaceVisuals::Card(
            new VStack(8, {new VStack(4, {Bold(QString::number(wallet.AvailableBalance) + " 张", 18),
                                          WorkspaceVisuals::Note("可用Tarvane券" + held)}),
                           new Button("购买Tarvane券", [this] { m_actions.Open(CouponTab::Packages); },
                                      {.H = Align::Left, .Style = "secondary"})}));
    }

    static Element* ShowQuotas(const CouponAccount& wallet)
    {
        const auto quota = [](const char* caption, std::optional<int> left, std::optional<int> limit,
                              const char* unit) {
            return Metric(caption, AccountVisuals::RemainingQuota(left, limit, unit));
        };
        auto* quotas = new Columns("*,*,*", {.Spacing = 10},
                                   {quota("资料下载", wallet.DownloadRemaining, wallet.DownloadLimit, "份")});
        // An unlimited quota has nothing to count down, so its column is left out. Downloads
        // always have theirs.
        if (!wallet.ShareUnlimited)
            quotas->Add(quota("生成分享链接", wallet.ShareFree, wallet.ShareLimit, "次"));
        if (!wallet.TransferUnlimited)
            quotas->Add(quota("网盘互传", wallet.TransferFree, wallet.TransferLimit, "次"));
        // One star for each quota that was added: all three give "*,*,*", downloads alone give
        // "*".
        quotas->SetColumns(QStringList(quotas->Children().size(), "*").join(','));
        auto* caption = new Columns(
            "*,auto", {Bold("今日剩余"), WorkspaceVisuals::Note("每日 00:00 重置（北京时间）", {.V = Center})});
        return WorkspaceVisuals::Card(new VStack(10, {caption, quotas}));
    }
};

}

std::unique_ptr<CouponPage> MakeOverviewPage(const CouponPage::Setup& setup)
{
    return std::make_unique<OverviewPage>(setup);
}

}
