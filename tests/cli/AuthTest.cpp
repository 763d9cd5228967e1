#include "tests/cli/CliFixture.h"

#include <pty.h>
#include <termios.h>

#include <thread>

namespace Quillmere {

namespace {

const QByteArray SignedIn = R"({"status":"authorized","session_token":"t1","user":{"id":"u1","username":"工程师"}})";

/// A terminal at which a test types.
class Terminal
{
public:
    Terminal() { openpty(&m_keys, &m_program, nullptr, nullptr, nullptr); }
    ~Terminal()
    {
        ::close(m_keys);
        ::close(m_program);
    }

    /// Types as soon as the program doesn't show it any more.
    std::jthread Type(const QByteArray& keys) const
    {
        return std::jthread([this, keys](const std::stop_token& stop) {
            while (Echoes() && !stop.stop_requested())
                std::this_thread::yield();
            EXPECT_EQ(::write(m_keys, keys.constData(), size_t(keys.size())), keys.size());
        });
    }

    bool Echoes() const
    {
        termios settings;
        tcgetattr(m_program, &settings);
        return settings.c_lflag & ECHO;
    }

    ConsoleInput Input() const { return ConsoleInput(m_program); }

private:
    int m_keys = -1;
    int m_program = -1;
};

}

TEST_F(CliFixture, SignsInAndOut)
{
    Answer = {.Body = SignedIn};
    EXPECT_EQ(Run("auth login a@b.cn --password-stdin", "pass word\r\nmore"), 0);
    EXPECT_EQ(Sent(), R"(POST /api/v1/auth/email/login {"email":"a@b.cn","password":"pass word","username":null,)"
                      R"("code":null,"purpose":null,"migration_token":null,"current_password":null})");
    EXPECT_TRUE(Output.startsWith(R"({"id":"u1","username":"工程师",)"));
    EXPECT_EQ(Session.Load(), "t1");

    Answer = {.Body = "{}"};
    EXPECT_EQ(Run("auth whoami"), 0);
    EXPECT_EQ(Sent(), "GET /api/v1/me Bearer t1");

    Answer = {.Status = 503};
    EXPECT_EQ(Run("auth logout"), 5);
    EXPECT_EQ(Session.Load(), "t1");
    Answer = {.Status = 401};
    EXPECT_EQ(Run("auth logout"), 0);
    EXPECT_EQ(Sent(), "POST /api/v1/auth/logout Bearer t1");
    EXPECT_EQ(Output, "{\"signed_out\":true}\n");
    EXPECT_TRUE(Session.Load().isNull());

    RequestCount = 0;
    EXPECT_EQ(Run("auth logout"), 0);
    EXPECT_EQ(Run("auth whoami"), 3);
    EXPECT_EQ(Error().Code, "AUTH_REQUIRED");
    EXPECT_EQ(RequestCount, 0);
}

TEST_F(CliFixture, StoresNoSessionThatTheServiceDidNotGrant)
{
    for (const char* answer : {R"({"status":"pending","session_token":"t","user":{}})",
                               R"({"status":"authorized","session_token":"","user":{}})",
                               R"({"status":"authorized","session_token":"t","user":null})"}) {
        Answer = {.Body = answer};
        EXPECT_EQ(Run("auth login a@b --password-stdin", "p"), 3);
        EXPECT_EQ(Error().Code, "LOGIN_NOT_AUTHORIZED");
    }
    EXPECT_TRUE(Session.Load().isNull());
}

TEST_F(CliFixture, TakesPasswordsFromPipes)
{
    const QByteArray longest(256, 'x');
    const std::pair<QByteArray, QString> cases[] = {
        {"", "请输入密码。"},
        {"\nsecond", "请输入密码。"},
        {longest + "x", "密码长度超出限制。"},
        {QByteArray(5000, '\x80'), "密码长度超出限制。"}, // not text
    };
    for (const auto& [input, message] : cases) {
        EXPECT_EQ(Run("auth login a@b --password-stdin", input), 2);
        EXPECT_EQ(Error().Message, message);
    }
    EXPECT_EQ(Run("auth login ab --password-stdin", "p"), 2);
    EXPECT_EQ(Error().Message, "请提供有效的邮箱地址。");
    EXPECT_EQ(Run("auth login a@b", "p"), 2);
    EXPECT_EQ(Error().Message, "请在终端输入密码，或用 --password-stdin 从受控输入读取。");
    EXPECT_EQ(RequestCount, 0);

    Answer = {.Body = SignedIn};
    EXPECT_EQ(Run("auth login a@b --password-stdin", longest + "\r\n"), 0);
    EXPECT_TRUE(Last.Body.contains('"' + longest + '"'));
    EXPECT_EQ(Run("auth login a@b --password-stdin", "p\r\r"), 0);
    EXPECT_TRUE(Last.Body.contains(R"("p\r")"));
}

TEST_F(CliFixture, TakesPasswordsFromTheTerminalWithoutShowingThem)
{
    Terminal terminal;
    const auto login = [&](const QByteArray& keys, const QString& options = "") {
        const std::jthread typing = terminal.Type(keys);
        Answer = {.Body = SignedIn};
        const int code = Run("auth login a@b" + options, terminal.Input());
        EXPECT_TRUE(terminal.Echoes());
        EXPECT_FALSE(terminal.Input().IsReady({})) << "the shell would run it";
        return code;
    };
    // Backspace, arrows, a key of the Linux console, Tab, and Backspace behind a pair.
    EXPECT_EQ(login("\x7f"
                    "a1\x7f\x1b[A\x1b[1;5C\x1bOB\x1b[[Ab\t密😀\x7f"
                    "c\r" +
                    QByteArray(10'000, 'x')), // pasted along with it
              0);
    EXPECT_TRUE(Last.Body.contains(R"("password":"ab\u5BC6c")")) << Last.Body.constData();
    EXPECT_EQ(Errors, "密码：\n");

    RequestCount = 0;
    EXPECT_EQ(login("abc\x03"), 130);
    EXPECT_EQ(Errors.count("CANCELED"), 1);
    EXPECT_EQ(login(QByteArray(257, 'x')), 2);
    EXPECT_EQ(login("", " --non-interactive"), 2);
    EXPECT_FALSE(Errors.contains("密码："));
    EXPECT_EQ(login("", " --password-stdin"), 2);
    Stop.request_stop();
    EXPECT_EQ(login(""), 130);
    EXPECT_EQ(RequestCount, 0);
}

}
