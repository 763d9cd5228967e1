/*
 * Keeps each command in a JSON file whose name comes from its user and subject, so that one path
 * tells whether that pair has something pending. Changes are made under a lock file: the check and
 * the write or removal after it form one step, and two programs can't both pass the check. Looking
 * alone takes no lock.
 */
#include "core/local/PendingCommands.h"

#include "base/Digest.h"
#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "platform/FileLock.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>

#include <cerrno>

using namespace std::chrono_literals;

namespace Quillmere {

std::optional<PendingCommand> PendingCommands::Find(const QString& user, const QString& subject) const
{
    try {
        return ReadJson<PendingCommand>(ReadFile(PathOf(user, subject)), JsonNames::AsDeclared);
    } catch (const Exception& error) {
        // No file and damaged text both give nothing. Other errors go on to the caller, as a
        // failed read must not pass for "nothing pending".
        if (error.Kind() == ErrorKind::NotFound || error.Kind() == ErrorKind::Json)
            return {};
        throw;
    }
}

bool PendingCommands::Keep(const PendingCommand& command) const
{
    const FileLock turn = TakeTurn();
    if (MayBePending(command.User, command.Subject))
        return false;
    Write(command);
    return true;
}

bool PendingCommands::Renew(const PendingCommand& command) const
{
    const FileLock turn = TakeTurn();
    if (!IsPending(command))
        return false;
    Write(command);
    return true;
}

void PendingCommands::Settle(const PendingCommand& command) const
{
    try {
        if (!IsPending(command)) // as nearly always: that costs no lock
            return;
        const FileLock turn = TakeTurn();
        // Looks again under the lock: meanwhile another program may have settled this command and
        // kept a new one at the same path.
        if (IsPending(command))
            Remove(command);
    } catch (const Exception&) {
        ReportError(std::current_exception(), "commands", false);
    }
}

bool PendingCommands::Abandon(const PendingCommand& command) const
{
    const FileLock turn = TakeTurn();
    // Compares `SentAt` too, unlike `IsPending`: `Renew` changes it, so a copy found earlier no
    // longer fits.
    if (Find(command.User, command.Subject) != command)
        return false;
    Remove(command);
    return true;
}

FileLock PendingCommands::TakeTurn() const
{
    MakeFolder(m_folder);
    return FileLock::Await(m_folder + "/lock");
}

bool PendingCommands::IsPending(const PendingCommand& command) const
{
    const auto pending = Find(command.User, command.Subject);
    return pending && pending->RequestId == command.RequestId;
}

bool PendingCommands::MayBePending(const QString& user, const QString& subject) const
{
    if (Find(user, subject))
        return true;
    // `Find` gives nothing for a damaged file, so its age decides: written 3 hours ago it blocks,
    // 25 hours ago it may be replaced.
    const QFileInfo damaged(PathOf(user, subject));
    const auto written = DateTime::FromUnixTime(damaged.lastModified().toMSecsSinceEpoch() * 1ms);
    return damaged.exists() && std::chrono::abs(m_clock.Now() - written) < 24h;
}

void PendingCommands::Write(PendingCommand command) const
{
    command.SentAt = m_clock.Now();
    ReplaceFile(PathOf(command.User, command.Subject), WriteJson(command, JsonNames::AsDeclared));
}

void PendingCommands::Remove(const PendingCommand& command) const
{
    const QString path = PathOf(command.User, command.Subject);
    if (!QFile::remove(path))
        ThrowSystemError(errno, path);
}

QString PendingCommands::PathOf(const QString& user, const QString& subject) const
{
    // The newline keeps "ab" and "c" apart from "a" and "bc". Hex digits suit a file name,
    // whatever the subject contains.
    const QByteArray key = Digest::Of(Digest::Sha256, (user + "\n" + subject).toUtf8()).toHex();
    return m_folder + "/" + QString::fromLatin1(key) + ".json";
}

}
