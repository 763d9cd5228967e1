#pragma once

#include "core/pipelines/CloudTransferJournal.h"
#include "core/pipelines/CloudTransfers.h"

#include <chrono>
#include <memory>

namespace Quillmere {

/// A transfer between the drives, and the folder on this computer that its files pass through.
struct TransferTask
{
    CloudTransferJournal Journal;
    QString Folder;
};

/// Runs transfers, and remembers where those lie that haven't ended, so that each is found again whatever folder the
/// user has chosen since. For workers. While a call works on a task, that is the call's alone.
class TransferTasks
{
public:
    using Task = std::shared_ptr<TransferTask>;
    using Client = std::shared_ptr<const CloudTransfers>;

    /// `dataFolder` is the program's, and `patience` for each disk that doesn't answer.
    explicit TransferTasks(const QString& dataFolder, std::chrono::milliseconds patience = std::chrono::seconds(10))
        : m_records(dataFolder + "/transfers"), m_patience(patience)
    {
    }

    /// A new transfer's own folder below the one that the user has chosen. It isn't made yet.
    static QString NewFolder(const QString& chosen);
    /// Returns how many bytes are free where the task's files would lie. Throws when that is too little for what is
    /// missing, and when they can't lie there, or their disk doesn't answer.
    qint64 CheckSpace(const Task& task) const;

    struct Finding
    {
        Task Unfinished;    // or null
        QStringList Silent; // folders with transfers, perhaps also with this one, whose disks don't answer
    };
    /// The user's unfinished transfer of this file or folder, or of any. `chosen` is where a new one would lie.
    Finding Find(const QString& user, const std::optional<CloudFile>& source, const QString& chosen) const;

    // As in `CloudTransfers`.

    void Run(const Client& client, const CurrentSession& session, const Task& task, const CloudTransferOptions& options,
             std::stop_token stop) const;
    bool Reconcile(const Client& client, const CurrentSession& session, const Task& task, std::stop_token stop) const;

    /// Leaves nothing of the transfer, neither on this computer nor reserved. When the service can't be asked, all
    /// stays.
    void GiveUp(const Client& client, const CurrentSession& session, const Task& task) const;

private:
    void Keep(const QString& folder) const;
    void Forget(const QString& folder) const;
    QString RecordOf(const QString& folder) const;
    QStringList KeptFolders() const;
    Task TakeUp(const QString& folder, const QString& user, const std::optional<CloudFile>& source) const;

    const QString m_records; // a file for each, with its folder's path
    const std::chrono::milliseconds m_patience;
};

}
