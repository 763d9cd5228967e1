/*
 * Answers requests for signing in and out, for binding a Baidu drive to an account, and for what
 * the account shows of itself. Sign-in by e-mail takes one request. By phone it takes a start and
 * then polls, which answer "pending" until the flow is confirmed; binding works the same way but
 * for a user who is already signed in. Both ways end in SignedIn, and whether a drive is bound is
 * told by BaiduName alone.
 */
#include "sampleservice/Accounts.h"
#include "sampleservice/FileServers.h"
#include "sampleservice/Flows.h"

namespace Quillmere::Sample {

namespace {

Answer SignedIn(const Account& user, const QByteArray& token)
{
    return Json(LoginPoll{.Status = "authorized",
                          .SessionToken = QString::fromLatin1(token),
                          .ExpiresIn = FlowSeconds,
                          .User = Describe(user)});
}

void CheckEmail(const QString& email)
{
    if (!email.contains('@'))
        throw Refusal{400, "INVALID_EMAIL", "邮箱地址无效"};
}

/// Signing in and everything else that ends with it: any address will do, and any password but one.
Answer EmailAction(Call& call)
{
    // The last part of the path tells the actions apart. "change" goes by the account of the
    // session and ignores the address in the request.
    const auto request = call.Body<EmailAccountRequest>();
    const QString email = call.Name == "change" ? call.User().Email : request.Email;
    CheckEmail(email);
    if (request.Password == "wrong" || request.CurrentPassword == "wrong")
        throw Refusal{401, "INVALID_LOGIN", "邮箱或密码不正确"};
    // Any other code passes, even an empty one, so actions that carry none get through here as
    // well.
    if (request.Code == "000000")
        throw Refusal{400, "INVALID_CODE", "验证码错误或已失效"};
    const QByteArray token = NewToken();
    Account& user = SignIn(call.Memory(), email, token, call.Now);
    // Other actions ignore a user name in the request, and an empty one leaves the account's name
    // as SignIn gave it.
    if (call.Name == "register" && !request.Username.isEmpty())
        user.Username = request.Username;
    return SignedIn(user, token);
}

// Nothing is sent or stored, which is why EmailAction has no code to compare with.
Answer EmailCode(Call& call)
{
    CheckEmail(call.Body<EmailAccountRequest>().Email);
    return Json(EmailCodeResult{.Status = "sent", .CooldownSeconds = 60});
}

Answer SignOut(Call& call)
{
    call.User();
    // Sessions are kept by a digest of the token, so the credential has to be turned into its key
    // first. Other sessions of the same account stay.
    call.Memory().Sessions.Remove(SessionKey(call.Credential()));
    return Done();
}

Answer StartSignIn(Call& call)
{
    return Json(StartFlow(call));
}

Answer Pending()
{
    return Json(LoginPoll{.Status = "pending", .Interval = 1, .ExpiresIn = FlowSeconds});
}

Answer PollSignIn(Call& call)
{
    // Nobody is signed in yet, so the credential here is the id of the flow and not a session
    // token.
    const QString flow = QString::fromLatin1(call.Credential());
    if (!HasConfirmed(call, flow))
        return Pending();
    // The flow ends before the session is made, so one confirmation serves for one sign-in. The
    // address below is fixed: whoever signs in by phone gets the same account.
    EndFlow(call, flow);
    const QByteArray token = NewToken();
    Account& user = SignIn(call.Memory(), "baidu@example.test", token, call.Now);
    user.BaiduName = SampleBaiduName;
    return SignedIn(user, token);
}

Answer CancelSignIn(Call& call)
{
    EndFlow(call, QString::fromLatin1(call.Credential()));
    return Done();
}

Answer StartBinding(Call& call)
{
    call.User();
    return Json(StartFlow(call));
}

Answer PollBinding(Call& call)
{
    Account& user = call.User();
    // The credential is taken by the session here, so the flow's id comes in the body.
    const QString flow = call.Body<BaiduFlowRequest>().FlowId;
    if (!HasConfirmed(call, flow))
        return Pending();
    EndFlow(call, flow);
    user.BaiduName = SampleBaiduName;
    // The user keeps the session in use: its own token goes back, where PollSignIn makes a new
    // one.
    return SignedIn(user, call.Credential());
}

Answer CancelBinding(Call& call)
{
    call.User();
    EndFlow(call, call.Body<BaiduFlowRequest>().FlowId);
    return Done();
}

Answer Unbind(Call& call)
{
    // Only the name goes. Files and tasks of the drive aren't touched here.
    call.User().BaiduName.clear();
    return Done();
}

Answer Me(Call& call)
{
    return Json(Describe(call.User()));
}

Answer Avatar(Call& call)
{
    const Account& user = call.User();
    return Json(AccountAvatar{user.BaiduName.isEmpty() ? QString() : AvatarAddress(call, user.Id)});
}

Answer Storage(Call& call)
{
    RequireBaidu(call.User());
    return Json(StorageOf(2048, 512, call.Now));
}

}

Routes AccountRoutes()
{
    return {{"POST", "auth/email/code", EmailCode},
            {"POST", "auth/email/*", EmailAction},
            {"POST", "auth/logout", SignOut},
            {"POST", "auth/baidu/device/start", StartSignIn},
            {"POST", "auth/baidu/device/poll", PollSignIn},
            {"POST", "auth/baidu/device/cancel", CancelSignIn},
            {"POST", "me/cloud/baidu/auth/start", StartBinding},
            {"POST", "me/cloud/baidu/auth/poll", PollBinding},
            {"POST", "me/cloud/baidu/auth/cancel", CancelBinding},
            {"POST", "me/cloud/baidu/unbind", Unbind},
            {"GET", "me", Me},
            {"GET", "me/avatar", Avatar},
            {"GET", "me/storage", Storage}};
}

}
