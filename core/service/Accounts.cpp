/*
 * Maps each account action to a single request to the service, sent through the request frame;
 * nothing is remembered between calls. Signing in with a code and binding a drive take the same
 * course: a start returns a flow id, the caller polls with it until the status is final, or
 * cancels. Calls for a signed-in user pass the session token on.
 */
#include "core/service/Accounts.h"

namespace Quillmere {

LoginStart Accounts::StartLogin(std::stop_token stop) const
{
    return m_frame.AuthRequest<LoginStart>("POST", "api/v1/auth/baidu/device/start", std::nullopt, stop);
}

// Nobody is signed in yet, so the flow's id goes where other calls pass the session.
LoginPoll Accounts::PollLogin(const QString& flowId, std::stop_token stop) const
{
    return m_frame.AuthRequest<LoginPoll>("POST", "api/v1/auth/baidu/device/poll", flowId, stop);
}

// The empty stop token can't be triggered, so the cancellation still goes out when the caller's
// own work has been stopped.
void Accounts::CancelLogin(const QString& flowId) const
{
    m_frame.AuthWithoutResult("api/v1/auth/baidu/device/cancel", flowId, {});
}

LoginStart Accounts::StartBaiduBinding(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<LoginStart>("POST", "api/v1/me/cloud/baidu/auth/start", session, stop);
}

// Here the session takes the credential's place, so the flow's id travels in the JSON body, unlike
// in `PollLogin`.
LoginPoll Accounts::PollBaiduBinding(const QString& session, const QString& flowId, std::stop_token stop) const
{
    return m_frame.Post<LoginPoll>("api/v1/me/cloud/baidu/auth/poll", session, BaiduFlowRequest{flowId},
                                   {"INVALID_RESPONSE", "授权服务响应无效"}, stop);
}

void Accounts::CancelBaiduBinding(const QString& session, const QString& flowId) const
{
    m_frame.Send({.Method = "POST",
                  .Path = "api/v1/me/cloud/baidu/auth/cancel",
                  .Session = session,
                  .Json = WriteJson(BaiduFlowRequest{flowId})},
                 {});
}

void Accounts::UnbindBaidu(const QString& session) const
{
    m_frame.AuthWithoutResult("api/v1/me/cloud/baidu/unbind", session, {});
}

AccountUser Accounts::Me(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<AccountUser>("GET", "api/v1/me", session, stop);
}

AccountAvatar Accounts::Avatar(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<AccountAvatar>("GET", "api/v1/me/avatar", session, stop);
}

AccountStorage Accounts::Storage(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<AccountStorage>("GET", "api/v1/me/storage", session, stop);
}

// `action` becomes the last part of the path as it stands: "login" gives
// "api/v1/auth/email/login". Pass only the words listed in the header, never user input.
LoginPoll Accounts::EmailAccount(const QString& action, const EmailAccountRequest& request,
                                 const std::optional<QString>& session, std::stop_token stop) const
{
    return m_frame.Post<LoginPoll>("api/v1/auth/email/" + action, session, request,
                                   {"INVALID_RESPONSE", "账号服务返回了空数据"}, stop);
}

EmailCodeResult Accounts::EmailCode(const EmailAccountRequest& request, const std::optional<QString>& session,
                                    std::stop_token stop) const
{
    return m_frame.Post<EmailCodeResult>("api/v1/auth/email/code", session, request,
                                         {"INVALID_RESPONSE", "邮件服务返回了空数据"}, stop);
}

void Accounts::LogOut(const QString& session, std::stop_token stop) const
{
    m_frame.AuthWithoutResult("api/v1/auth/logout", session, stop);
}

}
