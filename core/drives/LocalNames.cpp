#include "core/drives/LocalNames.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"
#include "core/local/FileNames.h"
#include "core/service/LibraryException.h"

namespace Quillmere {

namespace {

QString WithoutTraps(const QString& name)
{
    const QString safe = SafeName(name);
    return IsDeviceName(safe) ? '_' + safe : safe;
}

/// A shorter name that begins and ends like `name`, with a part of its digest between, so that long names stay apart.
QString ShortenedName(const QString& name)
{
    const QByteArray digest = Digest::Of(Digest::Sha256, name.toUtf8()).toHex().first(12);
    const QString end = '_' + QString::fromLatin1(digest) + Truncated(Extension(name), 24);
    QString begin = Truncated(name, 140);
    while ((begin + end).toUtf8().size() >= LongestLocalNameBytes) // one byte is left for an underscore in front
        begin = Truncated(begin, begin.size() - 1);
    return begin + end;
}

}

QString LocalName(const QString& name)
{
    const QString local = IsOneName(name) ? WithoutTraps(name) : QString();
    if (local.isEmpty())
        throw LibraryException("QUARK_INVALID_NAME", "网盘名称无法安全保存到电脑");
    const bool fits = local.size() <= LongestLocalName && local.toUtf8().size() <= LongestLocalNameBytes;
    return fits ? local : WithoutTraps(ShortenedName(name));
}

}
