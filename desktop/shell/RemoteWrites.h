#pragma once

#include "ui/Tasks.h"

#include <QString>

#include <compare>
#include <map>

namespace Quillmere {

/// Writes to a cloud drive may take effect although their answer never comes. What stands here keeps such a write from
/// being sent twice: it stays in the ledger until the user knows how it ended. For the UI thread.

enum class DialogStatus {
    Input,
    Processing, ///< sent, no answer yet
    Completed,
    Failed,  ///< ended without effect
    Unknown, ///< perhaps it took effect
    Closed,
    SessionExpired, ///< another account signed in before the answer came
};

/// What a write is about.
struct RemoteWriteKey
{
    QString User;     ///< whose drive it is, by id
    QString Provider; ///< "baidu" or "quark"
    QString Operation;
    QString Target;
    QString Name; ///< only where writes with different names are different writes

    /// The key for a new folder, or for a rename: that is the same write whatever the new name.
    static RemoteWriteKey NameEdit(const QString& user, const QString& provider, bool isRename, const QString& target,
                                   const QString& name);

    std::strong_ordering operator<=>(const RemoteWriteKey&) const = default;
};

struct RemoteWriteResult
{
    DialogStatus Status;
    QString Message;
};

/// Sends a write. Uses nothing that ends with a window.
using RemoteWrite = std::function<Task<RemoteWriteResult>(QString requestId)>;

/// One write, sent or about to be sent.
class RemoteWriteRecord
{
public:
    explicit RemoteWriteRecord(const QString& label);

    const QString Label; ///< what the user entered
    const QString RequestId;
    const QString& Message() const { return m_message; }
    DialogStatus Status() const { return m_status; }
    bool IsTerminal() const { return m_status == DialogStatus::Completed || m_status == DialogStatus::Failed; }
    bool IsUncertain() const { return !IsTerminal() && m_status != DialogStatus::Processing; }

    /// Sends it, once. Runs to its end whatever becomes of the window that awaits it.
    static Task<RemoteWriteResult> Execute(std::shared_ptr<RemoteWriteRecord> record, RemoteWrite write);
    /// Takes what a later check found out about an uncertain write.
    void Verify(DialogStatus status);

private:
    QString m_message;
    DialogStatus m_status = DialogStatus::Processing;
    bool m_isStarted = false;
};

class RemoteWriteLedger
{
public:
    /// Null when there is none.
    std::shared_ptr<RemoteWriteRecord> Find(const RemoteWriteKey& key) const;
    /// Null when the same write stands here already.
    std::shared_ptr<RemoteWriteRecord> TryBegin(const RemoteWriteKey& key, const QString& label);
    /// Forgets a write that has ended, by its own record or, with `force`, by the user's word.
    bool Acknowledge(const RemoteWriteKey& key, const QString& requestId, bool force);

private:
    std::map<RemoteWriteKey, std::shared_ptr<RemoteWriteRecord>> m_records;
};

/// Keeps a dialog from being opened twice over one window, also while the write of a closed one still runs.
class DialogRegistry
{
public:
    /// The dialog's place, taken as long as the answer lives. Null when it is taken already; `notify` is told.
    std::shared_ptr<void> TryOpen(const QObject* owner, const QString& title,
                                  const std::function<void(QString)>& notify);

private:
    std::map<std::pair<const QObject*, QString>, std::weak_ptr<void>> m_places;
};

/// What keeps writes from being sent twice. There is one for the whole program.
struct RemoteWrites
{
    DialogRegistry Dialogs;
    RemoteWriteLedger Ledger;
};

/// The one write that a dialog makes in its life.
class DialogSubmission
{
public:
    struct Outcome
    {
        std::function<bool()> IsCurrent; ///< the account that opened the dialog is still signed in
        std::function<void(QString)> Show;
        std::function<Task<>()> After; ///< runs after a shown result
    };

    DialogStatus State() const { return m_state; }
    bool CanSubmit() const { return m_state == DialogStatus::Input; }
    bool TryBegin();
    void Close() { m_state = DialogStatus::Closed; }
    Task<> CompleteRemote(Task<RemoteWriteResult> operation, Outcome outcome);

private:
    DialogStatus m_state = DialogStatus::Input;
};

}
