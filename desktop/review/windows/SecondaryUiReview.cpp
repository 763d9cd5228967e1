/*
 * Opens one of three things for review, chosen by the arguments: the coupon question, the cashier
 * or the coupon center. SecondaryUiReview connects a CouponService to a fixture, waits until it is
 * loaded itself, then lets Open choose. Meanwhile CashierFile listens to the whole application and
 * publishes the state of cashiers as they appear and change. With --return-to-task the coupon
 * center is also awaited for a purchase, and the outcome is published.
 */
#include "desktop/panels/CouponQuestion.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/panels/coupons/CouponCenterWindow.h"
#include "desktop/panels/coupons/CouponPaymentDialog.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/fixtures/CommerceFixture.h"
#include "desktop/review/windows/CommerceStates.h"
#include "desktop/review/windows/StandaloneWindows.h"
#include "ui/Kit.h"

#include <QApplication>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// Tells what each cashier shows, whoever has opened it.
class CashierFile : public QObject
{
public:
    // A filter on the application sees events before their receivers do, so a cashier needn't
    // register itself.
    CashierFile() { qApp->installEventFilter(this); }

protected:
    bool eventFilter(QObject* object, QEvent* event) override
    {
        if (event->type() != QEvent::Polish) // once, before a window appears
            return false;
        if (auto* cashier = dynamic_cast<CouponPaymentDialog*>(object)) {
            // Moments at which the shown content or its geometry can change; each of them
            // publishes the whole state anew.
            for (Event<>* moment :
                 {&cashier->Loaded, &cashier->Rendered, &cashier->SizeChanged, &cashier->ScaleChanged})
                *moment += [this, cashier] { Publish(*cashier); };
        }
        // False lets the event go on to its receiver, as this class only watches.
        return false;
    }

private:
    void Publish(const CouponPaymentDialog& cashier) const
    {
        ReviewFiles::Tell(cashier, m_path, [&] { return ReviewFiles::ToJson(PaymentState::Of(cashier)); });
    }

    const QString m_path = ReviewFiles::PathFor("payment");
};

/// Explains the review, and opens what is under review.
class SecondaryUiReview : public Window
{
public:
    SecondaryUiReview(const QStringList& arguments, const Clock& clock);

private:
    CouponService Connect(const Clock& clock);
    Task<> Open();
    Task<> AskAboutCoupons();
    void OpenCouponCenter();
    Task<> AwaitPurchase();
    void TellReturn(bool hasReturned);
    bool Has(const char* argument) const { return m_arguments.contains(argument); }

    // The order of the members matters: the scenario needs the arguments, the fixture needs the
    // scenario, and Connect uses both m_fixture and m_user, so m_service comes after them.
    const QStringList m_arguments;
    const CommerceScenario m_scenario;
    const std::shared_ptr<CommerceFixture> m_fixture;
    Account m_user;
    const CouponService m_service;
    const CashierFile m_cashiers;
    TextBlock* const m_note;
    QPointer<CouponCenterWindow> m_center;
    bool m_isAwaited = false; // the purchase of a task
};

SecondaryUiReview::SecondaryUiReview(const QStringList& arguments, const Clock& clock)
    : Window({.Title = "次级界面验收 · 原创假数据", .Size = {640, 420}, .MinSize = {480, 320}}),
      m_arguments(arguments),
      m_scenario(CommerceScenario::Of(arguments, clock.Now())),
      m_fixture(std::make_shared<CommerceFixture>(m_scenario, clock)),
      m_service(Connect(clock)),
      m_note(WorkspaceVisuals::Note("仅用于界面验收；所有金额、账号、订单和权益均为原创假数据，不会真实付款。",
                                    {.Foreground = Colors::Warning}))
{
    Button* close = DialogFrame::Action("关闭验收", "secondary", [this] { Close(); });
    close->Set({.H = Align::Left});
    Element* header =
        WorkspaceVisuals::Header("次级界面验收", "复用实际账号权益和支付视图，所有 HTTP 均在进程内处理。");
    SetContent(new Border({.Padding = 20, .Background = Colors::White}, new VStack(16, {header, m_note, close})));
    Loaded += [this] { Spawn(this, Open()); };
    // The coupon center is closed first. If the wait for a purchase is still open after that, it
    // is told as not returned; a wait that has already been told isn't told again.
    Closed += [this] {
        if (m_center)
            m_center->Close();
        if (m_isAwaited)
            TellReturn(false);
    };
}

CouponService SecondaryUiReview::Connect(const Clock& clock)
{
    // Runs while the members are being initialized, and signs the account in before the service
    // gets it.
    m_user.SignIn("original-acceptance-session", {.Id = "original-acceptance-user", .Username = "原创验收"});
    return CouponService(m_user, {.Client = m_fixture->Connect(),
                                  .Commands = PendingCommands(ReviewFiles::MakeFolder("tarvane-settings"), clock),
                                  .Pace = {.Time = clock},
                                  .Hint = "离线预览 · 模拟数据",
                                  .NoMoneyHint = "离线预览可体验用券开通。"});
}

Task<> SecondaryUiReview::Open()
{
    co_await AfterLayout(this); // the window that owns the others is there
    // The question goes before the other arguments, and without --coupon-center the cashier opens.
    // So --return-to-task has an effect only along with --coupon-center.
    if (Has("--coupon-confirm")) {
        co_await AskAboutCoupons();
    } else if (!Has("--coupon-center")) {
        co_await CouponPaymentDialog::Show(this, m_service, m_scenario.Order);
    } else {
        OpenCouponCenter();
        if (Has("--return-to-task"))
            co_await AwaitPurchase();
    }
}

Task<> SecondaryUiReview::AskAboutCoupons()
{
    const bool isEnough = !Has("--insufficient");
    // The units make 4 - 1 = 3 coupons. A balance of 10 covers them, a balance of 1 doesn't, and
    // CanReserve agrees with that.
    const CouponQuote quote{
        .AvailableBalance = isEnough ? 10 : 1, .Units = 4, .FreeUnits = 1, .CouponCount = 3, .CanReserve = isEnough};
    const QString detail = "这是原创界面验收报价，不代表真实扣券或已接入能力。取消不会发出请求。";
    co_await CouponCenter::Confirm(this, {quote, "原创假数据 · 分享验收", detail},
                                   [this] { m_note->SetText("已选择购买入口；验收不会创建订单或付款。"); });
}

void SecondaryUiReview::OpenCouponCenter()
{
    // A task that waits for a purchase starts at the plans, even without --membership.
    const bool showsPlans = Has("--membership") || Has("--return-to-task");
    m_center = new CouponCenterWindow(this, m_service, showsPlans ? CouponTab::Plans : CouponTab::Overview);
    if (Has("--ui-coupon-history-review"))
        ReviewFiles::Follow(*m_center, ReviewFiles::PathFor("history"), 120ms,
                            [center = m_center.get(), tellsUi = Has("--return-to-task")] {
                                CouponHistoryState state = CouponHistoryState::Of(*center);
                                // CouponHistoryState::Of leaves Ui unset. It is added only for
                                // --return-to-task, which is looked up once, when the callback is
                                // made.
                                if (tellsUi)
                                    state.Ui = UiReviewProbe::Of(center->Content());
                                return ReviewFiles::ToJson(state);
                            });
    m_center->Show();
}

Task<> SecondaryUiReview::AwaitPurchase()
{
    // OpenCouponCenter must have run before, as m_center is used unchecked. The flag is set ahead
    // of the wait, so that closing this window during it is told too.
    m_isAwaited = true;
    const bool isBought = co_await m_center->AwaitPurchase(this, {});
    TellReturn(isBought);
    if (isBought)
        m_note->SetText("已确认原创验收付款，返回原任务重新报价。");
}

void SecondaryUiReview::TellReturn(bool hasReturned)
{
    // Cleared at once, so that closing the window later doesn't replace the result of a finished
    // wait.
    m_isAwaited = false;
    const CommerceFixture::Purchases bought = m_fixture->Bought();
    ReviewFiles::TryPublish(ReviewFiles::PathFor("membership-return"),
                            ReviewFiles::ToJson(MembershipReturnState{.ReturnedToTask = hasReturned,
                                                                      .Attempts = bought.Attempts,
                                                                      .PaidOrders = int(bought.Paid.size()),
                                                                      .AvailableBalance = bought.Coupons}));
}

}

std::unique_ptr<Window> MakeSecondaryUiReview(const QStringList& arguments, const Clock& clock)
{
    return std::make_unique<SecondaryUiReview>(arguments, clock);
}

}
