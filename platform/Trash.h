#pragma once

#include <QString>

namespace Quillmere {

/// Puts a file or folder into the trash of its disk, from where every file manager brings it back. Where there is none,
/// the message says so, and nothing has changed.
void MoveToTrash(const QString& path);

}
