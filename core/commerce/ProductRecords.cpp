/*
 * Lets plans be ordered like packages, under a prefixed id: the plan "p1" becomes "membership:p1".
 */
#include "core/commerce/ProductRecords.h"

namespace Quillmere {

QString MembershipProductId(const QString& planId)
{
    return "membership:" + planId;
}

CouponPackage MembershipPlan::AsPackage() const
{
    return {MembershipProductId(Id), Name, AmountFen, CouponCount};
}

bool MembershipPlanPage::SellsForCoupons(const MembershipPlan& plan) const
{
    return CouponPurchaseEnabled && plan.CouponPrice > 0;
}

}
