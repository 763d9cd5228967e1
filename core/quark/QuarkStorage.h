#pragma once

#include "base/List.h"

#include <QString>

namespace Quillmere::QuarkStorage {

/// Whether this requested address may be contacted: plain HTTPS, on one of the hosts that came with it, without
/// credentials of the user.
bool IsAddress(const QByteArray& address, const List<QString>& allowedHosts);

}
