/*
 * Offers coupon packages for sale, one card each, under the balance the user has now. Read fetches
 * wallet and offer together and builds the cards from them; a click passes the card's package to
 * m_actions.Buy.
 */
#include "core/commerce/ProductRecords.h"
#include "core/commerce/WalletRecords.h"
#include "desktop/panels/coupons/CouponPage.h"
#include "desktop/panels/coupons/CouponTexts.h"
#include "desktop/panels/coupons/CouponVisuals.h"
#include "ui/OneClickButton.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

using namespace CouponVisuals;

class PackagesPage : public CouponPage
{
public:
    using CouponPage::CouponPage;

    Task<Element*> Read(Turn) override
    {
        const auto [wallet, offer] = co_await Ask([](const CouponCall& call) {
            return std::pair(call.Client.Coupons(call.Session, call.Stop), call.Client.CouponPackages(call.Stop));
        });
        auto* content =
            new VStack(10, {Heading("购买Tarvane券", "可用 " + QString::number(wallet.AvailableBalance) + " 张")});
        // Closed sales don't hide the packages: their prices stay, and only the buttons are
        // disabled.
        if (!offer.PurchaseEnabled)
            content->Add(WorkspaceVisuals::Badge("购买暂未开放", Colors::Warning, Colors::WarningBack));
        auto* packages = content->Add(new Columns("*", {.Spacing = 12}));
        for (const CouponPackage& package : offer.Items)
            packages->Add(ShowPackage(package, offer.PurchaseEnabled));
        // Three packages give "*,*,*". With none, the 1 keeps a single "*" instead of an empty
        // column text.
        packages->SetColumns(QStringList(std::max<qsizetype>(1, qsizetype(offer.Items.size())), "*").join(','));
        content->Add(WorkspaceVisuals::Note("Tarvane券长期有效，可开通会员，也可支付超出每日额度的操作。"));
        co_return content;
    }

private:
    Element* ShowPackage(const CouponPackage& package, bool isOpen) const
    {
        // The package is copied into the handler, since the offer it comes from ends with Read.
        return WorkspaceVisuals::Card(
            new VStack(8, {Bold(QString::number(package.CouponCount) + " 张Tarvane券"),
                           Bold(CouponCenter::Money(package.AmountFen), 26),
                           new OneClickButton("支付宝购买", [=, this] { m_actions.Buy(package); },
                                              {.Height = 34, .Style = "primary", .Enabled = isOpen})}));
    }
};

}

std::unique_ptr<CouponPage> MakePackagesPage(const CouponPage::Setup& setup)
{
    return std::make_unique<PackagesPage>(setup);
}

}
