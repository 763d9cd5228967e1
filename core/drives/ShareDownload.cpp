#include "core/drives/ShareDownload.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"
#include "core/drives/LinkGuard.h"
#include "core/drives/SharePlan.h"
#include "core/service/HashedFile.h"
#include "core/service/LibraryException.h"
#include "platform/Moves.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr qint64 LargestCheckpoint = 65'536;

/// The shortest time between two saves while files come. A save after each of 10,000 files would write 160 GB.
constexpr auto SettlingInterval = 1s;

constexpr qsizetype MostNames = 3; // in a message

const ShareJob& SavedJob(const ShareImport& import)
{
    if (!import.Cloud)
        throw Exception::ForUser(ErrorKind::Io, "分享任务缺少清单。");
    if (import.Cloud->Status != "cloud_saved" || import.Cloud->Items.size() != import.Cloud->DownloadItems.size())
        throw Exception::ForUser(ErrorKind::Io, "云端文件尚未核验。");
    return *import.Cloud;
}

}

ShareDownload::ShareDownload(const ShareSource& source, ShareImport& import, QString folder)
    : m_source(source),
      m_import(import),
      m_folder(std::move(folder)),
      m_job(SavedJob(import)),
      m_paths(PlanShare(source.Drive, import, m_job))
{
    RequireFittingList();
    std::ranges::copy_if(m_job.DownloadItems, std::back_inserter(m_files),
                         [](const ShareItem& item) { return !item.IsDirectory; });
    std::ranges::sort(m_files, {}, &ShareItem::Index);
}

/// Throws unless the copies are those that the user was shown.
void ShareDownload::RequireFittingList() const
{
    std::set<int> indexes;
    std::set<QUuid> copies;
    const bool fits = std::ranges::all_of(m_job.DownloadItems, [&](const ShareItem& item) {
        ShareItem listed = item;
        listed.DocumentId = listed.Version = "";
        const QUuid copy = ParseGuid(item.DocumentId).value_or(QUuid());
        return item.Index >= 0 && size_t(item.Index) < m_job.Items.size() && indexes.insert(item.Index).second &&
               listed == m_job.Items[size_t(item.Index)] && !copy.isNull() && copies.insert(copy).second &&
               (!m_source.Drive.HasVersions || IsSha256(item.Version));
    });
    if (!fits)
        throw Exception::ForUser(ErrorKind::Io, "目标文件清单无效。");
}

void ShareDownload::Run(const FolderProgressReceiver& progress, std::stop_token stop)
{
    for (const ShareItem& file : m_files)
        m_missingBytes += MissingBytes(file);
    RequireSpace(m_source.Drive, m_import.LocalRoot, m_missingBytes);
    MakeFolders();
    try {
        FetchAll(progress ? progress : [](const FolderProgress&) {}, stop);
    } catch (...) {
        const std::exception_ptr failure = std::current_exception();
        try {
            End();
        } catch (const Exception&) { // what came stays under its partial name, and the first failure counts
        }
        std::rethrow_exception(failure);
    }
    End();
}

void ShareDownload::End()
{
    Settle();
    m_import.Save(m_source.Drive, m_folder);
}

qint64 ShareDownload::MissingBytes(const ShareItem& item) const
{
    return HasCome(item) ? 0 : item.SizeBytes - KeptBytes(item);
}

/// Whether the file has come, also when the user has moved or changed it since.
bool ShareDownload::HasCome(const ShareItem& item) const
{
    return m_import.Hashes.contains(item.Index) || m_import.Completed.contains(item.Index);
}

/// How much an earlier run has left of a file, as far as the next one will use it.
qint64 ShareDownload::KeptBytes(const ShareItem& item) const
{
    const QFileInfo partial(PartialOf(item)), checkpoint(PartialOf(item) + ".json");
    if (!partial.exists() || !checkpoint.exists() || checkpoint.size() > LargestCheckpoint)
        return 0;
    const qint64 size = m_source.PartialSize(item, ReadFile(checkpoint.filePath(), LargestCheckpoint)).value_or(0);
    return size <= std::min(partial.size(), item.SizeBytes) ? size : 0;
}

void ShareDownload::MakeFolders() const
{
    const auto make = [](const QString& folder) {
        RefuseLinks(folder);
        if (!QDir().mkpath(folder))
            ThrowSystemError(errno, folder);
    };
    make(m_import.Destination(m_source.Drive));
    for (const ShareItem& item : m_job.Items) {
        if (item.IsDirectory)
            make(PathOf(item));
    }
}

void ShareDownload::FetchAll(const FolderProgressReceiver& progress, std::stop_token stop)
{
    FolderProgress done{.Files = m_job.Files, .Total = m_job.TotalBytes};
    for (const ShareItem& file : m_files) {
        ThrowIfCancelled(stop);
        done.Filename = file.Name;
        RefuseLinks(PathOf(file));
        if (m_import.Hashes.contains(file.Index))
            CheckFetched(file, stop);
        if (!HasCome(file)) {
            RefuseChanges();
            Fetch(
                file,
                [&](qint64 bytes) {
                    FolderProgress now = done;
                    now.Bytes += bytes;
                    progress(now);
                },
                stop);
        }
        done.Completed++;
        done.Bytes += file.SizeBytes;
        progress(done);
        if (IsSettlingDue())
            Settle();
    }
    RefuseChanges();
}

void ShareDownload::Fetch(const ShareItem& item, const DownloadProgress& progress, std::stop_token stop)
{
    RequireRoom(m_source.Drive, m_import.LocalRoot, m_missingBytes);
    const qint64 missing = MissingBytes(item);
    const QString digest = m_source.Fetch(item, PathOf(item), {.Progress = progress, .KeepsPartialName = true}, stop);
    if (QFileInfo(PartialOf(item)).size() != item.SizeBytes)
        throw LibraryException(m_source.Drive.FileChangedCode, "网盘文件大小发生变化。");
    m_missingBytes -= missing;
    m_import.Hashes[item.Index] = digest;
    m_fetched.push_back(item);
}

/// Checks a file that an earlier run has fetched, and notes whether it is complete, still needs its name, was moved or
/// changed by the user, or must come again.
void ShareDownload::CheckFetched(const ShareItem& item, std::stop_token stop)
{
    const bool isInPlace = QFileInfo::exists(PathOf(item));
    const bool isUsers = isInPlace || m_import.Completed.contains(item.Index);
    if (IsIntact(item, isUsers ? PathOf(item) : PartialOf(item), stop))
        return isUsers ? Complete(item) : m_fetched.push_back(item);
    if (isUsers)
        return m_changed.push_back(item);
    m_import.Hashes.erase(item.Index);
    m_missingBytes += MissingBytes(item);
}

bool ShareDownload::IsIntact(const ShareItem& item, const QString& path, std::stop_token stop) const
{
    const QFileInfo file(path);
    return file.exists() && file.size() == item.SizeBytes &&
           Sha256OfFile(path, stop) == m_import.Hashes.at(item.Index).toLower();
}

/// Throws if the user has moved or changed fetched files, once for all of them. From then on these are theirs alone:
/// without a hash they are neither checked nor fetched again.
void ShareDownload::RefuseChanges()
{
    if (m_changed.empty())
        return;
    QStringList names;
    for (const ShareItem& item : m_changed) {
        names += item.Name;
        m_import.Hashes.erase(item.Index);
        m_import.Completed.insert(item.Index);
    }
    const QString first = names.first(std::min(names.size(), MostNames)).join("、");
    const QString count = names.size() > MostNames ? QString(" 等 %1 个文件").arg(names.size()) : "";
    throw Exception::ForUser(ErrorKind::Io,
                             "已下载的文件发生变化：" + first + count + "。继续任务后不再处理这些文件。");
}

bool ShareDownload::IsSettlingDue() const
{
    return std::chrono::steady_clock::now() - m_settled > SettlingInterval;
}

/// Gives the fetched files their names, once their hashes are on the disk: a file in place that the import doesn't know
/// would be somebody else's. Then waits for the disk once for each folder, not for each file.
void ShareDownload::Settle()
{
    m_import.Save(m_source.Drive, m_folder);
    const std::vector<ShareItem> fetched = std::exchange(m_fetched, {});
    std::set<QString> folders;
    for (const ShareItem& item : fetched) {
        RenameWithoutReplacing(PartialOf(item), PathOf(item));
        folders.insert(QFileInfo(PathOf(item)).path());
    }
    std::ranges::for_each(folders, FlushFolder);
    for (const ShareItem& item : fetched)
        Complete(item);
    m_settled = std::chrono::steady_clock::now();
}

/// Notes the file as complete and removes its checkpoint, even one that a killed run has left.
void ShareDownload::Complete(const ShareItem& item)
{
    QFile::remove(PartialOf(item) + ".json");
    QFile::remove(PartialOf(item) + ".json.tmp");
    m_import.Completed.insert(item.Index);
}

}
