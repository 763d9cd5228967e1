#pragma once

#include "base/Text.h"
#include "core/local/PendingCommands.h"

namespace Quillmere {

/// The share links to a user's own files that were asked for, and of which nobody knows yet whether they were made. A
/// file has at most one. Its request id is on the disk from before it is sent, so that the next batch, of this program
/// or another, goes on with it instead of paying again.
class OpenShares
{
public:
    OpenShares(const PendingCommands& commands, const QString& user) : m_commands(commands), m_user(user) {}

    std::optional<QUuid> Find(const QUuid& file) const
    {
        const auto open = m_commands.Find(m_user, SubjectOf(file));
        return open ? std::optional(open->RequestId) : std::nullopt;
    }
    /// Notes a request before it is sent. False when another one is open for the file. This one must not be sent then,
    /// nor when this throws.
    bool Keep(const QUuid& file, const QUuid& request) const
    {
        const PendingCommand command = CommandOf(file, request);
        return m_commands.Keep(command) || m_commands.Renew(command);
    }
    void Settle(const QUuid& file, const QUuid& request) const { m_commands.Settle(CommandOf(file, request)); }

private:
    static QString SubjectOf(const QUuid& file) { return "drive-share:" + GuidText(file); }
    PendingCommand CommandOf(const QUuid& file, const QUuid& request) const
    {
        return {.User = m_user, .Subject = SubjectOf(file), .RequestId = request};
    }

    PendingCommands m_commands;
    QString m_user;
};

}
