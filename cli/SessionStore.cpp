#include "cli/SessionStore.h"

#include "base/Files.h"
#include "base/Text.h"
#include "cli/CliException.h"
#include "platform/FileLock.h"
#include "platform/Protection.h"

#include <QDir>
#include <QFile>

namespace Quillmere {

namespace {

constexpr qint64 LargestFile = 65'536;

/// Runs a step of the store. What it needs and doesn't find gives `missing`, where there is one.
template <class Step>
auto Guarded(Step step, std::optional<decltype(step())> missing = {})
{
    try {
        return step();
    } catch (const CliException&) {
        throw;
    } catch (const Exception& error) {
        if (missing && error.Kind() == ErrorKind::NotFound)
            return *missing;
        throw CliException("SESSION_STORAGE_ERROR", "无法读取或更新当前用户的 CLI 会话。", 3);
    }
}

}

QString SessionStore::Load() const
{
    return Guarded(
        [&] {
            QByteArray secret = Unprotect(ReadFile(File(), LargestFile));
            const QString session = QString::fromUtf8(secret);
            Wipe(secret);
            return session;
        },
        QString());
}

void SessionStore::Save(const QString& session) const
{
    Guarded([&] {
        QDir().mkpath(Folder());
        const FileLock lock(LockFile());
        QByteArray secret = session.toUtf8();
        const QByteArray data = Protect(secret);
        Wipe(secret);
        ReplaceFile(File(), data);
        return true;
    });
}

void SessionStore::ClearIfCurrent(const QString& session) const
{
    Guarded(
        [&] {
            const FileLock lock(LockFile());
            if (Load() == session)
                QFile::remove(File());
            return true;
        },
        true);
}

}
