#pragma once

#include "base/Deployment.h"
#include "base/Http.h"
#include "core/service/Accounts.h"

namespace Quillmere {

/// The users' pictures in the Baidu drive.
class Avatars
{
public:
    static constexpr qint64 LongestPicture = 2 * 1024 * 1024;

    Avatars(const Accounts& accounts, std::shared_ptr<HttpClient> http, const Deployment& deployment)
        : m_accounts(accounts), m_http(std::move(http)), m_deployment(deployment)
    {
    }

    /// The picture's file. Absent when the user has none, or none that may be fetched.
    std::optional<QByteArray> AvatarPicture(const QString& session, std::stop_token stop) const;

private:
    const Accounts& m_accounts;
    const std::shared_ptr<HttpClient> m_http;
    const Deployment m_deployment;
};

/// Whether a picture may be fetched from this address: plain HTTPS, in one of the drive's domains.
bool IsAvatarAddress(const QByteArray& address, const Deployment& deployment);

}
