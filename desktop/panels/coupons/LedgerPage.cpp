/*
 * Feeds the ledger of coupon movements into a history page: ReadFrom fetches the items that begin
 * at a numeric cursor, and Show turns one of them into a row.
 */
#include "core/commerce/WalletRecords.h"
#include "desktop/panels/coupons/CouponTexts.h"
#include "desktop/panels/coupons/HistoryPage.h"

namespace Quillmere {

namespace {

using namespace CouponVisuals;
using WorkspaceVisuals::Note;

class LedgerPage : public HistoryPage<CouponLedgerEntry>
{
public:
    explicit LedgerPage(const Setup& setup) : HistoryPage(setup, "交易记录") {}

protected:
    Task<List<CouponLedgerEntry>> ReadFrom(qint64 cursor) override
    {
        // The cursor is copied into the request, because this function's parameter is gone once
        // the task is returned.
        return Ask(
            [=](const CouponCall& call) { return call.Client.CouponLedger(call.Session, cursor, call.Stop).Items; });
    }

    Element* Show(const CouponLedgerEntry& entry) override
    {
        // QString::number writes a minus itself, so only a gain gets a sign here: 5 becomes "+5
        // 张", -3 stays "-3 张".
        const QString delta = (entry.Delta > 0 ? "+" : "") + QString::number(entry.Delta) + " 张";
        return Entry({Bold(CouponCenter::Entry(entry)), Note(CouponCenter::LocalTime(entry.CreatedAt))},
                     {Bold(delta, 14, entry.Delta > 0 ? Colors::Success : Colors::Text),
                      Note("余额 " + QString::number(entry.BalanceAfter) + " 张")});
    }
};

}

std::unique_ptr<CouponPage> MakeLedgerPage(const CouponPage::Setup& setup)
{
    return std::make_unique<LedgerPage>(setup);
}

}
