#include "base/ErrorSink.h"
#include "tests/desktop/mainwindow/account/CouponFixture.h"

namespace Quillmere {
namespace {

using namespace std::chrono_literals;

class CouponControllerTest : public testing::Test
{
protected:
    CouponControllerTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        Start();
    }

    void Start(const Sample::OrderOptions& orders = {})
    {
        Program.reset();
        Service = std::make_shared<SampleService>(Deployment::OfBuild(),
                                                  SampleOptions{.Orders = orders, .Session = "s"}, Time);
        Program = std::make_unique<CouponProgram>(Service, Folder.path(), Time);
    }
    /// Asks for coupons as a task does that lacks some.
    void AskForCoupons()
    {
        IsBought.reset();
        Spawn(&Program->Frame,
              [this]() -> Task<> { IsBought = co_await Program->Coupons.ShowForPurchase(Wanted.get_token()); });
        Settle();
    }
    int Balance() const { return Program->Client->Coupons("s", {}).Balance; }

    const QTemporaryDir Folder;
    ForwardClock Time;
    const WorkersEnd End;
    std::shared_ptr<SampleService> Service;
    std::unique_ptr<CouponProgram> Program;
    std::stop_source Wanted;
    std::optional<bool> IsBought;
};

TEST_F(CouponControllerTest, ShowsTheAccount)
{
    const std::pair<CouponTab, QStringList> pages[] = {
        {CouponTab::Overview, {"普通用户", "12 张", "5/5 份"}},
        {CouponTab::Plans, {"月度会员", "使用 12 张券", "用券还差 87 张", "开通赠 10 张Tarvane券"}},
        {CouponTab::Packages, {"10 张Tarvane券", "¥10", "支付宝购买"}},
        {CouponTab::Orders, {"暂无购买订单", "第 1 页 · 0 条"}},
        {CouponTab::Ledger, {"投稿奖励", "+4 张", "余额 12 张", "人工补偿"}},
        {CouponTab::Rewards, {"已到账", "+4 张", "第 1 页 · 1 条"}},
    };
    for (const auto& [tab, texts] : pages) {
        Program->AwaitIdle();
        Program->Coupons.Open(tab);
        for (const QString& text : texts)
            Program->Await(text);
        if (tab == CouponTab::Overview)
            EXPECT_EQ(Program->Center()->Owner(), &Program->Frame);
    }
    Program->OpenPage(CouponTab::Orders, "暂无购买订单");
    EXPECT_EQ(Program->Center()->focusWidget()->objectName(), "orders");
    Program->State.User.SignIn("newer", {.Id = "a"});
    EXPECT_TRUE(Program->Center()) << "it is the same account";
    Program->State.User.SignIn("s", {.Id = "b"});
    EXPECT_FALSE(Program->Center());
}

TEST_F(CouponControllerTest, TurnsThePagesOfAHistory)
{
    for (int i = 0; i < 15; i++)
        Program->Client->BuyCoupons("s", {.PackageId = "trial", .RequestId = QUuid::createUuid()}, {});
    Program->OpenPage(CouponTab::Orders, "第 1 页 · 10 条");
    Service->FailNext({.Path = "coupon-orders"});
    Program->ClickOn("下一页");
    Program->Await("第 1 页 · 加载失败，请重试");
    Program->ClickOn("下一页");
    Program->Await("第 2 页 · 5 条");
    Program->ClickOn("上一页");
    Program->Await("第 1 页 · 10 条");
    Program->ClickOn("下一页");
    Program->Await("第 2 页 · 5 条");
    Program->Refresh();
    Program->Await("第 1 页 · 10 条");
}

TEST_F(CouponControllerTest, SellsCouponsToATaskThatLacksThem)
{
    AskForCoupons();
    Program->ClickOn("购买Tarvane券");
    Program->ClickOn("支付宝购买");
    Program->Await("支付成功"); // the cashier asks by itself
    EXPECT_FALSE(IsBought);
    Program->ClickOn("完成");
    EXPECT_TRUE(WaitFor([&] { return IsBought.has_value(); }));
    EXPECT_EQ(IsBought, true);
    EXPECT_FALSE(Program->Center()) << "the task goes on";
    EXPECT_EQ(Balance(), 22);

    AskForCoupons();
    Program->ClickOn("关闭");
    EXPECT_TRUE(WaitFor([&] { return IsBought.has_value(); }));
    EXPECT_EQ(IsBought, false);

    AskForCoupons();
    Program->Await("普通用户");
    Wanted.request_stop();
    EXPECT_TRUE(WaitFor([&] { return IsBought.has_value(); }));
    EXPECT_EQ(IsBought, false);
    EXPECT_FALSE(Program->Center()) << "it was open for the task alone";
}

TEST_F(CouponControllerTest, TakesLatePaymentsOnce)
{
    struct Case
    {
        std::chrono::seconds PaidAfter;
        bool IsReviewed;
        bool IsCashierClosed; // before the payment
    };
    const Case cases[] = {
        {20min - 1s, false, false}, {20min - 1s, false, true}, {20min + 20s, false, false},
        {21min, true, false},       {21min, true, true},
    };
    for (const Case& one : cases) {
        Time.Ahead = 0s;
        Start({.PaidAfter = one.PaidAfter});
        AskForCoupons();
        Program->ClickOn("购买Tarvane券");
        Program->ClickOn("支付宝购买");
        Program->Await("支付宝扫码支付");
        if (one.IsCashierClosed) {
            Program->ClickOn("关闭");
            Program->Await("待支付");
        }
        Time.Ahead = one.PaidAfter;
        if (one.IsReviewed) {
            Program->Await(one.IsCashierClosed ? "订单状态 · 支付结果待确认" : "二维码已过期");
            Program->ClickOn("查询支付状态");
            if (one.IsCashierClosed)
                Program->Await("查询支付状态");
            else
                Program->Await("支付结果待确认");
            Program->ClickOn("查询支付状态");
        }
        if (!one.IsCashierClosed)
            Program->ClickOn("完成");
        EXPECT_TRUE(WaitFor([&] { return IsBought.has_value(); })) << qPrintable(Program->Shown());
        EXPECT_EQ(IsBought, true);
        EXPECT_EQ(Balance(), 22);
    }
}

TEST_F(CouponControllerTest, GivesNoReceiptForAnOldOrder)
{
    Program->OpenPage(CouponTab::Packages, "支付宝购买");
    Service->FailNext({.Path = "coupon-orders", .After = Fault::NoAnswer});
    Program->ClickOn("支付宝购买");
    Program->Await("订单待确认，请先查看购买订单。");
    Program->ClickOn("购买订单");
    Program->ClickOn("继续支付");
    Program->Await("支付成功");
    Program->ClickOn("完成");
    Program->Await("10 张Tarvane券已到账。");
    Program->ClickOn("购买Tarvane券");
    Program->ClickOn("支付宝购买");
    Program->Await("支付宝扫码支付");
    EXPECT_EQ(Balance(), 22);
}

TEST_F(CouponControllerTest, AsksForAnotherRefundAfterARejection)
{
    Start({.RejectedRefunds = 1});
    Program->Client->BuyCoupons(
        "s", {.PackageId = "membership:monthly", .RequestId = QUuid::createUuid(), .PaymentMethod = "coupon"}, {});
    Program->OpenPage(CouponTab::Orders, "申请退券");
    for (const bool isGranted : {false, true}) {
        Program->ClickOn("申请退券");
        Program->Await("核对退款信息");
        Service->FailNext({.Path = "refund", .After = Fault::NoAnswer});
        Click(*Program->Front(), "申请退券");
        Program->Await("退款申请待确认，请刷新原订单查看。");
        Program->Await("退券 12 张 · 待审核");
        Time.Ahead = Time.Ahead.load() + 10s;
        Program->Refresh();
        Program->Await(isGranted ? "退券 12 张 · 已完成" : "退券 12 张 · 已拒绝");
    }
    EXPECT_EQ(Balance(), 12);
}

TEST_F(CouponControllerTest, TellsWhyARefundIsRefused)
{
    Program->Client->BuyCoupons(
        "s", {.PackageId = "membership:monthly", .RequestId = QUuid::createUuid(), .PaymentMethod = "coupon"}, {});
    Program->OpenPage(CouponTab::Orders, "申请退券");
    const auto ask = [this] {
        Program->ClickOn("申请退券");
        Program->Await("核对退款信息");
        Click(*Program->Front(), "申请退券");
    };
    for (const auto& [code, reason] :
         {std::pair("MEMBERSHIP_REFUND_REVIEW_REQUIRED", "仅最后一笔仍有效且未使用的会员订单可申请退款。"),
          {"COUPON_REFUND_EXISTS", "此订单已有退款申请，可在订单详情查看进度。"}}) {
        Service->FailNext({.What = Fault::Kind::Reply, .Path = "refund", .Status = 409, .Code = code});
        ask();
        Program->Await(reason);
    }
    ask();
    Program->Await("已提交退款申请，等待审核。");
}

TEST_F(CouponControllerTest, GoesOnWithAPaymentAfterAnotherSignIn)
{
    const Fault expired{.What = Fault::Kind::Reply, .Path = "coupon-orders", .Status = 401, .Code = "UNAUTHORIZED"};
    int asked = 0;
    const auto signInAgain = [&] {
        Program->Await("暂时无法加载");
        EXPECT_EQ(std::exchange(asked, 0), 1);
        Program->SignIn();
        Program->State.User.GrantWishes();
    };
    Start({.PaidAfter = 1min});
    Program->State.User.SignInWanted += [&] { asked++; };
    Program->OpenPage(CouponTab::Packages, "支付宝购买");
    Service->FailNext(expired);
    Program->ClickOn("支付宝购买");
    signInAgain();
    EXPECT_FALSE(Program->Shows("订单待确认"));

    Program->ClickOn("支付宝购买");
    Program->Await("支付宝扫码支付");
    Service->FailNext(expired);
    Click(*Program->Front(), "查询支付状态");
    signInAgain();
    Program->Await("待支付");
    Time.Ahead = 1min;
    Program->Await("10 张Tarvane券已到账。");
    EXPECT_EQ(Balance(), 22);
}

TEST_F(CouponControllerTest, LetsTheUserSignInAgain)
{
    int asked = 0;
    Program->State.User.SignInWanted += [&] { asked++; };
    Program->State.User.SignIn("expired", {.Id = "a"});
    Program->Coupons.Open();
    Program->Await("暂时无法加载");
    EXPECT_EQ(asked, 1);
    EXPECT_FALSE(Program->State.User.IsSignedIn());
    Program->SignIn();
    Program->State.User.GrantWishes();
    Program->Await("普通用户");
}

}
}
