#include "cli/SessionStore.h"

#include "base/Files.h"
#include "cli/CliException.h"
#include "platform/FileLock.h"
#include "platform/SecretFile.h"

#include <QFile>

namespace Quillmere {

namespace {

/// Runs a step of the store. Returns `missing`, if that is given, when a file isn't there.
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

/// Locks the store: two programs may sign in at the same moment.
FileLock SessionStore::TakeLock() const
{
    return FileLock::Await(LockFile(), std::chrono::seconds(1));
}

QString SessionStore::Load() const
{
    return Guarded([&] { return ReadSecretFile(File()); }, QString());
}

void SessionStore::Save(const QString& session) const
{
    Guarded([&] {
        MakeFolderOf(LockFile());
        const FileLock lock = TakeLock();
        WriteSecretFile(File(), session);
        return true;
    });
}

void SessionStore::ClearIfCurrent(const QString& session) const
{
    Guarded(
        [&] {
            const FileLock lock = TakeLock();
            if (Load() == session && !QFile::remove(File()))
                throw Exception(ErrorKind::Io, File() + ": can't be removed");
            return true;
        },
        true);
}

}
