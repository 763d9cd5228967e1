#include "core/pipelines/UnfinishedTransfers.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "core/pipelines/TransferCache.h"

#include <QDir>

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
std::shared_ptr<TransferTask> Load(const QString& folder, const QString& user, const CloudFile& source)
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

QString UnfinishedTransfers::NewFolder(const QString& chosen)
{
    return CacheIn(chosen) + "/" + QUuid::createUuid().toString(QUuid::Id128);
}

QString UnfinishedTransfers::RecordOf(const QString& folder) const
{
    return m_records + "/" + QFileInfo(folder).fileName();
}

void UnfinishedTransfers::Keep(const QString& folder) const
{
    MakeFolder(m_records);
    ReplaceFile(RecordOf(folder), folder.toUtf8());
}

void UnfinishedTransfers::Forget(const QString& folder) const
{
    QFile::remove(RecordOf(folder));
}

/// The program may have been killed when a transfer had ended, or before it began: what is left of that goes. A disk
/// that isn't there at the moment comes back.
QStringList UnfinishedTransfers::KeptFolders() const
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

std::shared_ptr<TransferTask> UnfinishedTransfers::Find(const QString& user, const CloudFile& source,
                                                        const QString& chosen) const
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

}
