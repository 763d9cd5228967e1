#pragma once

#include <QUrl>

#include <initializer_list>
#include <optional>

namespace Quillmere {

// What the rules for addresses from outside have in common. Which hosts may be asked for what, each rule says itself.

/// The address as it is requested: what isn't ASCII is encoded, all else stays as it was signed.
QByteArray RequestedAddress(const QString& address);

/// Reads a requested address, if it is plain HTTPS: a host by its name, on port 443, without user information or
/// fragment. What parsers could read differently would lead the request elsewhere than the check believes, so it is
/// refused.
std::optional<QUrl> ReadHttpsAddress(const QByteArray& address);

/// Whether the query has one of the parameters, whatever its case, also behind so many layers of percent-encoding.
bool HasParameter(const QUrl& address, std::initializer_list<QByteArrayView> names, int layers);

}
