/*
 * Plays scripted answers of the service to the login flows of Baidu and Quark and checks what the
 * user is told, and when. Run stores the script, lets a flow run to its end and returns one line
 * for each state. The fake client takes the next answer for each request, except that requests to
 * cancel are just counted. Replies, Asked and Cancelled are shared between the two, so Run resets
 * them first.
 */
#include "core/baidu/BaiduLoginFlow.h"
#include "core/quark/QuarkBindingFlow.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

namespace {

using namespace std::chrono_literals;
using enum LoginPhase;

const QByteArray Png("\x89PNG\r\n\x1a\n");
const QByteArray PngText = Png.toBase64();

QByteArray Start(int expiresIn, int interval, const QByteArray& code = PngText, const QByteArray& status = "pending")
{
    return R"({"flow_id":"f","status":")" + status + R"(","qr_png_base64":")" + code + R"(","expires_in":)" +
           QByteArray::number(expiresIn) + R"(,"interval":)" + QByteArray::number(interval) + "}";
}

}

/// The service gives the answers in their order, the last one again and again.
class LoginFlowTest : public ServiceFixture
{
protected:
    struct Reply
    {
        QByteArray Body; // empty: the connection breaks
        int Status = 200;
    };

    /// What the user sees, and after how many seconds.
    QStringList Run(LoginFlow& flow, std::vector<Reply> replies)
    {
        Replies = std::move(replies);
        Asked = Cancelled = 0;
        QStringList seen;
        QByteArray codes;
        const DateTime start = Time.Time;
        const auto tell = [&](const LoginState& state) {
            // The request to cancel may go out only after the last state was told, or the user
            // would be kept waiting by it.
            EXPECT_EQ(Cancelled, 0) << "the user needn't wait for that";
            codes += state.Code;
            // "5 6" followed by a text means: five seconds after the start, phase 6, with that
            // text as the detail. The seconds are those of the test's clock.
            seen += QString("%1 %2%3").arg((Time.Time - start) / 1s).arg(int(state.Phase)).arg(state.Detail);
        };
        flow.Run(tell, {});
        // With n states there must be n - 1 codes, so a flow that fails at once, with a single
        // state, shows none.
        EXPECT_EQ(codes, Png.repeated(seen.size() - 1)) << "it stays until the end";
        return seen;
    }

    std::vector<Reply> Replies;
    size_t Asked = 0;
    int Cancelled = 0;
    const std::shared_ptr<HttpClient> Service =
        std::make_shared<FakeHttpClient>([this](const HttpRequest& request) -> FakeReply {
            // Fails on purpose: a cancellation that goes wrong mustn't change how the flow ends.
            // It uses up no answer of the script.
            if (request.Url.endsWith("/cancel")) {
                Cancelled++;
                return {.Status = 500};
            }
            // Past the end the index stays at the last answer. Replies must hold at least one,
            // since size() - 1 would wrap around for none.
            const Reply& reply = Replies[std::min(Asked++, Replies.size() - 1)];
            if (reply.Body.isEmpty())
                throw Exception(ErrorKind::Network, "");
            return {.Status = reply.Status, .Body = reply.Body};
        });
    // The order of these members matters: the requests need Service, and both flows need the
    // requests.
    const RequestFrame Requests{Service, Settings, Time};
    BaiduLoginFlow Baidu{std::make_shared<Accounts>(Requests), [] { return QString("s"); }, Time};
    QuarkBindingFlow Quark{std::make_shared<QuarkRequests>(Requests), [] { return QString("s"); }, Time};
};

TEST_F(LoginFlowTest, AsksBaiduAsOftenAsTheServiceWants)
{
    // The waits below are 5, 1, 60, 60, 60, 20, 25 and 30 seconds. The interval of 2 is raised to
    // 5 for the first, 0 to 1, and 600 is cut to 60. After the wait of 20, each broken connection
    // adds five seconds.
    const QByteArray done = R"({"status":"authorized","session_token":"new","user":{"id":"a"}})";
    const auto pending = [](int interval) {
        return Reply{R"({"status":"pending","interval":)" + QByteArray::number(interval) + "}"};
    };
    // First after five seconds at least, then as told, at most a minute apart. A failure makes nothing faster.
    EXPECT_EQ(Run(Baidu, {{Start(300, 2)}, pending(0), pending(600), {"{}", 429}, {}, pending(20), {}, {}, {done}}),
              QStringList({"0 1", "5 1", "6 1", "66 6", "126 5", "186 1", "206 5", "231 5", "261 2"}));
    EXPECT_EQ(Baidu.Result().SessionToken, "new");
    EXPECT_EQ(Cancelled, 0);
}

TEST_F(LoginFlowTest, EndsAsTheServiceSays)
{
    // The bare status is enough for Quark's "authorized", which ends in phase 2. Baidu's lacks the
    // session and ends in phase 6.
    const auto status = [](const QByteArray& name) { return Reply{R"({"status":")" + name + R"(","interval":5})"}; };
    const auto refusal = [](const QByteArray& code) { return Reply{R"({"error":{"code":")" + code + R"("}})", 409}; };
    const QString taken = "当前账号已绑定夸克网盘，请关闭弹窗后刷新。";
    const QString uncertain = "授权结果尚未确认，请关闭弹窗后刷新账号状态，再决定是否重新授权。";
    const struct
    {
        // The same two flow objects serve all the cases, so a run mustn't depend on what the
        // previous one left behind.
        LoginFlow& Flow;
        std::vector<Reply> Replies;
        QString End;
        // A login that was begun is cancelled once unless it succeeds. Nothing is there to cancel
        // when the very first answer is a refusal or a broken connection.
        int Cancelled = 1;
    } cases[] = {
        {Baidu, {{Start(0, 5)}}, "0 4"},
        {Baidu, {{Start(300, 5, "???")}}, "0 6"},
        {Baidu, {{}}, "0 5", 0},
        {Baidu, {{Start(12, 5)}, status("pending")}, "12 4"},
        {Baidu, {{Start(300, 5)}, status("denied")}, "5 3"},
        {Baidu, {{Start(300, 5)}, status("consumed")}, "5 4"},
        {Baidu, {{Start(300, 5)}, status("authorized")}, "5 6"},
        {Baidu,
         {{Start(300, 5)}, {R"({"status":"migration_required","migration_token":"m"})"}},
         "5 6请先在账户中心设置登录邮箱，再更新授权。"},
        {Baidu, {{Start(300, 5)}, refusal("BAIDU_CONFLICT")}, "5 7"},
        {Baidu, {{Start(300, 5)}, refusal("INVALID_AUTH_FLOW")}, "5 4"},
        {Quark, {{Start(300, 1)}, status("exchanging"), status("authorized")}, "4 2", 0},
        {Quark, {{Start(300, 45, "", "starting")}, {Start(300, 45)}, status("authorized")}, "33 2", 0},
        {Quark, {{Start(601, 3)}}, "0 6"},
        {Quark, {refusal("QUARK_ALREADY_BOUND")}, "0 6" + taken, 0},
        {Quark, {{Start(300, 3)}, status("cancelled")}, "3 3"},
        {Quark, {{Start(300, 3)}, status("uncertain")}, "3 6" + uncertain},
        {Quark, {{Start(300, 3)}, {}}, "3 5"},
    };
    for (const auto& one : cases) {
        // Only the last state is compared. With Start(12, 5) the flow asks after 5 and 10 seconds
        // and ends at 12, when the code expires, not at the next turn at 15.
        EXPECT_EQ(Run(one.Flow, one.Replies).last(), one.End) << one.Replies[0].Body.data() << &one - cases;
        EXPECT_EQ(Cancelled, one.Cancelled) << &one - cases;
    }
}

TEST_F(LoginFlowTest, GivesUpTheCodeOfAUserWhoLeaves)
{
    std::stop_source user;
    Replies = {{Start(300, 3)}};
    // The user leaves as soon as the first state is shown, when the service has already begun a
    // login, so that one has to be cancelled.
    EXPECT_EQ(Failure([&] { Quark.Run([&](const LoginState&) { user.request_stop(); }, user.get_token()); }),
              ErrorKind::Cancelled);
    EXPECT_EQ(Cancelled, 1);
    // The token is still stopped, so this run ends before it begins a login.
    EXPECT_EQ(Failure([&] { Quark.Run([](const LoginState&) {}, user.get_token()); }), ErrorKind::Cancelled);
    EXPECT_EQ(Cancelled, 1) << "no other was asked for";
}

TEST_F(LoginFlowTest, SignsInWithTheDriveItself)
{
    // Without a source for the session this is a sign-in. The demand to migrate then yields a
    // token in Result, where the flow of a signed-in user ends with a hint. If the token is
    // missing, the end is a plain phase 6.
    BaiduLoginFlow flow(std::make_shared<Accounts>(Requests), {}, Time);
    Run(flow, {{Start(300, 5)}, {R"({"status":"migration_required","migration_token":"m"})"}});
    EXPECT_EQ(flow.Result().MigrationToken, "m");
    EXPECT_EQ(Run(flow, {{Start(300, 5)}, {R"({"status":"migration_required"})"}}).last(), "5 6");
}

}
