/*
 * Decides which addresses files may be fetched from, by scheme, host and query parameters.
 */
#include "core/service/FileServerAddress.h"

#include <algorithm>

namespace Quillmere {

bool IsFileServer(const QUrl& address, const Deployment& deployment)
{
    const QString host = address.host(QUrl::FullyEncoded);
    return std::ranges::any_of(deployment.FileServerSuffixes, [&](const QString& suffix) {
        // Every host ends with an empty suffix, so without this test one empty entry in the
        // deployment would admit them all.
        return !suffix.isEmpty() && host.endsWith(suffix, Qt::CaseInsensitive);
    });
}

bool IsAllowedAddress(const QByteArray& address, const Deployment& deployment)
{
    const std::optional<QUrl> url = ReadHttpsAddress(address);
    return url && IsFileServer(*url, deployment) &&
           !HasParameter(*url, {"access_token", "refresh_token", "client_secret", "secret_key", "authorization"}, 3);
}

}
