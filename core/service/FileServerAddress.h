#pragma once

#include "base/Deployment.h"

namespace Quillmere {

/// The address as it is requested: what isn't ASCII is encoded, all else stays as it was signed.
QByteArray RequestedAddress(const QString& address);

/// Whether a file may be fetched from this requested address: HTTPS on port 443, on one of the drive's file servers,
/// without credentials of the user.
bool IsAllowedAddress(const QByteArray& address, const Deployment& deployment);

}
