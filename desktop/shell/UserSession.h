#pragma once

#include "core/service/CurrentSession.h"

#include <memory>
#include <mutex>

namespace Quillmere {

/// A session's token, for any thread.
class SharedToken
{
public:
    QString Get() const
    {
        const std::lock_guard lock(m_mutex);
        return m_token;
    }
    void Set(const QString& token)
    {
        const std::lock_guard lock(m_mutex);
        m_token = token;
    }

private:
    mutable std::mutex m_mutex;
    QString m_token;
};

/// One user's session as a `CurrentSession`. It gives nothing while the user isn't signed in, and never another user's
/// token. Its copies share `Last`.
class UserSession
{
public:
    explicit UserSession(std::shared_ptr<const SharedToken> token) : m_token(std::move(token)) {}

    QString operator()() const
    {
        const QString token = m_token->Get();
        m_last->Set(token);
        return token;
    }
    /// The token that was given last: the one that the service has refused when the call fails for it.
    QString Last() const { return m_last->Get(); }

private:
    std::shared_ptr<const SharedToken> m_token;
    std::shared_ptr<SharedToken> m_last = std::make_shared<SharedToken>();
};

}
