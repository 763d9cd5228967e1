#include "desktop/mainwindow/account/AccountController.h"

#include "base/ErrorSink.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/account/AccountEntry.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"
#include "ui/Panels.h"
#include "ui/Prompts.h"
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

    /// As after a new start of the program.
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
        EXPECT_TRUE(QTest::qWaitFor([&] { return Frame.isActiveWindow(); }));
        Settle();
    }
    void Await(const QString& text)
    {
        EXPECT_TRUE(QTest::qWaitFor([&] { return Describe(ListShown(&Frame)).contains(text); }))
            << qPrintable(text) << " in\n"
            << qPrintable(Describe(ListShown(&Frame)));
    }

    const QTemporaryDir Folder;
    const Deployment Partners = Deployment::OfBuild();
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(Partners);
    const std::shared_ptr<LibraryClient> Client = std::make_shared<LibraryClient>(Service->ConnectAll(), Partners);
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

    PresetAnswers answers;
    answers.Menus = {1, 1, 1};
    bool isSharing = true;
    State->Work.Add(
        {.IsRunning = [&] { return isSharing; }, .SignOutRefusal = "分享链接仍在创建，请等待结果后再退出登录。"});
    Click(Area->Entry());
    EXPECT_EQ(State->Notices.Current().Text, "分享链接仍在创建，请等待结果后再退出登录。");
    isSharing = false;
    Service->FailNext({.Path = "logout"});
    Click(Area->Entry());
    EXPECT_TRUE(QTest::qWaitFor([&] { return State->Notices.Current().Text == "退出失败，请检查网络后重试。"; }));
    EXPECT_TRUE(State->User.IsSignedIn());
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "logout", .Duration = 50ms});
    Click(Area->Entry());
    State->User.EndIfRefused(std::make_exception_ptr(LibraryException("HTTP_401", "")), token); // another request's
    EXPECT_TRUE(QTest::qWaitFor([&] { return !State->User.User(); })) << "the user has left";
    Await("登录账户");

    Start();
    Area->Restore();
    QTest::qWait(50);
    EXPECT_FALSE(State->User.IsSignedIn());
}

TEST_F(AccountControllerTest, KnowsTheUserOfAnExpiredSession)
{
    const LoginSession kept(Folder.path());
    const KeptLogin login{"expired", AccountUser{.Id = "a", .Email = "lin@example.com"}};
    kept.Save(login);
    Service->FailNext({.Path = "me"});
    Area->Restore();
    QTest::qWait(50);
    EXPECT_EQ(kept.Load(), login) << "it may still be good";
    Area->Restore();
    EXPECT_TRUE(QTest::qWaitFor([&] { return kept.Load()->Token.isEmpty(); }));

    Start(); // on another day
    Area->Restore();
    Click(Area->Entry());
    const auto shown = [] { return Describe(ListShown(QApplication::activeWindow())); };
    EXPECT_TRUE(shown().contains("登录已过期，请重新登录。"));
    EXPECT_TRUE(shown().contains("lin@example.com"));
    Type("x"); // the password
    Press(Qt::Key_Return);
    Await("普通用户");
    EXPECT_EQ(kept.Load()->Token, State->User.Token());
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

TEST_F(AccountControllerTest, StaysSignedInWhenTheSessionCantBeKept)
{
    ASSERT_TRUE(QDir(Folder.path()).mkpath("session.dat/in the way"));
    Click(Area->Entry());
    SignIn();
    EXPECT_EQ(State->Status.Get(), "登录成功；本机无法保存登录状态");
}

TEST(LoginSession, ReadsOnlyWhatItWrote)
{
    const QTemporaryDir folder;
    qputenv("XDG_STATE_HOME", folder.filePath("state").toUtf8());
    const LoginSession session(folder.filePath("data"));
    EXPECT_FALSE(session.Load());
    session.Clear();
    for (const char* token : {"first", "token 令牌", ""}) {
        const KeptLogin login{token, AccountUser{.Id = "a"}};
        session.Save(login);
        EXPECT_EQ(session.Load(), login);
    }
    QFile file(folder.filePath("data/session.dat"));
    ASSERT_TRUE(file.open(QIODevice::Append));
    file.write("x");
    file.close();
    EXPECT_FALSE(session.Load());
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
