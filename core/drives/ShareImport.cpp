#include "core/drives/ShareImport.h"

#include "base/AnswerWithin.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "core/drives/LinkGuard.h"
#include "core/drives/SharePlan.h"
#include "core/service/LibraryException.h"
#include "platform/FileLock.h"
#include "platform/FreeSpace.h"

#include <QDir>
#include <QFileInfo>

namespace Quillmere {

namespace {

constexpr qint64 LargestFile = 40'000'000;

/// An import as it is saved. The file also says what follows from the rest, for people who look into it.
struct JobFile : ShareImport
{
    QString Destination;
    QString Key;

    RECORD_EXTENDING(JobFile, ShareImport, Destination, Key)
};

Exception InvalidImport()
{
    return Exception::ForUser(ErrorKind::InvalidData, "分享任务记录无效。");
}

ShareImport WithoutFiles(ShareImport import)
{
    import.Hashes.clear();
    import.Completed.clear();
    if (import.Cloud)
        import.Cloud->Items = import.Cloud->DownloadItems = {};
    return import;
}

bool HasValidNames(const ShareImport& import)
{
    static const QRegularExpression id("^[0-9a-fA-F]{32}\\z");
    return id.match(import.RequestId).hasMatch() && QDir::isAbsolutePath(import.LocalRoot);
}

/// Makes the folder and tries to write there. Leaves nothing else behind.
void RequireWritable(const QString& folder)
{
    const QString file = folder + "/.Tarvane空间检查_" + QUuid::createUuid().toString(QUuid::Id128);
    MakeFolderOf(file);
    FileLock(file).Remove();
}

}

QString ShareImport::Destination(const ShareDrive& drive) const
{
    return QDir::cleanPath(LocalRoot + '/' + drive.FolderPrefix + RequestId);
}

QString ShareImport::Key() const
{
    return QStringList{Owner, BindingId, ShareId, ParentId, QDir::cleanPath(LocalRoot), Download ? "True" : "False"}
        .join('\n');
}

void ShareImport::Save(const ShareDrive& drive, const QString& folder) const
{
    if (!HasValidNames(*this))
        throw InvalidImport();
    const QString path = folder + '/' + RequestId + ".json";
    RefuseLinks(path);
    MakeFolderOf(path);
    ReplaceFile(path, WriteJson(JobFile{IsCompleted() ? WithoutFiles(*this) : *this, Destination(drive), Key()}));
}

ShareImport ShareImport::Load(const ShareDrive& drive, const QString& path)
{
    RefuseLinks(path);
    if (QFileInfo(path).size() > LargestFile)
        throw Exception::ForUser(ErrorKind::InvalidData, "分享任务记录过大。");
    const std::optional<ShareImport> import = ReadJson<ShareImport>(ReadFile(path, LargestFile));
    if (!import || !HasValidNames(*import) || QFileInfo(path).fileName() != import->RequestId + ".json" ||
        !drive.ShareId.match(import->ShareId).hasMatch())
        throw InvalidImport();
    try {
        if (import->Download && !import->IsCompleted() && import->Cloud && !import->Cloud->Items.IsEmpty())
            CheckShare(drive, *import, *import->Cloud);
    } catch (const LibraryException&) { // or one such file would keep all later ones from loading
        throw InvalidImport();
    }
    return *import;
}

void RequireSpace(const ShareDrive& drive, const QString& folder, qint64 bytes, std::chrono::milliseconds patience)
{
    const std::optional<bool> isWritable = AnswerWithin(patience, [folder] {
        RefuseLinks(folder);
        RequireWritable(folder);
        return true;
    });
    if (!isWritable)
        throw Exception::ForUser(ErrorKind::Io, "保存位置没有响应，请检查磁盘是否已连接后重试。");
    RequireRoom(drive, folder, bytes);
}

void RequireRoom(const ShareDrive& drive, const QString& folder, qint64 bytes)
{
    if (bytes < 0 || FreeSpace(folder) - ReservedSpace < bytes)
        throw LibraryException(drive.DiskSpaceCode, "本地空间不足，请更换位置或释放空间后重试。");
}

}
