#pragma once

#include <QString>

namespace Quillmere {

/// Renames a file or folder, also into another folder of the same volume. A taken name is `ErrorKind::AlreadyExists`,
/// and nothing has changed then. The new name is on the disk when this returns.
void MoveWithoutReplacing(const QString& from, const QString& to);

/// The same for many files: their new names are on the disk after a `FlushFolder`.
void RenameWithoutReplacing(const QString& from, const QString& to);

}
