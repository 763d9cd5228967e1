#include "core/quark/QuarkStorage.h"

#include "base/Text.h"
#include "core/service/HttpsAddress.h"

namespace Quillmere {

bool QuarkStorage::IsAddress(const QByteArray& address, const List<QString>& allowedHosts)
{
    const std::optional<QUrl> url = ReadHttpsAddress(address);
    return url &&
           std::ranges::any_of(allowedHosts, [host = url->host(QUrl::FullyEncoded)](
                                                 const QString& each) { return EqualsIgnoringCase(each, host); }) &&
           !HasParameter(*url, {"access_token", "refresh_token", "client_secret", "authorization"}, 5);
}

}
