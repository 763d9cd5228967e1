/*
 * Sells memberships, for money or for coupons, and explains what a member gets. Read gathers
 * plans, unanswered coupon purchases and the wallet into one Offer and keeps it in m_offer, which
 * must be set before ShowPlan and MakeButtons run, as both read it. While a coupon purchase of a
 * plan is unanswered, that plan can't be bought either way: its coupon button checks the earlier
 * order instead.
 */
#include "core/commerce/ProductRecords.h"
#include "core/commerce/WalletRecords.h"
#include "desktop/panels/coupons/CouponPage.h"
#include "desktop/panels/coupons/CouponTexts.h"
#include "desktop/panels/coupons/CouponVisuals.h"
#include "ui/Icon.h"
#include "ui/OneClickButton.h"
#include "ui/WorkspaceVisuals.h"

#include <set>

namespace Quillmere {

namespace {

using namespace CouponVisuals;
using WorkspaceVisuals::Note;

constexpr QColor MemberBadge = Rgb(0x8C5B1B);

/// What a basic user and a member may do in a day.
Element* Quota(const QString& caption, std::optional<int> basic, std::optional<int> member, const QString& unit)
{
    // One limit without the other would make no comparison, so the text then says that the quota
    // isn't known.
    if (!basic || !member)
        return new VStack(4, {Bold(caption), Note("暂未获取额度")});
    const auto text = [&](const char* who, int limit) { return QString("%1 %2 %3/天").arg(who).arg(limit).arg(unit); };
    return new VStack(4, {Bold(caption), new HStack(12, {new TextBlock(text("普通用户", *basic),
                                                                       {.FontSize = 13, .Foreground = Colors::Text}),
                                                         Bold(text("会员", *member), 13, Colors::Accent)})});
}

Element* MembershipBenefits(const MembershipPlanPage& plans)
{
    auto* downloads =
        new VStack(4, {Quota("公共资料免费下载", plans.BasicDailyDownloadLimit, plans.MemberDailyDownloadLimit, "份"),
                       Note("香港时间每日 00:00 重置。已获取的资料重下不重复计入。")});
    auto* badge =
        new VStack(4, {new HStack(6, {new Icon(AppIconKind::Gem, 16, MemberBadge, {.V = Center}), Bold("会员徽标")}),
                       Note("会员有效期内，侧栏头像显示会员徽标。")});
    auto* rows = new VStack(
        8, {new Columns("*,auto", {.Spacing = 8},
                        {Bold("会员权益"), Note(plans.Items.size() > 1 ? "各方案享有相同权益" : "", {.V = Center})}),
            new Columns("3*,2*", {.Spacing = 16}, {downloads, badge})});
    // Downloads always have their row, while sharing and transfers get one only where they are
    // limited.
    if (!plans.ShareUnlimited)
        rows->Add(Quota("生成分享链接", plans.BasicDailyShareLimit, plans.MemberDailyShareLimit, "次"));
    if (!plans.TransferUnlimited)
        rows->Add(Quota("网盘互传", plans.BasicDailyTransferLimit, plans.MemberDailyTransferLimit, "次"));
    Element* card = WorkspaceVisuals::Card(rows);
    card->Set({.Padding = 12});
    return card;
}

QString PaymentNote(const MembershipPlanPage& plans, const QString& reason)
{
    // The first case that holds wins: no note while money is accepted, then the reason given, then
    // the hint that coupons still work, and last that nothing is for sale.
    return plans.PurchaseEnabled         ? ""
           : !reason.isEmpty()           ? reason
           : plans.CouponPurchaseEnabled ? "支付宝支付暂不可用，可用券开通。"
                                         : "会员暂未开放自助购买。";
}

class PlansPage : public CouponPage
{
public:
    using CouponPage::CouponPage;

    Task<Element*> Read(Turn) override
    {
        // The packages under way are taken when the request is put together, not while it runs.
        m_offer = co_await Ask([underWay = m_service.PackagesUnderWay()](const CouponCall& call) {
            Offer offer{.Plans = call.Client.MembershipPlans(call.Session, call.Stop)};
            for (const MembershipPlan& plan : offer.Plans.Items) {
                // Purchases are known by package, cards by plan: so the package's id is looked up
                // and the plan's id is stored. Either source is enough to make a plan pending.
                const QString package = plan.AsPackage().Id;
                if (underWay.contains(package) || call.Purchases.IsPending(package))
                    offer.Pending.insert(plan.Id);
            }
            // The wallet is read last, so that it shows what purchases have cost that aren't pending any more.
            offer.Wallet = call.Client.Coupons(call.Session, call.Stop);
            return offer;
        });
        auto* plans = new Columns("*", {.Spacing = 12});
        for (const MembershipPlan& plan : m_offer.Plans.Items)
            plans->Add(ShowPlan(plan));
        // Takes the number of cards, but at least 1: two plans give "*,*", none gives "*".
        plans->SetColumns(QStringList(std::max<qsizetype>(1, qsizetype(plans->Children().size())), "*").join(','));
        co_return new VStack(
            10, {Heading("会员方案", "可用Tarvane券 " + QString::number(m_offer.Wallet.AvailableBalance) + " 张"),
                 MembershipBenefits(m_offer.Plans), plans,
                 Note("续费从当前到期日顺延。会员到期后恢复普通用户额度，不自动续费。"),
                 Note(PaymentNote(m_offer.Plans, m_service.Parts().NoMoneyHint))});
    }

private:
    struct Offer
    {
        MembershipPlanPage Plans;
        std::set<QString> Pending = {}; // plans whose last purchase with coupons hasn't been answered
        CouponAccount Wallet = {};
    };

    Element* ShowPlan(const MembershipPlan& plan) const
    {
        // A price of 10 with 7 available leaves 3 missing; with 12 available it is -2, and the
        // shortage note stays empty.
        const int missing = plan.CouponPrice - m_offer.Wallet.AvailableBalance;
        const bool isPending = m_offer.Pending.contains(plan.Id);
        const bool sellsForCoupons = m_offer.Plans.SellsForCoupons(plan) && !isPending;
        const QString gift = "开通赠 " + QString::number(plan.CouponCount) + " 张Tarvane券";
        TextBlock* shortage =
            Note(sellsForCoupons && missing > 0 ? "用券还差 " + QString::number(missing) + " 张" : "");
        shortage->Set({.Foreground = Colors::Warning});
        return WorkspaceVisuals::Card(new VStack(
            8, {new Columns("*,auto", {.Spacing = 8},
                            {Bold(plan.Name, 16), Note("有效期 " + QString::number(plan.Days) + " 天", {.V = Center})}),
                Bold(CouponCenter::Money(plan.AmountFen), 26), MakeButtons(plan, isPending, sellsForCoupons), shortage,
                Note(plan.CouponCount > 0 ? gift : "")}));
    }

    Element* MakeButtons(const MembershipPlan& plan, bool isPending, bool sellsForCoupons) const
    {
        // Closed to money as well while coupons are pending, so that the plan isn't paid for
        // twice.
        const bool sellsForMoney = m_offer.Plans.PurchaseEnabled && !isPending;
        const bool isEnough = m_offer.Wallet.AvailableBalance >= plan.CouponPrice;
        auto* money = new OneClickButton("支付宝支付", [=, this] { m_actions.Buy(plan.AsPackage()); },
                                         {.MinWidth = 0,
                                          .Padding = {4, 0},
                                          .Style = sellsForMoney ? "primary" : "secondary",
                                          .Enabled = sellsForMoney});
        // With no purchase to check and none to make with coupons, the money button stands alone,
        // even if disabled.
        if (!isPending && !sellsForCoupons)
            return money;
        // The handler keeps the wallet as it was when the button was made, because a later Read
        // replaces m_offer.
        const auto act = [=, this, wallet = m_offer.Wallet] {
            isPending ? m_actions.Check(plan) : m_actions.BuyWithCoupons(plan, wallet);
        };
        // At most one of the two buttons is primary: the coupon one takes that style only where
        // the money one is disabled. Without enough coupons it stays visible, but can't be
        // clicked.
        auto* coupons = new OneClickButton(
            isPending ? "核对原用券订单" : "使用 " + QString::number(plan.CouponPrice) + " 张券", act,
            {.MinWidth = 0,
             .Padding = {4, 0},
             .Style = isPending || (isEnough && !m_offer.Plans.PurchaseEnabled) ? "primary" : "secondary",
             .Enabled = isPending || isEnough});
        return new Columns("*,*", {.Spacing = 8}, {money, coupons});
    }

    // Replaced as a whole once a request has succeeded; one that throws leaves the former offer.
    Offer m_offer;
};

}

std::unique_ptr<CouponPage> MakePlansPage(const CouponPage::Setup& setup)
{
    return std::make_unique<PlansPage>(setup);
}

}
