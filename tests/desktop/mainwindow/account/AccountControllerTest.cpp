#include "desktop/mainwindow/account/AccountController.h"
#include "tests/core/QuarkBinding.h"

#include "base/ErrorSink.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/account/AccountEntry.h"
#include "sampleservice/SampleService.h"
#include "tests/base/FakeHttpClient.h"
#include "tests/ui/Hands.h"
#include "ui/Panels.h"
#include "ui/Window.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

class AccountControllerTest : public testing::Test
{
protected:
    AccountControllerTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        qputenv("XDG_STATE_HOME", Folder.filePath("state").toUtf8());
        Start();
        Frame.Show();
        Settle();
    }
    ~AccountControllerTest() override { qunsetenv("XDG_STATE_HOME"); }

    /// Makes everything anew, as a new start of the program does.
    void Start()
    {
        Area.reset();
        Frame.SetContent(nullptr);
        State.reset(new MainWindowState{.Frame = Frame, .DataFolder = Folder.path(), .AccountClient = Client});
        Area = std::make_unique<AccountController>(*State);
        Frame.SetContent(new VStack({.Width = 128}, {Area->Entry()}));
    }
    void SignIn()
    {
        Type("lin@example.com");
        Press(Qt::Key_Tab);
        Type("x");
        Press(Qt::Key_Return);
        Await("普通用户");
        EXPECT_TRUE(WaitFor([&] { return Frame.isActiveWindow(); }));
        Settle();
    }
    void OpenCenter()
    {
        Click(Area->Entry());
        AwaitShown("网盘连接");
    }
    void Await(const QString& text)
    {
        EXPECT_TRUE(WaitFor([&] { return Describe(ListShown(&Frame)).contains(text); }))
            << qPrintable(text) << " in\n"
            << qPrintable(Describe(ListShown(&Frame)));
    }

    const QTemporaryDir Folder;
    const Quillmere::Deployment Deployment = Quillmere::Deployment::OfBuild();
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(Deployment);
    const std::shared_ptr<LibraryClient> Client = std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment);
    Window Frame{{.Size = {960, 600}}};
    std::unique_ptr<MainWindowState> State;
    std::unique_ptr<AccountController> Area;
};

TEST_F(AccountControllerTest, KeepsTheUserSignedInUntilTheyLeave)
{
    Click(Area->Entry());
    SignIn();
    EXPECT_TRUE(Find(Frame, "lin"));
    const QString token = State->User.Token();

    Start();
    Area->Restore();
    Area->Restore();
    Await("lin");
    EXPECT_EQ(State->User.Token(), token);

    bool isSharing = true;
    State->Work.Add(
        {.IsRunning = [&] { return isSharing; }, .SignOutRefusal = "分享链接仍在创建，请等待结果后再退出登录。"});
    OpenCenter();
    ClickShown("退出登录");
    AwaitShown("分享链接仍在创建，请等待结果后再退出登录。");
    isSharing = false;
    for (const char* path : {"logout", "/me"})
        Service->FailNext({.Path = path});
    ClickShown("退出登录");
    AwaitShown("退出失败，请检查网络后重试。");
    AwaitEnabled("刷新账户");
    AwaitShown("退出失败，请检查网络后重试。");
    EXPECT_TRUE(State->User.IsSignedIn());
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "logout", .Duration = 50ms});
    ClickShown("退出登录");
    State->User.EndIfRefused(std::make_exception_ptr(LibraryException("HTTP_401", "")), token); // another request's
    State->User.SignInWanted();
    EXPECT_TRUE(WaitFor([&] { return !State->User.User(); })) << "the user has left";
    AwaitShown("已退出登录。");
    ClickShown("重新登录");
    AwaitShown("登录Tarvane");
    Press(Qt::Key_Escape);
    Await("登录账户");

    Start();
    Area->Restore();
    QTest::qWait(50);
    EXPECT_FALSE(State->User.IsSignedIn());
}

TEST_F(AccountControllerTest, LeavesNoCookiesToTheNextUser)
{
    const auto http = std::make_shared<FakeHttpClient>([](const HttpRequest&) { return FakeReply(); });
    State->Client = std::make_shared<LibraryClient>(HttpClients{http, http, http, http}, Deployment);
    State->User.SignIn("t", {.Id = "a"});
    EXPECT_TRUE(http->HasCookies);
    State->User.Expire({.Id = "a"});
    EXPECT_FALSE(http->HasCookies);
}

TEST_F(AccountControllerTest, ShowsNoNoticeToTheNextUser)
{
    State->User.SignIn("t", {.Id = "a"});
    State->NotifyFailure("分享需要提取码。");
    State->User.Expire({.Id = "a"});
    State->User.SignIn("u", {.Id = "a"});
    EXPECT_TRUE(State->Notices.IsShown());
    State->User.SignIn("v", {.Id = "b"});
    EXPECT_FALSE(State->Notices.IsShown());
}

TEST_F(AccountControllerTest, KnowsTheUserOfAnExpiredSession)
{
    const LoginSession lastRun(Folder.path());
    const KeptLogin login{"expired", AccountUser{.Id = "a", .Email = "lin@example.com"}};
    lastRun.Keep(login);
    lastRun.Write();
    const auto kept = [this] { return LoginSession(Folder.path()).Load(); };
    Service->FailNext({.Path = "me"});
    Area->Restore();
    QTest::qWait(50);
    EXPECT_EQ(kept(), login) << "it may still be good";
    Area->Restore();
    EXPECT_TRUE(WaitFor([&] { return kept()->Token.isEmpty(); }));

    Start(); // on another day
    Area->Restore();
    Click(Area->Entry());
    const auto shown = [] { return Describe(ListShown(QApplication::activeWindow())); };
    EXPECT_TRUE(shown().contains("登录已过期，请重新登录。"));
    EXPECT_TRUE(shown().contains("lin@example.com"));
    Type("x"); // the password
    Press(Qt::Key_Return);
    Await("普通用户");
    EXPECT_TRUE(WaitFor([&] { return kept()->Token == State->User.Token(); }));
}

TEST_F(AccountControllerTest, LeavesTheSignInToWhoHasBegunIt)
{
    for (const bool hasBegun : {false, true}) {
        Click(Area->Entry());
        AwaitShown("登录Tarvane");
        if (hasBegun)
            Type("lin");
        State->User.SignIn("kept", {.Id = "a"}); // as soon as the service has answered
        Settle();
        EXPECT_EQ(QApplication::activeModalWidget() != nullptr, hasBegun);
        State->User.SignOut();
    }
    SignIn();
    EXPECT_EQ(State->User.User()->Email, "linlin@example.com");
}

TEST_F(AccountControllerTest, GoesOnWithWhatWaitedForTheSignIn)
{
    QStringList done;
    State->User.AskToSignIn(Account::Wish::Download, [&] { done += "first"; });
    Settle();
    Press(Qt::Key_Escape);
    State->User.AskToSignIn(Account::Wish::Download, [&] { done += "second"; });
    State->User.AskToSignIn(Account::Wish::Favorite, [&] { done += "favourite"; });
    Settle();
    SignIn();
    EXPECT_EQ(done, QStringList({"favourite", "second"}));
}

TEST_F(AccountControllerTest, SignsInWhoHasNothingButABaiduDrive)
{
    QStringList done;
    State->User.AskToSignIn(Account::Wish::Download, [&] { done += State->User.User()->Email; });
    ClickShown("原百度账号登录");
    AwaitShown("等待扫码并确认授权");
    EXPECT_TRUE(done.isEmpty());
    Service->FailNext({.What = Fault::Kind::Reply,
                       .Path = "device/poll",
                       .Status = 200,
                       .Json = R"({"status":"authorized","session_token":"s","user":{"id":"a","email":"none"}})"});
    EXPECT_TRUE(WaitFor([&] { return !done.isEmpty(); }));
    EXPECT_EQ(done, QStringList("none"));
}

TEST_F(AccountControllerTest, StaysSignedInWhenTheSessionCantBeKept)
{
    ASSERT_TRUE(QDir(Folder.path()).mkpath("session.dat/in the way"));
    Click(Area->Entry());
    SignIn();
    EXPECT_TRUE(WaitFor([&] { return State->Status.Get() == "登录成功；本机无法保存登录状态"; }));
}

TEST_F(AccountControllerTest, ShowsEachPartOfTheAccountByItself)
{
    Click(Area->Entry());
    SignIn();
    for (const char* path : {"coupons", "quark/account"})
        Service->FailNext({.Path = path});
    OpenCenter();
    AwaitShown("状态暂不可用");
    AwaitShown("权益暂时无法读取，请刷新。");
    AwaitShown("已连接");     // the Baidu drive
    AwaitEnabled("刷新账户"); // or the next failure meets a call of this reading
    Service->FailNext(
        {.What = Fault::Kind::Reply, .Path = "me/storage", .Status = 409, .Code = "BAIDU_REAUTH_REQUIRED"});
    ClickShown("刷新账户");
    AwaitShown("12 张");
    AwaitShown("授权已过期");
    AwaitShown("未连接"); // the Quark drive
    AwaitEnabled("刷新账户");
    Service->FailNext({.Path = "/me"});
    ClickShown("刷新账户");
    AwaitShown("账户信息暂不可用，请刷新。");

    Service->FailNext({.What = Fault::Kind::Reply, .Path = "/me", .Status = 401});
    ClickShown("刷新账户");
    AwaitShown("登录已过期，请重新登录。");
    ClickShown("重新登录");
    AwaitShown("lin@example.com");
    Press(Qt::Key_Escape);
}

TEST_F(AccountControllerTest, UnbindsDrivesAndTakesChangedAccounts)
{
    Click(Area->Entry());
    SignIn();
    const QString token = State->User.Token();
    BindQuark(Client->Requests(), token);
    QStringList changed;
    State->User.DriveChanged += [&](const QString& drive) { changed += drive; };
    OpenCenter();
    AwaitShown("12 张");
    const auto unbind = [](const char* drive) {
        const Element* details = nullptr; // the button after the drive's name
        EXPECT_TRUE(WaitFor([&] {
            const std::vector<ShownElement> shown = ListShown(QApplication::activeWindow());
            auto row = std::ranges::find(shown, drive, &ShownElement::Text);
            row = std::find_if(row, shown.end(), [](const ShownElement& each) { return each.Text == "详情"; });
            details = row == shown.end() ? nullptr : row->Source;
            return details && details->isEnabled();
        }));
        Click(details);
        ClickShown("解绑" + QString(drive));
        AwaitShown("确认解绑");
    };
    unbind("夸克网盘");
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "unbind", .Status = 200, .Json = R"({"status":"bound"})"});
    ClickShown("确认解绑");
    AwaitShown("解绑结果待确认，请刷新账户后再试。");
    Press(Qt::Key_Escape);
    AwaitShown("12 张");
    ClickShown("解绑夸克网盘");
    AwaitShown("核验旧操作");
    Press(Qt::Key_Escape);
    AwaitShown("12 张");
    ClickShown("收起");

    unbind("百度网盘");
    Service->FailNext({.Path = "baidu/unbind"});
    ClickShown("确认解绑");
    AwaitShown("解绑结果待确认，请刷新账户后再试。");
    Client->UnbindBaidu(token); // so it was
    Press(Qt::Key_Escape);
    EXPECT_TRUE(WaitFor([&] { return !State->User.User()->BaiduBound; }));
    EXPECT_EQ(changed, QStringList({"quark", "baidu"})) << "though nobody knows yet";
    AwaitEnabled("刷新账户");
    Service->FailNext({.Path = "/me"});
    ClickShown("刷新账户");
    AwaitShown("账户信息暂不可用，请刷新。");
    ClickShown("刷新账户");
    AwaitShown("12 张");
    AwaitEnabled("刷新账户");
    EXPECT_FALSE(Describe(ListShown(QApplication::activeWindow())).contains("状态暂不可用"));

    const auto changePassword = [] {
        ClickShown("修改密码");
        for (const char* text : {"x", "secret", "", "secret"}) {
            Type(text);
            Press(Qt::Key_Tab);
        }
        ClickShown("修改密码并重新登录");
    };
    // The window closes while the password is being changed.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "change", .Duration = 50ms});
    changePassword();
    Press(Qt::Key_Escape);
    EXPECT_TRUE(WaitFor([&] { return State->User.Token() != token; }));
    EXPECT_TRUE(State->User.IsSignedIn());
    AwaitShown("12 张");
    AwaitEnabled("刷新账户");
    Client->LogOut(State->User.Token(), {}); // by a new password on another computer
    changePassword();
    AwaitShown("请先登录后重试");
    Press(Qt::Key_Escape);
    AwaitShown("登录已过期，请重新登录。");
    Press(Qt::Key_Escape);
}

TEST_F(AccountControllerTest, GoesOnOnceTheBaiduDriveIsAuthorised)
{
    Click(Area->Entry());
    SignIn();
    QStringList done;
    State->User.AskForBaidu(Account::Wish::Download, [&] { done += "without"; });
    AwaitShown("等待扫码并确认授权");
    Press(Qt::Key_Escape);
    State->User.AskForBaidu(Account::Wish::Download, [&] { done += "download"; });
    AwaitShown("等待扫码并确认授权");
    Service->FailNext({.What = Fault::Kind::Reply,
                       .Path = "baidu/auth/poll",
                       .Status = 200,
                       .Json = R"({"status":"authorized","session_token":"new","user":{"id":")" +
                               State->User.User()->Id.toLatin1() + R"("}})"});
    AwaitShown("授权成功");
    EXPECT_EQ(State->User.Token(), "new");
    EXPECT_TRUE(WaitFor([&] { return !done.isEmpty(); }));
    EXPECT_EQ(done, QStringList("download"));
}

TEST_F(AccountControllerTest, ShowsTheUsersPictureFromTheDiskToo)
{
    const auto picture = [this] { return Area->Entry()->grab().toImage().pixelColor(12, 14); };
    const QColor symbol = picture();
    Click(Area->Entry());
    Service->FailNext({.Path = "avatar"});
    SignIn();
    EXPECT_EQ(picture(), symbol);
    OpenCenter();
    AwaitShown("12 张"); // the account has been read again
    Press(Qt::Key_Escape);
    EXPECT_TRUE(WaitFor([&] { return picture() != symbol; }));
    const QColor shown = picture();

    Start();
    for (int i = 0; i < 2; i++)
        Service->FailNext({.Path = "avatar"});
    Area->Restore();
    EXPECT_TRUE(WaitFor([&] { return picture() == shown; }));
    State->User.SignOut();
    Settle();
    EXPECT_EQ(picture(), symbol);
}

TEST(LoginSession, ReadsOnlyWhatItWrote)
{
    const QTemporaryDir folder;
    qputenv("XDG_STATE_HOME", folder.filePath("state").toUtf8());
    const auto write = [&](const std::optional<KeptLogin>& login) {
        const LoginSession session(folder.filePath("data"));
        session.Keep(login);
        session.Write();
    };
    const auto read = [&] { return LoginSession(folder.filePath("data")).Load(); };
    EXPECT_FALSE(read());
    write({});
    for (const char* token : {"first", "token 令牌", ""}) {
        const KeptLogin login{token, AccountUser{.Id = "a"}};
        write(login);
        EXPECT_EQ(read(), login);
    }
    QFile file(folder.filePath("data/session.dat"));
    ASSERT_TRUE(file.open(QIODevice::Append));
    file.write("x");
    file.close();
    EXPECT_FALSE(read());
    qunsetenv("XDG_STATE_HOME");
}

TEST(AccountEntry, TellsRoleAndMembership)
{
    const struct
    {
        const char* Badge; // null when nobody is signed in
        std::optional<bool> IsMember;
        const char* State;
        const char* ToolTip;
        const char* NarrowToolTip;
    } cases[] = {
        {nullptr, {}, "登录账户", "", "登录Tarvane"},
        {"user", {}, "已登录", "", "账户中心"},
        {"user", false, "普通用户", "", "账户中心"},
        {"user", true, "普通用户", "Tarvane会员", "Tarvane会员 · 账户中心"},
        {"admin", false, "普通用户", "管理员", "管理员 · 账户中心"},
        {"super_admin", true, "普通用户", "超级管理员 · Tarvane会员", "超级管理员 · Tarvane会员 · 账户中心"},
    };
    for (const auto& one : cases) {
        const auto user = one.Badge ? std::optional(AccountUser{.Username = "林工", .Badge = one.Badge}) : std::nullopt;
        const AccountSummary account{.User = user, .IsMember = one.IsMember};
        EXPECT_EQ(account.State(), one.State);
        EXPECT_EQ(account.ToolTip(false), one.ToolTip);
        EXPECT_EQ(account.ToolTip(true), one.NarrowToolTip);
    }
}

}
}
