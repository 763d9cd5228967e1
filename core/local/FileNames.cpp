/*
 * Judges and mends single file names by their text alone, without looking at a disk. The
 * validating functions throw the same message whichever rule is broken, while the others answer a
 * question or return a changed text. Both sides share `IsForbidden`, so the characters that get
 * replaced are those that would be refused.
 */
#include "core/local/FileNames.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"

#include <QStringList>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr qsizetype LongestName = 240;

bool IsForbidden(QChar c)
{
    return c.category() == QChar::Other_Control || IsDirectionMark(c) || QStringView(u"\"<>|:*?\\/").contains(c);
}

void Require(bool isValid)
{
    if (!isValid)
        throw Exception::ForUser(ErrorKind::Io, "请输入有效的文件名。");
}

}

bool IsOneName(const QString& name)
{
    return !IsBlank(name) && name != "." && name != ".." && !name.contains('/') && !name.contains('\\');
}

bool IsDeviceName(const QString& name)
{
    // Only the part before the first dot counts: "con.tar.gz" gives "CON". "com1.txt" is a port,
    // while "COM0" and "COM10" are not.
    const QString stem = name.section('.', 0, 0).toUpper();
    const bool isPort = stem.size() == 4 && (stem.startsWith("COM") || stem.startsWith("LPT"));
    return QStringList{"CON", "PRN", "AUX", "NUL"}.contains(stem) || (isPort && stem[3] >= '1' && stem[3] <= '9');
}

void ValidateName(const QString& name)
{
    Require(!IsBlank(name) && name.trimmed() == name && !name.endsWith('.') && name.size() <= LongestName &&
            name.toUtf8().size() <= LongestNameBytes && std::ranges::none_of(name, IsForbidden) && !IsDeviceName(name));
}

void ValidateListedName(const QString& name)
{
    ValidateName(name);
    Require(!name.startsWith('.') && !name.endsWith(".part", Qt::CaseInsensitive));
}

QString AsInNames(QString text)
{
    std::ranges::replace_if(text, IsForbidden, '_');
    return text;
}

QString SafeName(const QString& name)
{
    // Without a separator both searches give -1, so the name is kept from index 0. "a/b: c. "
    // becomes "b_ c".
    QString safe = AsInNames(name.sliced(std::max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1));
    while (safe.endsWith('.') || safe.endsWith(' '))
        safe.chop(1);
    return safe;
}

QString KindOf(const QString& name, bool isDirectory)
{
    if (isDirectory)
        return "文件夹";
    const QString extension = Extension(name);
    return extension.isEmpty() ? "文件" : extension.sliced(1).toUpper() + " 文件";
}

}
