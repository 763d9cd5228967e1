#pragma once

#include <QString>

namespace Quillmere {

/// Renames a file or folder, also into another folder of the same volume. A taken name is `ErrorKind::AlreadyExists`,
/// and nothing has changed then. The new name is on the disk when this returns.
void MoveWithoutReplacing(const QString& from, const QString& to);

/// Returns when the names of what lies in the folder are on the disk, so that a file just made there outlives a power
/// cut. Some file systems can't do it, and nothing tells.
void FlushFolder(const QString& folder);

}
