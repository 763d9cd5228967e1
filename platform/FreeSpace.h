#pragma once

#include <QString>

namespace Quillmere {

/// What downloads leave free, so that the user's other programs go on.
constexpr qint64 ReservedSpace = 128 * 1024 * 1024;

/// How many bytes this user can still write where the path lies, or will lie: missing folders are no error. A disk that
/// doesn't tell has room for everything.
qint64 FreeSpace(const QString& path);

}
