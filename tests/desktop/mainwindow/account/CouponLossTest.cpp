/*
 * Buys membership months with coupons through the program's window while requests fail, windows
 * close and the program restarts, and checks that each month costs its 12 coupons once. The test
 * fills the wallet, then in each round presses whatever the plan page offers until the price is
 * gone, and compares the balance and the end date on display with what the service holds. Service,
 * clock and folder outlive each restart, so a new program finds the purchase its predecessor left
 * unsettled.
 */
#include "base/ErrorSink.h"
#include "desktop/panels/coupons/CouponTexts.h"
#include "tests/desktop/mainwindow/account/CouponFixture.h"

#include <random>

namespace Quillmere {
namespace {

using namespace std::chrono_literals;

/// A user who renews their membership with coupons while everything goes wrong.
class CouponLossTest : public testing::Test
{
protected:
    CouponLossTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        Start();
    }

    void Start()
    {
        // The old program must be gone before the new one is built. Assigning alone would build
        // the second while the first still worked in the same folder.
        Program.reset();
        Program = std::make_unique<CouponProgram>(Service, Folder.path(), Time);
    }
    // Gives 0 to count - 1, so count must be above zero.
    int Pick(int count) { return int(Random() % unsigned(count)); }

    /// Something befalls the next purchase or query of one.
    void Disturb()
    {
        // Drawn even for faults that don't use it, so each call takes two numbers from the
        // sequence, whichever fault is chosen.
        const std::chrono::milliseconds silence(Pick(30));
        const Fault faults[] = {
            {.Path = "coupon-orders"}, // it doesn't get there
            {.Path = "coupon-orders", .After = Fault::NoAnswer},
            {.What = Fault::Kind::Silence, .Path = "coupon-orders", .Duration = silence},
            {.What = Fault::Kind::Silence, .Path = "coupon-orders", .Duration = silence, .After = Fault::NoAnswer},
            {.What = Fault::Kind::Reply, .Path = "coupon-orders", .Status = 502},
        };
        Service->FailNext(faults[Pick(std::size(faults))]);
    }

    /// What people do while they should wait.
    void Interfere()
    {
        // Up to 29 ms let the order get to a different stage each time before something cuts in.
        QTest::qWait(Pick(30));
        switch (Pick(5)) {
        case 0: // the window closes
            if (Program->Center())
                Program->Center()->Close();
            break;
        case 1: return Start(); // the program ends
        case 2:
            Program->State.User.SignOut();
            Program->SignIn();
            break;
        case 3: // another program looks after the purchase
            try {
                // Works on the same folder as the program, so both may try to settle one purchase
                // at the same time.
                const CouponPurchases other(*Program->Client, PendingCommands(Folder.path(), Time), "a");
                other.Check("s", "membership:monthly", {}, {});
            } catch (const Exception&) {
            }
            break;
        default: break;
        }
    }

    /// When the membership ends, as the program says.
    QString ShownEnd()
    {
        Program->OpenPage(CouponTab::Overview, "资料下载");
        for (const ShownElement& element : ListShown(Program->Center())) {
            if (element.Text.endsWith(" 到期"))
                return element.Text;
        }
        return {};
    }

    /// Does what the plan offers, until its price has left the wallet. False when it has.
    bool PressAButton(int coupons)
    {
        Program->OpenPage(CouponTab::Plans, "月度会员");
        Program->AwaitIdle();
        // A pending order comes first: even when the balance has already dropped, the round goes
        // on until the program has settled the order.
        const bool isPending = Program->Shows("核对原用券订单");
        if (!isPending && !Program->Shows("可用Tarvane券 " + QString::number(coupons) + " 张"))
            return false;
        if (Pick(2) == 0)
            Disturb();
        if (isPending) {
            Program->ClickOn("核对原用券订单");
            QTest::qWait(50);
            if (Program->Shows("暂未查到原用券订单"))
                Time.Ahead = Time.Ahead.load() + 61s; // the user waits as they were told
        } else {
            Program->ClickOn("使用 12 张券");
            Program->ClickOn("确认用券");
            Interfere();
        }
        return true;
    }

    CouponAccount Wallet() const { return Program->Client->Coupons("s", {}); }
    void FillWallet(int coupons) const
    {
        // The packages may overshoot the wanted balance, so the test reads the real one
        // afterwards.
        while (Wallet().Balance < coupons) {
            const CouponOrder order =
                Program->Client->BuyCoupons("s", {.PackageId = "large", .RequestId = QUuid::createUuid()}, {});
            for (int query = 0; query < 2; query++)
                Program->Client->QueryCouponOrder("s", order.Id, {});
        }
    }

    const QTemporaryDir Folder;
    ForwardClock Time;
    const WorkersEnd End;
    const std::shared_ptr<SampleService> Service =
        std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Session = "s"}, Time);
    std::unique_ptr<CouponProgram> Program;
    // The seed repeats the choices of a run, but not its timing. This engine turns a seed of 0
    // into 1, so both give the same run.
    std::minstd_rand Random{qEnvironmentVariable("SEED", "1").toUInt()};
};

/// ROUNDS=100 for a thorough look.
TEST_F(CouponLossTest, BuysEachMonthOnce)
{
    const int rounds = qEnvironmentVariable("ROUNDS", "8").toInt();
    // 8 rounds need 96 coupons and get at least 108. The spare 12 could pay for a month bought
    // twice, which would then show in the balance.
    FillWallet(12 * rounds + 12);
    const int full = Wallet().Balance;
    int presses = 0;
    for (int round = 0; round < rounds && !HasFailure(); round++) {
        const int coupons = Wallet().Balance;
        while (PressAButton(coupons) && !HasFailure())
            presses++;
        EXPECT_EQ(Wallet().Balance, full - 12 * (round + 1));
        EXPECT_EQ(ShownEnd(), CouponCenter::MembershipEnd(*Wallet().MembershipExpiresAt));
    }
    std::printf("%d months with %d presses\n", rounds, presses);
}

}
}
