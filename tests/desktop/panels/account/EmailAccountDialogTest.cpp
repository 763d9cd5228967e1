/*
 * Runs the e-mail account dialog against a sample service within the process, mostly by keyboard:
 * signing in, registering, resetting and changing a password. Texts go into the focused field and
 * Tab leads on, so the tests depend on the order of the fields. Faults set with FailNext delay or
 * replace the next matching reply, and Await waits for the text that follows from it. The last
 * test needs no window: it checks the form's own rules, which refuse input before a request is
 * made.
 */
#include "desktop/panels/account/EmailAccountDialog.h"

#include "base/ErrorSink.h"
#include "core/LibraryClient.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"
#include "ui/Button.h"
#include "ui/TextInput.h"

#include <QApplication>
#include <QTest>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

class EmailAccountDialogTest : public testing::Test
{
protected:
    EmailAccountDialogTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        Owner.Show();
    }

    // Without a session nobody is signed in yet. With one, the dialog works on an account that is
    // already signed in.
    void Open(EmailAccountMode mode, const std::optional<QString>& session = {})
    {
        Dialog = new EmailAccountDialog(&Owner, {.Client = Client,
                                                 .Mode = mode,
                                                 .Session = session,
                                                 .SignedIn = [this](const QString& token, const AccountUser& user) {
                                                     SignedIn += user.Email;
                                                     Token = token;
                                                 }});
        Dialog->Show();
        Settle();
    }
    /// Waits until the dialog shows the text.
    void Await(const QString& text)
    {
        EXPECT_TRUE(WaitFor([&] { return Shows(text); })) << qPrintable(text) << " in\n"
                                                          << qPrintable(Describe(ListShown(Dialog)));
        Settle();
    }
    // False once the dialog is gone, so it may be asked at any time.
    bool Shows(const QString& text) const { return Dialog && Describe(ListShown(Dialog)).contains(text); }
    // Names the focused widget by its text if it is a button, else by its accessible name.
    // Something must have the focus.
    static QString Focused()
    {
        const QWidget* focused = QApplication::focusWidget();
        const auto* button = dynamic_cast<const Button*>(focused);
        return button ? button->Text() : focused->accessibleName();
    }

    const Quillmere::Deployment Deployment = Quillmere::Deployment::OfBuild();
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(Deployment);
    const std::shared_ptr<LibraryClient> Client = std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment);
    Window Owner{{.Size = {960, 700}}, new Button("主窗口")};
    // Turns null when the dialog is deleted, which is how the tests see that it has closed.
    QPointer<EmailAccountDialog> Dialog;
    QStringList SignedIn;
    QString Token;
    // Declared last and so destroyed first, while the service, the client and the window still
    // exist.
    const WorkersEnd End;
};

TEST_F(EmailAccountDialogTest, SignsInOnceByKeyboard)
{
    Open(EmailAccountMode::Login);
    Type(" lin@example.com ");
    QStringList stops;
    // There are six stops, so the seventh entry is the first field again. The seventh Tab then
    // leaves the focus on the password, where the next text goes.
    for (int i = 0; i < 7; i++) {
        stops += Focused();
        Press(Qt::Key_Tab);
    }
    EXPECT_EQ(stops, QStringList({"邮箱", "密码", "显示", "忘记密码？", "登录", "注册账号", "邮箱"}));
    Type("x");
    // Keeps the first request open for a moment, so that the second Enter and the click fall into
    // it. They must not sign in again.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "login", .Duration = 100ms});
    Press(Qt::Key_Return);
    Press(Qt::Key_Return);
    Click(*Dialog, "正在处理…");
    Await("登录成功，正在进入Tarvane…");
    EXPECT_TRUE(WaitFor([&] { return !Dialog; }));
    EXPECT_EQ(SignedIn, QStringList("lin@example.com"));
    // The token is good at the service, and the address has lost the spaces typed around it.
    EXPECT_EQ(Client->Me(Token, {}).Email, "lin@example.com");
}

TEST_F(EmailAccountDialogTest, MarksWhatTheServiceRefuses)
{
    Open(EmailAccountMode::Register);
    // The empty text only steps over a stop between the password and its repetition that takes no
    // input.
    for (const char* text : {"lin@example.com", "林工", "secret", "", "secret", "000000"}) {
        Type(text);
        Press(Qt::Key_Tab);
    }
    Click(*Dialog, "注册并登录");
    Await("验证码错误或已失效");
    EXPECT_EQ(Focused(), "邮箱验证码");
    EXPECT_TRUE(Find(*Dialog, "000000")->States() & State::Invalid);
    EXPECT_TRUE(Shows("林工"));
    EXPECT_FALSE(Shows("●")) << "passwords are typed anew";
    // Typing into the marked field takes its fault away.
    Type("1");
    EXPECT_FALSE(Shows("验证码错误或已失效"));

    Click(*Dialog, "返回登录");
    // Back at the login the focus is on the address, so one Tab leads to the password.
    Press(Qt::Key_Tab);
    Type("wrong");
    Press(Qt::Key_Return);
    Await("邮箱或密码不正确");
    EXPECT_EQ(Focused(), "密码");
    EXPECT_FALSE(Shows("invalid")) << "it may be either";
    Type("x");
    // No kind of fault is given, and the dialog reports this one as a connection error, not as a
    // refusal.
    Service->FailNext({.Path = "login"});
    Press(Qt::Key_Return);
    Await("网络连接异常，请稍后重试。");
    EXPECT_EQ(SignedIn, QStringList());
}

TEST_F(EmailAccountDialogTest, WaitsBeforeItAsksForAnotherCode)
{
    Open(EmailAccountMode::Reset);
    Click(*Dialog, "发送验证码");
    EXPECT_TRUE(Shows("请输入有效的邮箱地址。"));
    Type("lin@example.com");
    // Shortens the wait to one second for this reply alone. The next code is answered by the
    // service itself, which asks for 60.
    Service->FailNext({.What = Fault::Kind::Reply,
                       .Path = "email/code",
                       .Status = 200,
                       .Json = R"({"status":"sent","cooldown_seconds":1})"});
    Click(*Dialog, "发送验证码");
    Await("1 秒后重发");
    EXPECT_EQ(Focused(), "邮箱验证码");
    EXPECT_FALSE(Find(*Dialog, "1 秒后重发")->isEnabled());
    Await("发送验证码");
    Click(*Dialog, "发送验证码");
    Await("60 秒后重发");
}

TEST_F(EmailAccountDialogTest, ClosedItSignsNobodyInWhoWasnt)
{
    Open(EmailAccountMode::Login);
    Type("lin@example.com");
    Press(Qt::Key_Tab);
    Type("x");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "login", .Duration = 500ms});
    Press(Qt::Key_Return);
    Press(Qt::Key_Escape);
    // Outlasts the 500 ms of silence, so a late reply would have shown up by now.
    QTest::qWait(600);
    EXPECT_EQ(SignedIn, QStringList());

    // Signs in past the dialog, so Token stays empty until the dialog itself delivers one.
    const QString session =
        Client->EmailAccount("login", {.Email = "lin@example.com", .Password = "x"}, {}, {}).SessionToken;
    Open(EmailAccountMode::Change, session);
    for (const char* text : {"wrong", "secret", "", "secret"}) {
        Type(text);
        Press(Qt::Key_Tab);
    }
    Click(*Dialog, "修改密码并重新登录");
    Await("邮箱或密码不正确");
    EXPECT_EQ(Focused(), "当前密码");

    // The refusal has put the focus on the first field, so all the passwords are typed again from
    // there.
    for (const char* text : {"x", "secret", "", "secret"}) {
        Type(text);
        Press(Qt::Key_Tab);
    }
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "change", .Duration = 100ms});
    Click(*Dialog, "修改密码并重新登录");
    // Unlike a login, a password change is carried through after closing: the dialog is gone at
    // once, but the new token still arrives.
    Press(Qt::Key_Escape);
    EXPECT_FALSE(Dialog);
    EXPECT_TRUE(WaitFor([&] { return Token != ""; })) << "the old session may be good no more";
}

TEST_F(EmailAccountDialogTest, GivesASignedInAccountAnAddress)
{
    // A login with a session offers to set an address, and its way back leads to the account.
    Open(EmailAccountMode::Login, "session");
    EXPECT_TRUE(Shows("设置登录邮箱"));
    Click(*Dialog, "返回账户");
    EXPECT_FALSE(Dialog);
}

TEST(EmailAccountForm, RefusesWhatTheServiceWouldRefuse)
{
    using enum EmailAccountMode;
    const QString sixCharacters = "secret";
    const QString longest(128, 'x');
    const struct
    {
        EmailAccountMode Mode;
        // An empty Fault means that the form accepts the input.
        QString Email, Password, Confirmation, Code, Fault;
    } cases[] = {
        {Login, "a@b", "x", "", "", ""},
        {Login, "a b@c", "x", "", "", "请输入有效的邮箱地址。"},
        {Login, "ab", "x", "", "", "请输入有效的邮箱地址。"},
        {Login, "@" + QString(253, 'x'), "x", "", "", ""},
        {Login, "@" + QString(254, 'x'), "x", "", "", "请输入有效的邮箱地址。"},
        {Login, "a@b", "", "", "", "请输入密码。"},
        {Register, "a@b", "short", "short", "012345", "密码须为 6～128 个字符。"},
        {Register, "a@b", sixCharacters, sixCharacters, "012345", ""},
        {Reset, "a@b", longest, longest, "012345", ""},
        {Reset, "a@b", longest + "x", longest + "x", "012345", "密码须为 6～128 个字符。"},
        {Reset, "a@b", sixCharacters, "Secret", "012345", "两次密码输入不一致。"},
        {Migrate, "a@b", sixCharacters, sixCharacters, "12345", "请输入邮件中的 6 位数字验证码。"},
        {Migrate, "a@b", sixCharacters, sixCharacters, "12345x", "请输入邮件中的 6 位数字验证码。"},
        {Migrate, "a@b", sixCharacters, sixCharacters, "１２３４５６", "请输入邮件中的 6 位数字验证码。"},
        {Change, "", sixCharacters, sixCharacters, "", ""},
    };
    for (const auto& one : cases) {
        const auto fault = EmailAccountForm::For(one.Mode).Check(
            {.Email = one.Email, .Password = one.Password, .Code = one.Code}, one.Confirmation);
        EXPECT_EQ(fault ? fault->Message : "", one.Fault)
            << qPrintable(one.Email + " " + one.Password + " " + one.Code);
    }
}

}
}
