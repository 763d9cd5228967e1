/*
 * Interprets quotes for coupons, and builds one for a single item from the wallet alone, without
 * asking the service.
 */
#include "core/commerce/SpendingRecords.h"

#include "core/commerce/WalletRecords.h"

#include <algorithm>

namespace Quillmere {

int CouponQuote::MissingCoupons() const
{
    // Needing 5 with a balance of 3 gives 2; a surplus gives 0.
    return std::max(0, CouponCount - AvailableBalance);
}

bool CouponQuote::AllowsCoupon(const QString& requestId) const
{
    return std::ranges::find(CouponRequestIds, requestId) != CouponRequestIds.end();
}

bool CouponQuote::AllowsCouponForOnly(const QString& requestId) const
{
    // Without a list, the total decides for the lone request; an empty list is an answer and
    // allows none.
    return CouponRequestIds.IsAbsent() ? CouponCount > 0 : AllowsCoupon(requestId);
}

CouponQuote QuoteOne(int price, const CouponAccount& wallet)
{
    return {.AvailableBalance = wallet.AvailableBalance,
            .Units = 1,
            .CouponCount = price,
            .CanReserve = wallet.AvailableBalance >= price};
}

}
