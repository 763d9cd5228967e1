/*
 * Makes one coupon purchase per run and tells the outcome by its exit code: 0 once Buy has
 * returned, 1 with the message on standard error when it throws.
 */
#include "core/LibraryClient.h"
#include "core/commerce/CouponPurchases.h"
#include "core/commerce/ProductRecords.h"
#include "sampleservice/Connections.h"

#include <cstdio>

using namespace Quillmere;

/// Buys a month's membership with coupons as the coupon center does, for tests that kill it: buyer SESSION DATA_FOLDER
int main(int, char** arguments)
{
    const Deployment deployment = Deployment::OfBuild();
    Connections connections(deployment);
    const LibraryClient client(connections.Connect(), deployment);
    const CouponPurchases purchases(client, PendingCommands(arguments[2]), "a");
    try {
        // The request id is new in each run, so two runs never share one. The price of 12 coupons
        // and the 30 days are what the buyer expects of the monthly package.
        purchases.Buy(arguments[1],
                      {.PackageId = MembershipProductId("monthly"),
                       .RequestId = QUuid::createUuid(),
                       .PaymentMethod = "coupon",
                       .ExpectedCouponPrice = 12,
                       .ExpectedMembershipDays = 30},
                      {});
        return 0;
    } catch (const Exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
