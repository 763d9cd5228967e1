#pragma once

#include "base/Deployment.h"
#include "core/service/HttpsAddress.h"

namespace Quillmere {

/// Whether the host lies in one of the domains of the drives' file servers.
bool IsFileServer(const QUrl& address, const Deployment& deployment);

/// Whether a file may be fetched from this requested address: plain HTTPS, on one of the drives' file servers, without
/// credentials of the user.
bool IsAllowedAddress(const QByteArray& address, const Deployment& deployment);

}
