#pragma once

#include "core/pipelines/CloudTransferJournal.h"

namespace Quillmere {

/// A transfer between the drives, and the folder on this computer that its files pass through.
struct TransferTask
{
    CloudTransferJournal Journal;
    QString Folder;
};

/// Remembers where transfers lie that haven't ended, so that each is found again whatever folder the user has chosen
/// since. For workers: it waits for the disk.
class UnfinishedTransfers
{
public:
    /// `dataFolder` is the program's.
    explicit UnfinishedTransfers(const QString& dataFolder) : m_records(dataFolder + "/transfers") {}

    /// A new transfer's own folder below the one that the user has chosen. It isn't made yet.
    static QString NewFolder(const QString& chosen);

    /// Before the transfer begins or goes on.
    void Keep(const QString& folder) const;
    /// When it has ended.
    void Forget(const QString& folder) const;

    /// The user's transfer of this file or folder, or null. `chosen` is where a new one would lie.
    std::shared_ptr<TransferTask> Find(const QString& user, const CloudFile& source, const QString& chosen) const;

private:
    QString RecordOf(const QString& folder) const;
    QStringList KeptFolders() const;

    const QString m_records; // a file for each, with its folder's path
};

}
