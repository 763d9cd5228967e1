#pragma once

#include <QString>

namespace Quillmere {

/// Throws "请输入有效的文件名。" for what can't be the name of one file or folder. Names that other systems forbid are
/// refused here too, so that files can be passed on.
void ValidateName(const QString& name);

/// Makes a name from outside, or the last one of a path, fit for a file of one's own: what `ValidateName` refuses in it
/// becomes an underscore, dots and spaces at its end go. Nothing may be left.
QString SafeName(const QString& name);

}
