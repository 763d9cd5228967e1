#include "core/local/FileNames.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"

#include <QStringList>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr qsizetype LongestName = 240;

/// The devices of other systems, which keep their names whatever follows a dot.
bool IsDeviceName(const QString& stem)
{
    const QString name = stem.toUpper();
    const bool isPort = name.size() == 4 && (name.startsWith("COM") || name.startsWith("LPT"));
    return QStringList{"CON", "PRN", "AUX", "NUL"}.contains(name) || (isPort && name[3] >= '1' && name[3] <= '9');
}

bool IsForbidden(QChar c)
{
    return c < ' ' || QStringView(u"\"<>|:*?\\/").contains(c);
}

}

void ValidateName(const QString& name)
{
    const bool isValid = !IsBlank(name) && name.trimmed() == name && !name.endsWith('.') &&
                         name.size() <= LongestName && name.toUtf8().size() <= LongestNameBytes &&
                         std::ranges::none_of(name, IsForbidden) && !IsDeviceName(name.section('.', 0, 0));
    if (!isValid)
        throw Exception::ForUser(ErrorKind::Io, "请输入有效的文件名。");
}

QString SafeName(const QString& name)
{
    QString safe = name.sliced(std::max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1);
    std::ranges::replace_if(safe, IsForbidden, '_');
    while (safe.endsWith('.') || safe.endsWith(' '))
        safe.chop(1);
    return safe;
}

}
