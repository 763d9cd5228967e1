#include "core/commerce/CouponPurchases.h"

#include "base/Files.h"
#include "core/LibraryClient.h"
#include "sampleservice/SampleService.h"
#include "tests/core/ServiceFixture.h"

#include <QTemporaryDir>

namespace Quillmere {
namespace {

using namespace std::chrono_literals;

/// A user with 12 coupons, for which they can have one month.
class CouponPurchasesTest : public testing::Test
{
protected:
    static CouponOrderCommand Month()
    {
        return {.PackageId = "membership:monthly",
                .RequestId = QUuid::createUuid(),
                .PaymentMethod = "coupon",
                .ExpectedCouponPrice = 12,
                .ExpectedMembershipDays = 30};
    }
    /// The next purchase gets there, but its answer is lost.
    void LoseAnswer() const { Service->FailNext({.Path = "coupon-orders", .After = Fault::NoAnswer}); }
    int Balance() const { return Client.Coupons("s", {}).Balance; }
    CouponPurchases::Finding Check(const std::optional<CouponOrderCommand>& agreed = {}) const
    {
        return Purchases.Check("s", "membership:monthly", agreed, {});
    }
    bool IsPending() const { return Purchases.IsPending("membership:monthly"); }

    const QTemporaryDir Folder;
    const TestClock Time;
    const std::shared_ptr<SampleService> Service =
        std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Session = "s"}, Time);
    const LibraryClient Client{Service->ConnectAll(), Deployment::OfBuild()};
    const PendingCommands Commands{Folder.path(), Time};
    const CouponPurchases Purchases{Client, Commands, "a"};
};

TEST_F(CouponPurchasesTest, PayOnceWhenTheAnswerIsLost)
{
    const CouponOrderCommand command = Month();
    LoseAnswer();
    EXPECT_EQ(Failure([&] { Purchases.Buy("s", command, {}); }), ErrorKind::Network);
    EXPECT_TRUE(IsPending());
    EXPECT_EQ(Failure([&] { Purchases.Buy("s", Month(), {}); }), ErrorKind::AlreadyExists);

    LoseAnswer();
    EXPECT_EQ(Failure([&] { Check(command); }), ErrorKind::Network);
    EXPECT_EQ(Check(command).Order->Status, "paid");
    EXPECT_FALSE(IsPending());
    EXPECT_EQ(Failure([&] { Check(command); }), ErrorKind::NotFound) << "that is over";
    EXPECT_EQ(Balance(), 0);
}

TEST_F(CouponPurchasesTest, FindTheOrderLaterWithoutSendingAnything)
{
    LoseAnswer();
    Failure([&] { Purchases.Buy("s", Month(), {}); });
    for (int i = 0; i < 45; i++) // it stands on the third page
        Client.BuyCoupons("s", {.PackageId = "trial", .RequestId = QUuid::createUuid()}, {});
    Time.Time = Time.Time + 24h * 30;
    const auto found = Check();
    EXPECT_EQ(found.Order->Status, "paid");
    EXPECT_FALSE(found.IsPending || IsPending());
    EXPECT_EQ(Failure([&] { Check(); }), ErrorKind::NotFound);
}

TEST_F(CouponPurchasesTest, OfferThePlanAgainWhenNothingWasCharged)
{
    Service->FailNext({.Path = "coupon-orders"}); // it never gets there
    const CouponOrderCommand command = Month();
    Failure([&] { Purchases.Buy("s", command, {}); });
    Time.Time = Time.Time + 59s;
    EXPECT_TRUE(Check().IsPending) << "it may be on its way";
    Service->FailNext({.Path = "coupon-orders"});
    Failure([&] { Check(command); });
    Time.Time = Time.Time + 59s;
    EXPECT_TRUE(Check().IsPending) << "it was sent again";
    Time.Time = Time.Time + 1s;
    const auto found = Check();
    EXPECT_FALSE(found.Order || found.IsPending || IsPending());
    EXPECT_EQ(Failure([&] { Check(command); }), ErrorKind::NotFound) << "no longer";
    EXPECT_EQ(Purchases.Buy("s", Month(), {}).Status, "paid");
}

TEST_F(CouponPurchasesTest, ForgetWhatWasRefusedOrHasEnded)
{
    Purchases.Buy("s", Month(), {});
    EXPECT_EQ(ServiceFixture::Refusal([&] { Purchases.Buy("s", Month(), {}); }).Code, "COUPON_INSUFFICIENT");
    EXPECT_FALSE(IsPending());

    const CouponOrderCommand command = Month();
    Commands.Keep({.User = "a", .Subject = command.PackageId, .RequestId = command.RequestId});
    CouponOrder order{.Status = "pending",
                      .PackageId = command.PackageId,
                      .RequestId = command.RequestId.toString(QUuid::WithoutBraces).toUpper()};
    Purchases.Learn(order);
    EXPECT_TRUE(IsPending());
    order.Status = "refunded";
    Purchases.Learn(order);
    EXPECT_FALSE(IsPending());
}

TEST_F(CouponPurchasesTest, SendNothingThatCannotBeKept)
{
    ReplaceFile(Folder.filePath("commands"), "no folder");
    try {
        Purchases.Buy("s", Month(), {});
        ADD_FAILURE();
    } catch (const Exception& error) {
        EXPECT_TRUE(error.IsForUser());
    }
    EXPECT_EQ(Balance(), 12);
}

}
}
