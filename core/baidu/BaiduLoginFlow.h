#pragma once

#include "core/drives/LoginFlow.h"
#include "core/service/Accounts.h"
#include "core/service/CurrentSession.h"

namespace Quillmere {

/// Binds a Baidu drive to the signed-in account or authorises it anew. Without a session it signs in with the drive
/// itself, as those do who had an account before there were e-mail addresses.
class BaiduLoginFlow : public LoginFlow
{
public:
    explicit BaiduLoginFlow(std::shared_ptr<const Accounts> accounts, CurrentSession session = {},
                            const Clock& clock = SystemClock)
        : LoginFlow(clock), m_accounts(std::move(accounts)), m_session(std::move(session))
    {
    }

    /// What the flow has brought, after `Authorized`: the new session and its user or, when a user who signs in has to
    /// set an e-mail address first, the permission to do that.
    const LoginPoll& Result() const { return m_result; }

private:
    Code Start() const override;
    Answer Ask(const QString& flowId, std::stop_token stop) override;
    void Cancel(const QString& flowId) const override;
    bool IsPassing(const Exception& error) const override;

    const std::shared_ptr<const Accounts> m_accounts;
    const CurrentSession m_session;
    LoginPoll m_result;
};

}
