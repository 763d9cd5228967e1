#pragma once

#include <QString>

namespace Quillmere {

/// Throws "请输入有效的文件名。" for what can't be the name of one file or folder. Names that other systems forbid are
/// refused here too, so that files can be passed on.
void ValidateName(const QString& name);
/// The same, but also refuses names that lists of the user's own files leave out, so that nothing vanishes from these.
void ValidateListedName(const QString& name);

/// Whether a name from outside names one file or folder in the place where it is put, and nothing elsewhere.
bool IsOneName(const QString& name);

/// Whether other systems take a name for a device, such as "con.txt", whatever follows its first dot.
bool IsDeviceName(const QString& name);

/// A text as it stands in names that `SafeName` has made: "QV/T 1213" is "QV_T 1213" there.
QString AsInNames(QString text);

/// Makes a name from outside, or the last one of a path, fit for a part of a file's name: characters that
/// `ValidateName` refuses become underscores, dots and spaces at its end go. The result may be empty.
QString SafeName(const QString& name);

/// What lists call a file or folder of that name: "文件夹", "PDF 文件" …
QString KindOf(const QString& name, bool isDirectory);

}
