/*
 * Starts the buying program again and again against one sample service and kills it after a random
 * wait. The change in the balance shows whether it paid. The program and the test's own
 * CouponPurchases share a folder, so a purchase left open by a kill is found there and settled by
 * the test before the next run.
 */
#include "core/LibraryClient.h"
#include "core/commerce/CouponPurchases.h"
#include "sampleservice/SampleService.h"
#include "tests/core/ServiceFixture.h"
#include "tests/e2e/LargeFiles.h"
#include "tests/e2e/TlsServer.h"

#include <QProcess>
#include <QTemporaryDir>

#include <random>
#include <thread>

namespace Quillmere {

using namespace std::chrono_literals;

/// The plug is pulled at random moments of a purchase. Whoever then looks after it learns what the service has charged,
/// and can buy again.
TEST(KilledPurchase, IsPaidOnceAndNeverLost)
{
    const int runs = qEnvironmentVariable("KILLS", "50").toInt();
    const auto service = std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Session = "s"});
    const TlsServer server(service->Connect(1h), SampleHosts);
    server.SetEnvironment();
    const LibraryClient client(service->ConnectAll(), Deployment::OfBuild());
    const auto balance = [&] { return client.Coupons("s", {}).Balance; };
    // Loads 12 coupons for each run, 600 for 50 runs, so that no purchase fails for want of them.
    while (balance() < 12 * runs) {
        const CouponOrder order = client.BuyCoupons("s", {.PackageId = "large", .RequestId = QUuid::createUuid()}, {});
        for (int query = 0; query < 2; query++)
            client.QueryCouponOrder("s", order.Id, {});
    }

    const QTemporaryDir folder;
    TestClock later;
    const CouponPurchases purchases(client, PendingCommands(folder.path(), later), "a");
    std::minstd_rand random(1);
    int kills = 0, open = 0;
    for (int run = 0; run < runs; run++) {
        const int before = balance();
        QProcess program;
        program.start(BUYER, {"s", folder.path()});
        program.waitForStarted();
        // Decided before the kill below, which is sent in either case and does nothing to a
        // program that has ended.
        const bool isKilled = !program.waitForFinished(int(random() % 40));
        program.kill();
        program.waitForFinished();
        if (isKilled)
            std::this_thread::sleep_for(50ms); // what it has sent arrives
        const int price = before - balance();
        EXPECT_TRUE(price == 12 || (price == 0 && isKilled)) << price;
        kills += isKilled;
        if (!purchases.IsPending("membership:monthly"))
            continue;
        open++;
        // Puts the clock of the pending commands two minutes ahead of the real time at which the
        // program ran.
        later.Time = SystemClock.Now() + 2min;
        const auto found = purchases.Check("s", "membership:monthly", {}, {});
        // The check must find an order exactly when the balance shows a payment.
        EXPECT_EQ(found.Order.has_value(), price == 12);
        EXPECT_FALSE(found.IsPending);
    }
    std::printf("%d kills, %d of them with an open outcome\n", kills, open);
}

}
