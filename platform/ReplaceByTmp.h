#pragma once

#include <QByteArray>
#include <QString>

namespace Quillmere {

/// Replaces a file like `ReplaceFile`, but always by way of the same name, with ".tmp" behind it: a program that is
/// killed again and again leaves no file each time. For files with one writer. After a power cut, the old content may
/// be back; `FlushFolder` rules that out.
void ReplaceByTmp(const QString& path, const QByteArray& content);

}
