/*
 * Asks the account service for the address of the user's picture, checks it against the
 * deployment's domains, and only then downloads the file.
 */
#include "core/service/Avatars.h"

#include "core/service/HttpsAddress.h"

#include <algorithm>

namespace Quillmere {

std::optional<QByteArray> Avatars::AvatarPicture(const QString& session, std::stop_token stop) const
{
    const QByteArray address = RequestedAddress(m_accounts.Avatar(session, stop).AvatarUrl);
    if (!IsAvatarAddress(address, m_deployment))
        return {};
    const auto reply = m_http->Send({.Url = address}, stop);
    // A length that is no number reads as 0 and passes, so `ReadAll` gets the limit too.
    if (reply->Status / 100 != 2 || reply->Header("Content-Length").toLongLong() > LongestPicture)
        return {};
    return ReadAll(*reply, stop, LongestPicture);
}

bool IsAvatarAddress(const QByteArray& address, const Deployment& deployment)
{
    const std::optional<QUrl> url = ReadHttpsAddress(address);
    // The dots make whole labels match: for "pics.test", "a.pics.test" passes but "mypics.test"
    // doesn't.
    return url && std::ranges::any_of(deployment.AvatarDomains, [host = "." + url->host()](const QString& domain) {
               return !domain.isEmpty() && host.endsWith("." + domain, Qt::CaseInsensitive);
           });
}

}
