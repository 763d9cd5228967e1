/*
 * Keeps a text encrypted on the disk and wipes the plain bytes used on the way.
 */
#include "platform/SecretFile.h"

#include "base/Files.h"
#include "base/Text.h"
#include "platform/Protection.h"

#include <QScopeGuard>

namespace Quillmere {

namespace {

constexpr qint64 LargestFile = 65'536;

}

QString ReadSecretFile(const QString& path)
{
    QByteArray secret = Unprotect(ReadFile(path, LargestFile));
    const QString text = QString::fromUtf8(secret);
    Wipe(secret);
    return text;
}

void WriteSecretFile(const QString& path, const QString& secret)
{
    QByteArray text = secret.toUtf8();
    // Runs on every way out, also when `Protect` or `ReplaceFile` throws.
    const auto wiping = qScopeGuard([&] { Wipe(text); });
    MakeFolderOf(path);
    ReplaceFile(path, Protect(text));
}

}
