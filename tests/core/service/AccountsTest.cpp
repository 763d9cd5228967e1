/*
 * Checks the account calls in both directions: which requests they make, and how they read the
 * answers. The fixture's Answer is returned to whatever call comes next, so each test sets it
 * before calling. The last part makes sure that secrets don't appear in the text form of the
 * records.
 */
#include "core/service/Accounts.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST_F(ServiceFixture, SignsInAndReadsTheAccount)
{
    const Accounts accounts(Frame);
    Answer = {.Body = "{}"};
    // Cancelling a login sends the flow id as the bearer, because there is no session yet;
    // cancelling a binding sends the session there and the flow id in the body. The email login is
    // called without a session and has no bearer at all. Email fields that aren't set are sent as
    // null and not left out.
    ExpectRequests({
        {[&] { accounts.StartLogin({}); }, "POST /api/v1/auth/baidu/device/start"},
        {[&] { accounts.CancelLogin("f"); }, "POST /api/v1/auth/baidu/device/cancel Bearer f"},
        {[&] { accounts.StartBaiduBinding("s", {}); }, "POST /api/v1/me/cloud/baidu/auth/start Bearer s"},
        {[&] { accounts.PollBaiduBinding("s", "f", {}); },
         R"(POST /api/v1/me/cloud/baidu/auth/poll Bearer s {"flow_id":"f"})"},
        {[&] { accounts.CancelBaiduBinding("s", "f"); },
         R"(POST /api/v1/me/cloud/baidu/auth/cancel Bearer s {"flow_id":"f"})"},
        {[&] { accounts.UnbindBaidu("s"); }, "POST /api/v1/me/cloud/baidu/unbind Bearer s"},
        {[&] { accounts.Me("s", {}); }, "GET /api/v1/me Bearer s"},
        {[&] { accounts.Avatar("s", {}); }, "GET /api/v1/me/avatar Bearer s"},
        {[&] { accounts.Storage("s", {}); }, "GET /api/v1/me/storage Bearer s"},
        {[&] { accounts.EmailAccount("login", {.Email = "a@b", .Password = "p"}, {}, {}); },
         R"(POST /api/v1/auth/email/login {"email":"a@b","password":"p","username":null,"code":null,"purpose":null,)"
         R"("migration_token":null,"current_password":null})"},
        {[&] { accounts.EmailCode({.Email = "a@b", .Purpose = "migrate"}, "s", {}); },
         R"(POST /api/v1/auth/email/code Bearer s {"email":"a@b","password":null,"username":null,"code":null,)"
         R"("purpose":"migrate","migration_token":null,"current_password":null})"},
    });

    // Valid JSON, but no record. It has to become an error with a message that fits the call, and
    // not a record of defaults.
    Answer = {.Body = "null"};
    EXPECT_EQ(Refusal([&] { accounts.EmailAccount("login", {}, {}, {}); }).Message(), "账号服务返回了空数据");
    EXPECT_EQ(Refusal([&] { accounts.EmailCode({}, {}, {}); }).Message(), "邮件服务返回了空数据");
    EXPECT_EQ(Refusal([&] { accounts.PollBaiduBinding("s", "f", {}); }).Message(), "授权服务响应无效");
}

TEST_F(ServiceFixture, ReadsAccountRecords)
{
    const Accounts accounts(Frame);
    // The user has no role or similar last field here, and the record below expects "user" for it.
    // The email is null and stays empty.
    Answer = {.Body = R"({"status":"authorized","interval":5,"session_token":"hidden","expires_in":60,
                          "user":{"id":"i","username":"u","baidu_name":"b","email":null,"email_verified":true,
                                  "baidu_bound":true},"migration_token":"hidden"})"};
    const LoginPoll poll = accounts.EmailAccount("login", {}, {}, {});
    EXPECT_EQ(poll,
              (LoginPoll{"authorized", 5, "hidden", 60, AccountUser{"i", "u", "b", {}, true, true, "user"}, "hidden"}));

    Answer = {.Body = R"({"flow_id":"hidden","qr_png_base64":"hidden","expires_in":300,"interval":2})"};
    const LoginStart start = accounts.StartLogin({});
    EXPECT_EQ(start, (LoginStart{"hidden", "hidden", 300, 2}));

    // One answer serves three calls. Each record takes its own fields and ignores the others. The
    // time is midnight in UTC, 08:00 less the offset of 8 hours, and equals the fixture's clock.
    Answer = {.Body = R"({"total_bytes":100,"used_bytes":60,"free_bytes":40,"updated_at":"2026-01-01T08:00:00+08:00",
                          "avatar_url":"a","status":"sent","cooldown_seconds":7})"};
    EXPECT_EQ(accounts.Storage("s", {}), (AccountStorage{100, 60, 40, Time.Time}));
    EXPECT_EQ(accounts.Avatar("s", {}).AvatarUrl, "a");
    EXPECT_EQ(accounts.EmailCode({}, {}, {}), (EmailCodeResult{"sent", 7}));

    // Only secret fields are filled, all with the same word, so one search finds any that leaks.
    // The poll and the start from above hold that word in their tokens, flow id and QR code.
    const EmailAccountRequest request{
        .Password = "hidden", .Code = "hidden", .MigrationToken = "hidden", .CurrentPassword = "hidden"};
    for (const QString& text : {ToText(poll), ToText(start), ToText(BaiduFlowRequest{"hidden"}), ToText(request)})
        EXPECT_FALSE(text.contains("hidden")) << text.toStdString();
}

}
