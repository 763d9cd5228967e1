/*
 * Drives the login dialog from code to code by keyboard alone. Two tests put a scripted flow
 * behind the dialog: its log tells in which order codes were started and cancelled, and its phase
 * decides what the next poll answers. The last test goes through a sample service instead, up to
 * the form that gives an old account an email address.
 */
#include "desktop/panels/account/LoginDialog.h"

#include "core/LibraryClient.h"
#include "sampleservice/QrCode.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"
#include "ui/Button.h"

#include <QApplication>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

/// The phone answers when the test says so.
class FakeFlow : public LoginFlow
{
public:
    FakeFlow() : LoginFlow(SystemClock) {}

    QStringList Log() const
    {
        const std::scoped_lock lock(m_mutex);
        return m_log;
    }

    // Atomic because a test changes it while the dialog may be polling; the change counts from the
    // next answer of Ask.
    std::atomic<LoginPhase> Phone = LoginPhase::Waiting;

private:
    Code Start() const override
    {
        Add("start");
        return {.FlowId = "f", .Png = Sample::MakeQrPng("link"), .ExpiresIn = 300s, .Interval = 0s};
    }
    Answer Ask(const QString&, std::stop_token stop) override
    {
        // Start sets an interval of zero, so this short wait keeps polling from spinning. The stop
        // token can end it early.
        SystemClock.Wait(5ms, stop);
        return {.Phase = Phone};
    }
    void Cancel(const QString&) const override { Add("cancel"); }
    void Add(const char* what) const
    {
        const std::scoped_lock lock(m_mutex);
        m_log += what;
    }

    mutable std::mutex m_mutex;
    mutable QStringList m_log;
};

class LoginDialogTest : public testing::Test
{
protected:
    LoginDialogTest() { Owner.Show(); }

    void Open()
    {
        Dialog = new LoginDialog(
            &Owner, {.Texts = LoginTexts::Quark, .Flow = Flow, .Left = User.get_token(), .Authorized = [this] {
                         Authorized++;
                     }});
        Dialog->Show();
    }
    Window Owner{{.Size = {960, 700}}, new Button("主窗口")};
    const std::shared_ptr<FakeFlow> Flow = std::make_shared<FakeFlow>();
    std::stop_source User;
    // Turns null once the dialog is deleted, which is how a test sees that a finished dialog has
    // gone.
    QPointer<LoginDialog> Dialog;
    int Authorized = 0;
};

TEST_F(LoginDialogTest, ShowsOneCodeAtATimeUntilThePhoneConfirms)
{
    Open();
    AwaitShown("等待扫码并确认授权");
    Press(Qt::Key_Return); // the button for another code
    AwaitShown("等待扫码并确认授权");
    EXPECT_EQ(Flow->Log(), QStringList({"start", "cancel", "start"}));
    Flow->Phone = LoginPhase::Denied;
    AwaitShown("可重新获取二维码，再次发起授权。");
    // Set before Return asks for a new code, so that code is confirmed at its first poll. The
    // denied code gets a cancel in the log, the confirmed one does not: the log ends with "start".
    Flow->Phone = LoginPhase::Authorized;
    Press(Qt::Key_Return);
    AwaitShown("授权已完成");
    EXPECT_FALSE(Find(*Dialog, "重新获取二维码")->isEnabled());
    EXPECT_TRUE(WaitFor([&] { return !Dialog; }));
    EXPECT_EQ(Authorized, 1);
    EXPECT_EQ(Flow->Log(), QStringList({"start", "cancel", "start", "cancel", "start"}));
}

TEST_F(LoginDialogTest, GivesItsCodeUpWithItsUser)
{
    Open();
    AwaitShown("等待扫码并确认授权");
    User.request_stop();
    AwaitShown("Tarvane账号已改变，请关闭弹窗后重新绑定。");
    EXPECT_FALSE(Find(*Dialog, "重新获取二维码")->isEnabled());
    EXPECT_EQ(Flow->Log(), QStringList({"start", "cancel"}));

    // A stop source that was asked to stop stays so. It needs replacing before Open takes its
    // token, or the second dialog would begin with a user who has already gone.
    User = {};
    Press(Qt::Key_Escape);
    Open();
    AwaitShown("等待扫码并确认授权");
    Press(Qt::Key_Escape);
    // Two dialogs with a start and a cancel each make four entries. Closing the dialog has to
    // cancel a code that still waits.
    EXPECT_TRUE(WaitFor([&] { return Flow->Log().size() == 4; }));
    EXPECT_EQ(Authorized, 0);
}

TEST_F(LoginDialogTest, GivesOldAccountsAnAddress)
{
    const Deployment deployment = Deployment::OfBuild();
    const auto service = std::make_shared<SampleService>(deployment);
    QString signedIn;
    Spawn(&Owner, SignInWithBaidu(&Owner, std::make_shared<LibraryClient>(service->ConnectAll(), deployment),
                                  [&](const QString&, const AccountUser& user) { signedIn = user.Email; }));
    AwaitShown("等待扫码并确认授权");
    EXPECT_EQ(QApplication::activeWindow()->windowTitle(), "迁移原百度账号");
    // Turns the next poll into a normal reply that demands migration, which leads from the code to
    // the address form.
    service->FailNext({.What = Fault::Kind::Reply,
                       .Path = "device/poll",
                       .Status = 200,
                       .Json = R"({"status":"migration_required","migration_token":"m"})"});
    AwaitShown("设置登录邮箱");
    // Each entry is followed by Tab, so the list must keep the form's tab order.
    for (const char* text : {"lin@example.com", "secret", "", "secret", "123456"}) {
        Type(text);
        Press(Qt::Key_Tab);
    }
    Press(Qt::Key_Return); // asks for another code
    AwaitShown("邮件请求已受理");
    Press(Qt::Key_Return);
    EXPECT_TRUE(WaitFor([&] { return signedIn == "lin@example.com"; }));
}

}
}
