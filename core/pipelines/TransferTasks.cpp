#include "core/pipelines/TransferTasks.h"

#include "base/Errors.h"
#include "base/Files.h"

#include <QDir>
#include <QScopeGuard>

namespace Quillmere {

namespace {

QString CacheIn(const QString& chosen)
{
    return chosen + "/.Tarvane互传缓存";
}

bool HasJournal(const QString& folder)
{
    return QFileInfo::exists(folder + "/task.json");
}

/// Null for what is somebody else's, another file's, or no transfer at all.
TransferTasks::Task Load(const QString& folder, const QString& user, const CloudFile& source)
{
    if (!HasJournal(folder)) // who loads one makes its folder
        return nullptr;
    try {
        const TransferTask task{CloudTransferJournal::Load(folder), folder};
        const CloudFile& root = task.Journal.File(0);
        const bool isMeant = task.Journal.Owner == user && root.Id == source.Id && root.Provider == source.Provider;
        return isMeant ? std::make_shared<TransferTask>(task) : nullptr;
    } catch (const Exception&) {
        return nullptr;
    }
}

}

QString TransferTasks::NewFolder(const QString& chosen)
{
    return CacheIn(chosen) + "/" + QUuid::createUuid().toString(QUuid::Id128);
}

/// Only a transfer that has begun needs the folder.
qint64 TransferTasks::CheckSpace(const Task& task)
{
    ValidateTransferCache(task->Folder);
    const auto removeEmpty = qScopeGuard([&] { QDir().rmdir(task->Folder); });
    return CheckTransferSpace(task->Folder, task->Journal.MissingSpace(task->Folder));
}

QString TransferTasks::RecordOf(const QString& folder) const
{
    return m_records + "/" + QFileInfo(folder).fileName();
}

void TransferTasks::Keep(const QString& folder) const
{
    MakeFolder(m_records);
    ReplaceFile(RecordOf(folder), folder.toUtf8());
}

void TransferTasks::Forget(const QString& folder) const
{
    QFile::remove(RecordOf(folder));
}

/// The program may have been killed when a transfer had ended, or before it began: what is left of that goes. A disk
/// that isn't there at the moment comes back.
QStringList TransferTasks::KeptFolders() const
{
    QStringList folders;
    for (const QString& name : QDir(m_records).entryList(QDir::Files)) {
        const QString folder = QString::fromUtf8(ReadFile(m_records + "/" + name));
        folders += folder;
        if (HasJournal(folder) || !QFileInfo(folder).dir().exists())
            continue;
        DeleteTransferTask(folder);
        Forget(folder);
    }
    return folders;
}

TransferTasks::Task TransferTasks::Find(const QString& user, const CloudFile& source, const QString& chosen) const
{
    QStringList folders = KeptFolders();
    const QDir cache(CacheIn(chosen));
    for (const QString& name : cache.entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot))
        folders += cache.filePath(name);
    for (const QString& folder : folders) {
        if (const auto task = Load(folder, user, source))
            return task;
    }
    return nullptr;
}

void TransferTasks::Run(const Client& client, const CurrentSession& session, const Task& task,
                        const CloudTransferOptions& options, std::stop_token stop) const
{
    Keep(task->Folder);
    client->TransferCloud(session, task->Journal, task->Folder, options, stop);
    Forget(task->Folder);
}

bool TransferTasks::Reconcile(const Client& client, const CurrentSession& session, const Task& task,
                              std::stop_token stop) const
{
    const bool isComplete = client->ReconcileQuarkTransfer(session, task->Journal, task->Folder, stop);
    if (isComplete)
        Forget(task->Folder);
    return isComplete;
}

void TransferTasks::GiveUp(const Client& client, const CurrentSession& session, const Task& task) const
{
    client->SettleTransfer(session, task->Journal, task->Folder, {});
    DeleteTransferTask(task->Folder);
    Forget(task->Folder);
}

}
