/*
 * Runs the payment, history and coupon windows on offline data and checks what they report and
 * what they show. The windows under test are often dialogs in front of the driver's own, so clicks
 * go to the active window, at places that its report gives. The named reports are read anew after
 * every change, because buttons and rows move. The last test checks that contradictory or unknown
 * switches end a run with a message.
 */
#include "base/Errors.h"
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/ui/Hands.h"

#include <QApplication>
#include <QJsonArray>
#include <QTest>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

/// Clicks where a file says, in the window that the user has before them.
void ClickOn(const QJsonValue& place)
{
    // The coordinates count from the corner of the window that wrote them. That window must
    // therefore be the active one, or the click lands elsewhere.
    QTest::mouseClick(QApplication::activeWindow()->windowHandle(), Qt::LeftButton, {},
                      QPoint(place["x"].toInt(), place["y"].toInt()));
}

/// Holds when the file has this value.
auto Is(const char* key, const QJsonValue& value)
{
    return [=](const QJsonObject& state) { return state[key] == value; };
}

TEST(CommerceReview, TellsEveryKeyOfTheCashierInItsOrder)
{
    ReviewDriver driver({"--ui-secondary-acceptance", "--membership"});
    driver.Await(Is("phase", "Waiting"), "payment");
    EXPECT_EQ(driver.Keys("", "payment").join(' '),
              "handle:number width:number height:number dpi:number phase:text orderStatus:text qrVisible:boolean "
              "canQuery:boolean automaticQuery:boolean querying:boolean queries:number countdown:text ui:object");
    const QJsonArray texts = driver.Read("payment").value("ui")["texts"].toArray();
    EXPECT_TRUE(texts.contains("月度会员 · 离线预览"));
    // Whole yuan keep their decimals in the cashier, unlike the texts of CouponCenter::Money.
    EXPECT_TRUE(texts.contains("¥12.00"));
}

TEST(CommerceReview, TellsWhereTheCashiersButtonsHaveGone)
{
    ReviewDriver driver({"--ui-secondary-acceptance", "--payment-query-result=paid"});
    driver.Await(Is("phase", "Waiting"), "payment");
    // Reads the report at each call, so a click goes to where the button is now and not to where
    // it was before the payment.
    const auto button = [&](int number) { return driver.Read("payment").value("ui")["buttons"][number]; };
    // Remembers the dialog to see it deleted at the end. It has to be taken while the dialog is
    // still the modal one.
    const QPointer<QWidget> cashier = QApplication::activeModalWidget();
    ASSERT_TRUE(cashier);
    ClickOn(button(1)); // asks whether it is paid
    driver.Await(Is("phase", "Paid"), "payment");
    // The phase can change before the buttons have found their new places. Clicking without this
    // pause could use old coordinates.
    Settle();
    EXPECT_EQ(button(0)["text"], "完成");
    ClickOn(button(0));
    EXPECT_TRUE(WaitFor([&] { return !cashier; }));
}

TEST(CommerceReview, TurnsTheHistoryAfterOneFailure)
{
    ReviewDriver driver({"--ui-secondary-acceptance", "--coupon-center", "--ui-coupon-history-review",
                         "--history-records=150", "--history-fail-once"});
    driver.Await(Is("loading", false), "history");
    EXPECT_EQ(driver.Keys("", "history").join(' '),
              "processId:number handle:number width:number height:number dpi:number closed:boolean selected:number "
              "pageNumber:number renderedCount:number loading:boolean failed:boolean footerVisible:boolean "
              "feedback:text scroll:number rowIds:array historyTabs:array previous:object next:object refresh:object");
    EXPECT_EQ(driver.Keys("/historyTabs/0", "history").join(' '),
              "page:number label:text left:number top:number right:number bottom:number x:number y:number "
              "enabled:boolean");
    EXPECT_EQ(driver.Keys("/next", "history").join(' '),
              "left:number top:number right:number bottom:number x:number y:number enabled:boolean");

    ClickOn(driver.Read("history")["historyTabs"][0]);
    driver.Await(Is("renderedCount", 10), "history");
    // The newest record comes first, so the first page runs from 0150 to 0141.
    EXPECT_EQ(driver.Read("history")["rowIds"][0], "original-history-order-0150");
    ClickOn(driver.Read("history")["next"]);
    // The single failure falls on turning the page, not on the first load. The page number stays
    // at 1 and the rows are cleared, so old rows are not taken for the new page.
    driver.Await(Is("failed", true), "history");
    EXPECT_EQ(driver.Read("history")["pageNumber"], 1);
    EXPECT_EQ(driver.Read("history")["renderedCount"], 0);
    driver.Await(Is("loading", false), "history");
    ClickOn(driver.Read("history")["next"]);
    driver.Await(Is("pageNumber", 2), "history");
    // Ten rows a page: the second holds 0140 to 0131, and index 9 is its last.
    EXPECT_EQ(driver.Read("history")["rowIds"][9], "original-history-order-0131");

    ClickOn(driver.Read("history")["historyTabs"][2]);
    // The tab at index 2 is page 3; "selected" tells the page and not the index. The rows are
    // awaited separately, since they load after the tab has changed.
    driver.Await(Is("selected", 3), "history");
    driver.Await(Is("renderedCount", 10), "history");
    EXPECT_EQ(driver.Read("history")["rowIds"][0], "original-history-submission-0150");
}

TEST(CommerceReview, ReturnsToTheTaskThoughTheFirstAnswerIsLost)
{
    ReviewDriver driver({"--ui-secondary-acceptance", "--coupon-center", "--return-to-task", "--membership-fail-once"});
    AwaitShown("离线预览 · 模拟数据");
    AwaitShown("离线预览可体验用券开通。");
    ClickShown("使用 12 张券");
    ClickShown("确认用券");
    // The purchase went through although its answer was lost. The window then offers to check that
    // order instead of buying again.
    ClickShown("核对原用券订单");
    driver.Await(Is("returnedToTask", true), "membership-return");
    EXPECT_EQ(driver.Keys("", "membership-return").join(' '),
              "processId:number returnedToTask:boolean attempts:number paidOrders:number availableBalance:number");
    const QJsonObject end = driver.Read("membership-return");
    // Two attempts but one paid order: asking again must find the first purchase and not spend
    // another 12 coupons.
    EXPECT_EQ(end["attempts"], 2);
    EXPECT_EQ(end["paidOrders"], 1);
    EXPECT_EQ(end["availableBalance"], 0);
    AwaitShown("已确认原创验收付款，返回原任务重新报价。");
}

TEST(CommerceReview, TellsThatNothingWasBoughtWhenItEnds)
{
    ReviewDriver driver(
        {"--ui-secondary-acceptance", "--coupon-center", "--return-to-task", "--ui-coupon-history-review"});
    AwaitShown("使用 12 张券");
    EXPECT_TRUE(driver.Read("history")["ui"].isObject());
    // Ends the run without buying. Both reports are read after the window has closed, so they must
    // be brought up to date on the way out.
    driver.Shown().Close();
    EXPECT_EQ(driver.Read("membership-return")["returnedToTask"], false);
    EXPECT_EQ(driver.Read("history")["closed"], true);
}

TEST(CommerceReview, OffersToBuyWhatIsMissing)
{
    // Not used by name below, but it has to live until the end, since the window clicked on
    // belongs to it.
    const ReviewDriver driver({"--ui-secondary-acceptance", "--coupon-confirm", "--insufficient"});
    ClickShown("查看购买选项");
    AwaitShown("已选择购买入口；验收不会创建订单或付款。");
}

TEST(CommerceReview, EndsWithAMessageWhenASwitchIsWrong)
{
    // The two delays lie just outside the limits, one at each end. The last case shows that a
    // failure can only be asked for together with a number of records, as
    // TurnsTheHistoryAfterOneFailure does.
    const std::pair<QString, QString> cases[] = {
        {"--payment-state=lost", "Unknown original payment acceptance state."},
        {"--payment-query-result=lost", "Unknown original payment acceptance response."},
        {"--payment-query-delay-ms=10001", "Acceptance query delay must be between 0 and 10000 ms."},
        {"--payment-query-delay-ms=-1", "Acceptance query delay must be between 0 and 10000 ms."},
        {"--history-records=", "History acceptance record count must be between 0 and 1000."},
        {"--history-fail-once", "History failure requires explicit synthetic records."}};
    for (const auto& [argument, message] : cases) {
        try {
            const ReviewDriver driver({"--ui-secondary-acceptance", argument});
            // Reached only when the switches were accepted, which is a failure here: the
            // constructor has to throw.
            ADD_FAILURE() << argument.toStdString();
        } catch (const Exception& error) {
            EXPECT_EQ(error.Message(), message);
        }
    }
}

}
}
