#pragma once

#include "core/service/AccountRecords.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

/// Signing in, the user's own account, and the Baidu drive that is bound to it.
class Accounts
{
public:
    explicit Accounts(const RequestFrame& frame) : m_frame(frame) {}

    LoginStart StartLogin(std::stop_token stop) const;
    LoginPoll PollLogin(const QString& flowId, std::stop_token stop) const;
    void CancelLogin(const QString& flowId) const;

    LoginStart StartBaiduBinding(const QString& session, std::stop_token stop) const;
    LoginPoll PollBaiduBinding(const QString& session, const QString& flowId, std::stop_token stop) const;
    void CancelBaiduBinding(const QString& session, const QString& flowId) const;
    void UnbindBaidu(const QString& session) const;

    AccountUser Me(const QString& session, std::stop_token stop) const;
    AccountAvatar Avatar(const QString& session, std::stop_token stop) const;
    AccountStorage Storage(const QString& session, std::stop_token stop) const;

    /// `action` is "login", "register", "reset", "migrate" or "change". Each of them signs in.
    LoginPoll EmailAccount(const QString& action, const EmailAccountRequest& request,
                           const std::optional<QString>& session, std::stop_token stop) const;
    EmailCodeResult EmailCode(const EmailAccountRequest& request, const std::optional<QString>& session,
                              std::stop_token stop) const;
    /// Ends the session.
    void LogOut(const QString& session, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
