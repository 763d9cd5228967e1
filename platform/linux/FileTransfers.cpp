#include "platform/FileTransfers.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "platform/Folders.h"
#include "platform/linux/MoveSteps.h"
#include "platform/linux/TreeCopy.h"

#include <QFile>
#include <QFileInfo>
#include <QUuid>

#include <cerrno>
#include <exception>

#include <unistd.h>

namespace Quillmere {

namespace {

QByteArray FolderOf(const QString& path)
{
    return QFile::encodeName(QFileInfo(path).path());
}

bool IsOnOneDisk(const LocalTransfer& item)
{
    return StatusOf({.Name = QFile::encodeName(item.Source)}).st_dev ==
           StatusOf({.Name = FolderOf(item.Target)}).st_dev;
}

/// Whether the folder lies on the disk with the program's data. Others may fail or be unplugged at any time.
bool IsOwnDisk(const OpenPlace& folder)
{
    return folder.Status().st_dev == StatusOf({.Name = QFile::encodeName(DataFolder())}).st_dev;
}

/// A path beside this one, under a name that no other program knows.
QByteArray PrivatePath(const QString& path)
{
    const QString ending = '.' + QUuid::createUuid().toString(QUuid::Id128) + ".part";
    const QFileInfo info(path);
    return QFile::encodeName(info.path() + '/' + FitFileName(info.fileName(), ending.size()) + ending);
}

[[noreturn]] void RefuseTakenName()
{
    throw Exception::ForUser(ErrorKind::AlreadyExists, "目标位置出现同名项目，操作已停止，未覆盖文件。");
}

/// What was copied, and is done only when the disk has written it.
struct CopiedItem
{
    QString Source;
    bool Move;
    CopiedEntry Content;
};

/// Deletes the source of a move, as far as it is still as it was copied. Returns the name of something that stays, or
/// none. The source gets a private name first, so that no other program opens a file between the last look at it and
/// its end.
QString RemoveSource(const CopiedItem& item)
{
    const QByteArray path = QFile::encodeName(item.Source);
    const Place ending{.Name = PrivatePath(item.Source)};
    if (MoveByAnyWay(path, ending.Name) != 0)
        return QFileInfo(item.Source).fileName();
    const QString kept = RemoveCopied(ending, item.Content);
    if (!kept.isEmpty())
        MoveByAnyWay(ending.Name, path);
    return kept;
}

class Transfers
{
public:
    Transfers(const QString& folder, bool isMove, FileProgress& progress, const std::stop_token& stop)
        : m_folder({.Name = QFile::encodeName(folder)}, O_RDONLY | O_DIRECTORY),
          m_isFlushed(isMove || !IsOwnDisk(m_folder)),
          m_progress(progress),
          m_stop(stop),
          m_copy(progress, stop, m_isFlushed)
    {
    }

    void Measure(const LocalTransfer& item)
    {
        if (item.Move && IsOnOneDisk(item))
            m_progress.AllWork++;
        else
            m_copy.Measure({.Name = QFile::encodeName(item.Source)});
    }

    void Carry(const LocalTransfer& item)
    {
        ThrowIfCancelled(m_stop);
        const bool isMoved = item.Move && Rename(QFile::encodeName(item.Source), item);
        if (!isMoved)
            Copy(item);
        m_progress.Work += isMoved;
        m_progress.Arrived++;
        m_progress.Done += isMoved || !m_isFlushed;
    }

    /// Waits for the disk, then deletes the sources of moves. Returns the name of something that stays, or none.
    QString Finish()
    {
        if (m_copied.empty()) {
            ::fsync(m_folder); // best effort, as some file systems can't flush folders
            return {};
        }
        m_progress.IsFlushing = true;
        if (::syncfs(m_folder) != 0)
            ThrowFor({m_folder, "."});
        QString kept;
        for (const CopiedItem& item : m_copied) {
            if (m_progress.IsLeftBehind)
                break;
            const QString stays = item.Move ? RemoveSource(item) : QString();
            m_progress.Done += stays.isEmpty();
            if (kept.isEmpty())
                kept = stays;
        }
        return kept;
    }

private:
    /// Gives the item its target's name. False when that lies on another disk.
    static bool Rename(const QByteArray& from, const LocalTransfer& item)
    {
        const int error = MoveByAnyWay(from, QFile::encodeName(item.Target));
        if (error == EEXIST)
            RefuseTakenName();
        if (error != 0 && error != EXDEV)
            ThrowSystemError(error, item.Source);
        return error == 0;
    }

    void Copy(const LocalTransfer& item)
    {
        if (QFileInfo::exists(item.Target))
            RefuseTakenName();
        const Place growing{.Name = PrivatePath(item.Target)};
        try {
            CopiedEntry copied = m_copy.Copy({.Name = QFile::encodeName(item.Source)}, growing);
            Rename(growing.Name, item);
            if (m_isFlushed)
                m_copied.push_back({item.Source, item.Move, std::move(copied)});
        } catch (...) {
            RemoveTree(growing);
            throw;
        }
    }

    const OpenPlace m_folder;
    const bool m_isFlushed;
    FileProgress& m_progress;
    const std::stop_token m_stop;
    TreeCopy m_copy;
    std::vector<CopiedItem> m_copied;
};

}

void TransferFiles(const std::vector<LocalTransfer>& items, FileProgress& progress, const std::stop_token& stop)
{
    if (items.empty())
        return;
    Transfers transfers(QFileInfo(items[0].Target).path(), items[0].Move, progress, stop);
    for (const LocalTransfer& item : items)
        transfers.Measure(item);
    std::exception_ptr failure;
    try {
        for (const LocalTransfer& item : items)
            transfers.Carry(item);
    } catch (...) {
        failure = std::current_exception();
    }
    const QString kept = transfers.Finish();
    if (failure)
        std::rethrow_exception(failure);
    if (!kept.isEmpty())
        throw Exception::ForUser(ErrorKind::InUse,
                                 "“" + kept + "”已复制到目标位置，但有变化或无法删除，原文件已保留。");
}

}
