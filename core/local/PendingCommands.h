#pragma once

#include "base/Clock.h"
#include "base/Records.h"

namespace Quillmere {

class FileLock;

/// A request that costs money, from before it is sent until its outcome is known.
struct PendingCommand
{
    QString User;    // by id
    QString Subject; // what is paid for, for example "membership:monthly"; one of each can be pending
    QUuid RequestId; // only with this one may it be sent again
    DateTime SentAt; // last

    RECORD(PendingCommand, User, Subject, RequestId, SentAt)
};

/// Keeps the pending commands on the disk, so that neither a lost answer nor the end of the program makes anybody pay
/// twice. Whoever sends one keeps it first, and settles it when the service has answered for certain:
///
///     if (!commands.Keep(command))
///         return; // another program was faster
///     try {
///         client.Buy(session, command.RequestId);
///         commands.Settle(command);
///     } catch (const LibraryException& refusal) {
///         if (IsFinal(refusal.Code))
///             commands.Settle(command);
///         throw;
///     }
///
/// The files alone say what is pending: several programs use them at once. For any thread; it may wait for the disk.
class PendingCommands
{
public:
    explicit PendingCommands(const QString& dataFolder, const Clock& clock = SystemClock)
        : m_folder(dataFolder + "/commands"), m_clock(clock)
    {
    }

    std::optional<PendingCommand> Find(const QString& user, const QString& subject) const;
    /// The time since the command was sent last. The clock may have been set back meanwhile.
    std::chrono::nanoseconds Age(const PendingCommand& command) const
    {
        return std::chrono::abs(m_clock.Now() - command.SentAt);
    }

    /// Keeps a command before it is sent for the first time. False when one is pending for the same subject, or may be:
    /// a record that can't be read counts for a day. The command must not be sent then, unless `Renew` allows it, nor
    /// when this throws.
    bool Keep(const PendingCommand& command) const;
    /// Keeps a command before it is sent again. False when it isn't pending, or no longer; then it must not be sent.
    bool Renew(const PendingCommand& command) const;
    /// Forgets a command whose outcome is known. Does nothing when another one is pending for the subject. When the
    /// disk fails, it stays pending, and whoever asks the service for it later learns the outcome again.
    void Settle(const PendingCommand& command) const;
    /// Forgets a command of which the service knows nothing, as `Find` gave it. False when it was settled since, or
    /// when it was sent again and so is still pending.
    bool Abandon(const PendingCommand& command) const;

private:
    QString PathOf(const QString& user, const QString& subject) const;
    FileLock TakeTurn() const;
    bool IsPending(const PendingCommand& command) const;
    bool MayBePending(const QString& user, const QString& subject) const;
    void Write(PendingCommand command) const;
    void Remove(const PendingCommand& command) const;

    const QString m_folder;
    const Clock& m_clock;
};

}
