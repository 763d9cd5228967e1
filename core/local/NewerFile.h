#pragma once

#include <QString>

namespace Quillmere {

/// Copies a record to a ".newer" file beside it if it has members that only a newer version knows. To be called before
/// this version first writes the record: it would lose them, and the launcher goes back to older versions by itself.
/// `known` is what this version would write of what it has read.
void KeepIfNewer(const QString& path, const QByteArray& known);

}
