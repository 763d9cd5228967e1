#pragma once

#include <QString>

namespace Quillmere {

/// To be called before a record is first written. The launcher goes back to an older version by itself, and that one
/// would lose what only the newer one knows: such a file is kept beside the record as ".newer". `known` is what this
/// version would write of what it has read.
void KeepIfNewer(const QString& path, const QByteArray& known);

}
