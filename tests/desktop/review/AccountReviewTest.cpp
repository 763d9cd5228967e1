/*
 * Runs the main window in its review modes and checks the account part of the state it reports.
 * Tests act through keys and through clicks at coordinates taken from that state, then wait until
 * the state shows the result. The switches given to the driver decide whether an account fixture
 * stands behind the window and which role its user has. The last test needs no window and asks the
 * fixture for news directly.
 */
#include "base/Files.h"
#include "core/LibraryClient.h"
#include "core/service/News.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/fixtures/AccountFixture.h"
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/ui/Hands.h"
#include "ui/Element.h"

#include <QJsonArray>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

/// Drives the main window, where a user is signed in from the beginning.
class AccountDriver : public ReviewDriver
{
public:
    AccountDriver() : ReviewDriver({"--ui-test", "--ui-test-account", "--ui-test-badge=user"}) {}

    QJsonObject Account() const { return Read()["account"].toObject(); }
    void AwaitAccount(const char* key, const QJsonValue& value)
    {
        // State follows an action with a delay, so a change is waited for here, while values that
        // came with it can be compared at once.
        Await([&](const QJsonObject& state) { return state["account"][key] == value; });
    }

    /// Opens the account center, and waits until it has read what it shows.
    void OpenCenter()
    {
        AwaitAccount("loggedIn", true);
        ClickAt(Account()["entryX"].toDouble(), Account()["entryY"].toDouble());
        AwaitAccount("phase", "Ready");
    }
    // The buttons are read anew for each click, since their places and number depend on what is
    // open.
    void ClickButton(const char* name) { Click(Account()["buttons"].toArray(), name); }
};

// Keys that the account state has whether or not a window is open; those of the window stand
// between them and the counters. The blank at the end is needed, as the parts are simply joined.
constexpr char Common[] = "open:boolean loggedIn:boolean needsAuthorization:boolean entryText:text entryX:number "
                          "entryY:number version:number ";
constexpr char Counters[] = "requests:number starts:number polls:number cancels:number canceledRequests:number "
                            "meRequests:number spaceRequests:number logoutRequests:number completedCallbacks:number "
                            "blocked:number credentialViolations:number";

// Compares names, types and order as one string, so adding, moving or retyping a key in the state
// means changing the text here. Three states are covered: nothing open, the login window, and the
// account center.
TEST(AccountReview, TellsEveryKeyInItsOrder)
{
    AccountDriver driver;
    const auto keys = [&] { return driver.Keys("/account").join(' ').toStdString(); };
    EXPECT_EQ(keys(), std::string(Common) + "buttons:array " + Counters);

    driver.Press(Qt::Key_F4);
    driver.AwaitAccount("phase", "Waiting");
    EXPECT_EQ(keys(), std::string(Common) +
                          "handle:number width:number height:number dpi:number buttons:array kind:text phase:text "
                          "message:text qrVisible:boolean qrWidth:number qrHeight:number " +
                          Counters);
    EXPECT_EQ(driver.Keys("/account/buttons/0").join(' '),
              "name:text enabled:boolean x:number y:number left:number right:number bottom:number focused:boolean");
    driver.Press(Qt::Key_Escape);

    driver.OpenCenter();
    EXPECT_EQ(keys(), std::string(Common) +
                          "handle:number width:number height:number dpi:number buttons:array nameX:number "
                          "nameY:number kind:text phase:text username:text baiduName:text used:text free:text "
                          "total:text message:text showStorage:boolean progressVisible:boolean percent:number " +
                          Counters);
    const QJsonObject end = driver.Account();
    EXPECT_EQ(end["percent"], 25);
    // The one cancel comes from pressing Escape while the login window was waiting with its code.
    EXPECT_EQ(end["cancels"], 1);
    EXPECT_EQ(end["blocked"], 0);
    EXPECT_EQ(end["credentialViolations"], 0);
}

TEST(AccountReview, ChangesUsersAndSignsThemOut)
{
    AccountDriver driver;
    driver.OpenCenter();
    driver.Press(Qt::Key_F8);
    driver.AwaitAccount("username", "原创验收账户B");
    // Changing the user raises the version but does not count as a completed sign-in, hence no
    // callback.
    EXPECT_EQ(driver.Account()["version"], 2);
    EXPECT_EQ(driver.Account()["completedCallbacks"], 0);
    // The new name can be there before the rest has been read. Going on earlier could click a
    // button of a center that is still loading.
    driver.AwaitAccount("phase", "Ready");

    // After this key the logout fails; after F1 and a refresh it succeeds. Both attempts reach the
    // fixture, which is why two logout requests are expected. With the performance switch the same
    // key opens the center instead, see OpensTheCenterAtOnceToMeasureIt.
    driver.Press(Qt::Key_F9);
    driver.ClickButton("logout");
    driver.AwaitAccount("phase", "LogoutFailed");
    driver.Press(Qt::Key_F1);
    driver.ClickButton("refresh");
    driver.AwaitAccount("phase", "Ready");
    driver.ClickButton("logout");
    driver.AwaitAccount("phase", "LoggedOut");
    EXPECT_EQ(driver.Account()["logoutRequests"], 2);
    EXPECT_EQ(driver.Account()["entryText"], "未登录");
}

// Takes the base driver, so that it serves runs with an account fixture and runs without one. It
// ends with the form being sent; what comes of that is for the caller to await.
void SignInByEmail(ReviewDriver& driver)
{
    const QJsonObject account = driver.Read()["account"].toObject();
    driver.ClickAt(account["entryX"].toDouble(), account["entryY"].toDouble());
    // Typing must wait for the login window, or the text would go to the main window.
    driver.Await([](const QJsonObject& state) { return state["account"]["kind"] == "login"; });
    // The form can be filled in while the code beside it is still being loaded.
    EXPECT_EQ(driver.Read().value("account")["phase"], "Loading");
    Type("lin@example.com");
    driver.Press(Qt::Key_Tab);
    Type("secret");
    driver.Press(Qt::Key_Return);
}

TEST(AccountReview, CountsASignInByEmail)
{
    ReviewDriver driver({"--ui-test", "--ui-test-account"});
    SignInByEmail(driver);
    driver.Await([](const QJsonObject& state) { return state["account"]["completedCallbacks"] == 1; });
}

// Without the account switch the same steps must end in a message and not in a request to a real
// service.
TEST(AccountReview, SignsNobodyInWithoutAService)
{
    ReviewDriver driver({"--ui-test"});
    SignInByEmail(driver);
    AwaitShown("离线验收模式不连接真实账号服务。");
}

TEST(AccountReview, OffersNoSignInWhereOnlyReadingIsAllowed)
{
    ReviewDriver driver({"--ui-readonly-review"});
    const QJsonObject account = driver.Read()["account"].toObject();
    driver.ClickAt(account["entryX"].toDouble(), account["entryY"].toDouble());
    // Nothing is expected to open, so there is no state to await. The report and the active window
    // are compared instead: a login window would have taken the focus from the main one.
    EXPECT_EQ(driver.Read().value("account")["open"], false);
    EXPECT_TRUE(driver.Shown().isActiveWindow());
}

TEST(AccountReview, OpensTheCenterAtOnceToMeasureIt)
{
    ReviewDriver driver({"--ui-test", "--ui-test-account", "--ui-account-performance"});
    driver.Press(Qt::Key_F9);
    driver.Await([](const QJsonObject& state) { return state["account"]["phase"] == "Ready"; });
    // Here the center is reached by one key, without a click on the entry, and its kind tells it
    // from the login window.
    EXPECT_EQ(driver.Read().value("account")["kind"], "profile");
}

TEST(AccountReview, ShowsTheBadgesOfEachRole)
{
    // Role and membership are told separately, the role first. An expired membership leaves the
    // same text as a plain user, and "other" ends up as nobody signed in.
    constexpr std::pair<const char*, const char*> roles[] = {
        {"user", "账户中心"},
        {"admin", "管理员 · 账户中心"},
        {"member", "Tarvane会员 · 账户中心"},
        {"super_admin", "超级管理员 · 账户中心"},
        {"admin_member", "管理员 · Tarvane会员 · 账户中心"},
        {"expired_member", "账户中心"},
        {"super_admin_member", "超级管理员 · Tarvane会员 · 账户中心"},
        {"other", "登录Tarvane"}};
    for (const auto& [role, toolTip] : roles) {
        // The role is a switch of the run, so each one needs a window of its own. The entry found
        // below belongs to that window and must not be used after it.
        ReviewDriver driver({"--ui-test", "--ui-test-account", QString("--ui-test-badge=") + role});
        const Element* entry = FindElement(driver.Shown(), "accountEntry");
        EXPECT_TRUE(WaitFor([&] { return entry->ToolTipText() == toolTip; }))
            << role << ": " << entry->ToolTipText().toStdString();
    }
}

TEST(AccountReview, ShowsNewsFromAFile)
{
    // Builds a new fixture for each reading, so the second one meets the variable that was set in
    // between.
    const auto read = [] { return std::make_shared<AccountFixture>(false)->Connect()->StandardUpdates({}, {}); };
    EXPECT_TRUE(read().Stale);
    const QTemporaryDir folder;
    ReplaceFile(folder.filePath("news.json"), R"({"items":[{"title":"a"}],"total":1})");
    qputenv("TARVANE_STANDARD_UPDATES_REVIEW_FILE", folder.filePath("news.json").toUtf8());
    EXPECT_EQ(read().Items.size(), 1u);
    // The folder is deleted at the end of the test, and the variable would lead later tests of
    // this process to a file that is gone.
    qunsetenv("TARVANE_STANDARD_UPDATES_REVIEW_FILE");
}

}
}
