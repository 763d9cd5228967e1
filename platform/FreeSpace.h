#pragma once

#include <QString>

#include <limits>

namespace Quillmere {

/// How many bytes share imports and the transfer cache leave free, so that the user's other programs go on.
constexpr qint64 ReservedSpace = 128 * 1024 * 1024;

/// The free space of a disk that doesn't tell: room for everything.
constexpr qint64 UntoldSpace = std::numeric_limits<qint64>::max();

/// How many bytes this user can still write where the path lies, or will lie: missing folders are no error.
qint64 FreeSpace(const QString& path);

}
