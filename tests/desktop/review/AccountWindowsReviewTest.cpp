/*
 * Checks the review runs that open an account window by itself: the one with a code, the email
 * forms and a preview of the account center. Each run reports to a state of its own, named by the
 * last argument of Await, Keys and Read. The tests compare the keys of that state, act on the
 * window, and wait for the report to follow. Switches choose the faults to be shown, and wrong
 * switches must stop the run before it begins.
 */
#include "base/Errors.h"
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/ui/Hands.h"

#include <QJsonArray>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(AccountQrReview, TellsEveryKeyInItsOrder)
{
    ReviewDriver driver({"--ui-account-qr-review"});
    driver.Await([](const QJsonObject& state) { return state["phase"] == "Waiting"; }, "qr");
    EXPECT_EQ(driver.Keys("", "qr").join(' '),
              "fixture:text provider:text scenario:text processId:number handle:number closed:boolean phase:text "
              "title:text width:number height:number dpi:number qrVisible:boolean refreshEnabled:boolean "
              "refreshClicks:number qrBounds:object requests:number starts:number polls:number cancels:number "
              "blocked:number credentialViolations:number completedCallbacks:number ui:object");
    EXPECT_EQ(driver.Keys("/qrBounds", "qr").join(' '), "x:number y:number width:number height:number");
    AwaitShown("本地验收图样 · 不含授权信息");
    // A new code gives up the old one: two starts and one cancel, and the click itself is counted
    // apart from them.
    ClickShown("重新获取二维码");
    driver.Await([](const QJsonObject& state) { return state["starts"] == 2 && state["cancels"] == 1; }, "qr");
    EXPECT_EQ(driver.Read("qr")["refreshClicks"], 1);
    driver.Press(Qt::Key_Escape);
    EXPECT_EQ(driver.Read("qr")["closed"], true);
}

TEST(AccountQrReview, RefusesWhatItDoesNotKnow)
{
    // Gives the message of a run that would not start. Accepted switches and errors not meant for
    // the user both give an empty text, so either makes the comparisons below fail.
    const auto refusal = [](const QStringList& switches) {
        try {
            ReviewDriver driver(QStringList("--ui-account-qr-review") + switches);
            return QString();
        } catch (const Exception& error) {
            return error.IsForUser() ? error.Message() : QString();
        }
    };
    EXPECT_EQ(refusal({"--qr-provider="}), "Unknown offline authorization provider.");
    // Scenario names are case-sensitive. "denied" is known, as the next line shows: there only its
    // combination with Quark is refused.
    EXPECT_EQ(refusal({"--qr-scenario=Denied"}), "Unknown offline authorization scenario.");
    EXPECT_EQ(refusal({"--qr-provider=quark", "--qr-scenario=denied"}),
              "The Quark fixture supports the waiting scenario only.");
}

TEST(EmailAccountReview, TellsWhetherItsUserCanReadWhatIsWrong)
{
    ReviewDriver driver({"--ui-email-acceptance", "--register", "--code-error"});
    EXPECT_EQ(driver.Shown().windowTitle(), "注册Tarvane账号 · 界面预览（不发邮件）");
    // Sending the empty form brings up field errors. They have to be there before the keys are
    // compared, because the path below goes to the first of them.
    driver.Press(Qt::Key_Return);
    driver.Await([](const QJsonObject& state) { return !state["feedback"]["fieldErrors"].toArray().isEmpty(); },
                 "email");
    EXPECT_EQ(driver.Keys("", "email").join(' '), "processId:number handle:number closed:boolean feedback:object");
    EXPECT_EQ(driver.Keys("/feedback", "email").join(' '), "notice:object fieldErrors:array focusedField:object");
    EXPECT_EQ(driver.Keys("/feedback/notice", "email").join(' '), "text:text visible:boolean fullyVisible:boolean");
    EXPECT_EQ(driver.Keys("/feedback/fieldErrors/0", "email").join(' '), "field:text text:text fullyVisible:boolean");
    EXPECT_EQ(driver.Keys("/feedback/focusedField", "email").join(' '),
              "field:text fullyVisible:boolean inputFullyVisible:boolean");

    // The entries follow the tab order of the registration form, each being left with Tab.
    for (const char* text : {"lin@example.com", "林", "secret", "", "secret", "123456"}) {
        Type(text);
        driver.Press(Qt::Key_Tab);
    }
    // The last Tab has moved the focus past the code. Going back makes Return act in that field
    // and not on whatever comes after it.
    driver.Press(Qt::Key_Backtab);
    driver.Press(Qt::Key_Return);
    driver.Await(
        [](const QJsonObject& state) { return state["feedback"]["fieldErrors"][0]["text"] == "验证码错误或已失效"; },
        "email");
    // The error text can be reported before its field has been brought into view, so this is a
    // wait of its own.
    driver.Await(
        [](const QJsonObject& state) { return state["feedback"]["focusedField"]["inputFullyVisible"] == true; },
        "email");
    const QJsonValue feedback = driver.Read("email")["feedback"];
    EXPECT_EQ(feedback["fieldErrors"][0]["fullyVisible"], true);
    // The focus must return to the field that was refused, where the user can correct it at once.
    EXPECT_EQ(feedback["focusedField"]["field"], "code");
}

TEST(EmailAccountReview, ShowsANoticeInFull)
{
    ReviewDriver driver({"--ui-email-acceptance", "--network-error", "--code-error"});
    Type("lin@example.com");
    driver.Press(Qt::Key_Tab);
    Type("secret");
    driver.Press(Qt::Key_Return);
    // Text and visibility are tested on the same state: a notice that is there but cut off does
    // not count.
    driver.Await(
        [](const QJsonObject& state) {
            const QJsonValue notice = state["feedback"]["notice"];
            return notice["text"] == "网络连接异常，请稍后重试。" && notice["fullyVisible"] == true;
        },
        "email");
    driver.Press(Qt::Key_Escape);
    // The report outlives the window and can still be read. By then the notice must no longer be
    // told as visible.
    EXPECT_EQ(driver.Read("email")["closed"], true);
    EXPECT_EQ(driver.Read("email").value("feedback")["notice"]["visible"], false);
}

TEST(AccountPreview, ShowsTheCenterWithoutAService)
{
    // The logout button serves as the sign that the center has been laid out; before that the
    // controls are not worth comparing.
    const auto isDrawn = [](const QJsonObject& state) { return state["controls"]["logout"]["visible"] == true; };
    ReviewDriver driver({"--ui-email-acceptance", "--account-preview", "--bound", "--account-probe"});
    driver.Await(isDrawn, "account-preview");
    EXPECT_EQ(driver.Keys("", "account-preview").join(' '),
              "processId:number handle:number dpi:number width:number height:number contentTop:number "
              "contentBottom:number controls:object ui:object");
    EXPECT_EQ(driver.Keys("/controls", "account-preview").join(' '),
              "baiduDetails:object quarkDetails:object baiduBind:object quarkBind:object baiduUnbind:object "
              "quarkUnbind:object coupons:object logout:object");
    EXPECT_EQ(driver.Keys("/controls/logout", "account-preview").join(' '),
              "visible:boolean enabled:boolean focused:boolean left:number top:number right:number bottom:number");
    // Unbinding is hidden until the details are opened, so that it takes two steps to get there.
    EXPECT_EQ(driver.Read("account-preview").value("controls")["baiduUnbind"]["visible"], false);
    ClickShown("详情");
    driver.Await([](const QJsonObject& state) { return state["controls"]["baiduUnbind"]["visible"] == true; },
                 "account-preview");
    AwaitShown("已使用 15 GB  ·  剩余 85 GB  ·  总容量 100 GB");

    // A second run in the same test, with both kinds of trouble at once: one authorization has
    // expired and one status cannot be read.
    ReviewDriver attention({"--ui-email-acceptance", "--account-preview", "--account-attention"});
    AwaitShown("授权已过期");
    AwaitShown("状态暂不可用");
}

}
}
