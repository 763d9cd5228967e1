#include "core/pipelines/TransferTasks.h"

#include "base/AnswerWithin.h"
#include "base/ErrorSink.h"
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

QStringList FoldersIn(const QString& cache)
{
    QStringList folders;
    for (const QString& name : QDir(cache).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot))
        folders += cache + "/" + name;
    return folders;
}

/// Reads the transfer in a folder. Null when there is none, or one of another user or source.
TransferTasks::Task Load(const QString& folder, const QString& user, const std::optional<CloudFile>& source)
{
    if (!HasJournal(folder)) // loading one makes its folder
        return nullptr;
    try {
        const TransferTask task{CloudTransferJournal::Load(folder), folder};
        const CloudFile& root = task.Journal.File(0);
        const bool isMeant = !source || (root.Id == source->Id && root.Provider == source->Provider);
        return isMeant && task.Journal.Owner == user ? std::make_shared<TransferTask>(task) : nullptr;
    } catch (const Exception&) {
        return nullptr;
    }
}

/// How much is free for the transfer. Its folder is made for that, and stays only when a transfer has begun there.
qint64 SpaceFor(const TransferTask& task)
{
    ValidateTransferCache(task.Folder);
    const auto removeEmpty = qScopeGuard([&] { QDir().rmdir(task.Folder); });
    return CheckTransferSpace(task.Folder, task.Journal.MissingSpace(task.Folder));
}

}

QString TransferTasks::NewFolder(const QString& chosen)
{
    return CacheIn(chosen) + "/" + QUuid::createUuid().toString(QUuid::Id128);
}

qint64 TransferTasks::CheckSpace(const Task& task) const
{
    const std::optional<qint64> free = AnswerWithin(m_patience, [task = *task] { return SpaceFor(task); });
    if (!free)
        throw Exception::ForUser(ErrorKind::Io, "临时目录没有响应，请更换缓存目录。");
    return *free;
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

QStringList TransferTasks::KeptFolders() const
{
    QStringList folders;
    for (const QString& name : QDir(m_records).entryList(QDir::Files)) {
        try {
            folders += QString::fromUtf8(ReadFile(m_records + "/" + name));
        } catch (const Exception&) { // one of many
            ReportError(std::current_exception(), "transfers", false);
        }
    }
    return folders;
}

/// The transfer in a folder; null unless it is the user's, of `source` if there is one, and can go on. The program may
/// have been killed when one had ended, or before it began: what is left of that goes, unless its disk isn't there at
/// the moment.
TransferTasks::Task TransferTasks::TakeUp(const QString& folder, const QString& user,
                                          const std::optional<CloudFile>& source) const
{
    const bool isOver = QFile::exists(RecordOf(folder)) && !HasJournal(folder) && QFileInfo(folder).dir().exists();
    if (!isOver)
        return Load(folder, user, source);
    DeleteTransferTask(folder);
    Forget(folder);
    return nullptr;
}

TransferTasks::Finding TransferTasks::Find(const QString& user, const std::optional<CloudFile>& source,
                                           const QString& chosen) const
{
    Finding found;
    QStringList folders = KeptFolders();
    if (const auto others = AnswerWithin(m_patience, [=] { return FoldersIn(CacheIn(chosen)); }))
        folders += *others;
    else
        found.Silent += chosen;
    for (const QString& folder : folders) {
        const QString place = QFileInfo(QFileInfo(folder).path()).path(); // as the user has chosen it
        if (found.Silent.contains(place))
            continue;
        const auto task = AnswerWithin(m_patience, [=, *this] { return TakeUp(folder, user, source); });
        if (!task)
            found.Silent += place;
        else if (*task)
            return {.Unfinished = *task};
    }
    return found;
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
