#pragma once

#include <QString>

namespace Quillmere {

/// How many bytes this user can still write where the path lies, or will lie: missing folders are no error.
qint64 FreeSpace(const QString& path);

}
