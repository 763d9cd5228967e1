#pragma once

#include <QString>

namespace Quillmere {

/// Throws when there is no file or folder at the path, and when the path or a folder above it is a link: what is done
/// to it would be done elsewhere.
void ValidatePhysicalEntry(const QString& path);

}
