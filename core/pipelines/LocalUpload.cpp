/*
 * Uploads chosen local files and folders into a drive, one item after another, and can take up the
 * work again after a failure. `Run` repeats `GoOn`, which plans once, then drops deleted items and
 * refreshes sizes on each attempt before it sends what is left. `m_done`, `m_bytes`, `m_folders`
 * and `m_request` carry the progress from one attempt to the next. The request ID belongs to the
 * item at `m_done` and has to be cleared whenever that item changes.
 */
#include "core/pipelines/LocalUpload.h"

#include "base/Text.h"
#include "core/local/PhysicalEntries.h"
#include "core/service/Display.h"
#include "platform/Folders.h"

#include <QFileInfo>

#include <algorithm>
#include <filesystem>

namespace Quillmere {

namespace {

/// Whether the user has deleted, moved or renamed it. An unplugged disk takes everything away, its folder too, or
/// leaves that as one at which no disk begins any more. A network drive may only fail.
bool IsDeleted(const LocalUploadItem& item, const std::map<QString, bool>& places)
{
    std::error_code failure;
    // An error while looking isn't proof of absence, so the item counts as still there.
    if (std::filesystem::exists(QFile::encodeName(item.Path).toStdString(), failure) || failure)
        return false;
    QString place = item.Path;
    // Climbs to the nearest recorded place. For a chosen folder `/a/b`, the file `/a/b/c.txt`
    // leads through `/a/b` to `/a`, which `MakePlan` has recorded, so the loop ends.
    while (!places.contains(place))
        place = QFileInfo(place).path();
    return QFileInfo::exists(place) && IsDisk(place) == places.at(place);
}

}

LocalUpload::LocalUpload(CurrentSession session, const Target& target, const QStringList& paths,
                         const Patience& patience)
    : m_session(std::move(session)),
      m_target(target),
      m_paths(paths),
      m_patience(patience),
      m_folders{{"", target.Folder}}
{
}

void LocalUpload::Run(const Teller& tell, std::stop_token stop)
{
    m_patience.Repeat([&] { GoOn(tell, stop); }, tell, stop);
}

void LocalUpload::GoOn(const Teller& tell, std::stop_token stop)
{
    if (m_items.empty())
        MakePlan(stop);
    TakeChanges();
    // A request left from a broken attempt is kept, so that its repeat is known as the same one,
    // unless the drive has given it up.
    if (!m_request.isEmpty() && m_target.Drive->HasGivenUp(m_session(), m_request, stop))
        m_request.clear();
    // Continues at the first unfinished item, as `m_done` grows only after `Send` has returned.
    for (; IsUnfinished(); m_done++) {
        const LocalUploadItem& item = m_items[m_done];
        ThrowIfCancelled(stop);
        tell(QString("正在上传 %1/%2 · ").arg(m_done).arg(Count()) + item.Relative);
        Send(item, tell, stop);
        m_bytes += item.Size;
        m_patience.TellProgress();
    }
}

void LocalUpload::MakePlan(std::stop_token stop)
{
    const LocalUploadPlan plan = LocalUploadPlan::Create(m_paths, stop);
    for (const LocalUploadItem& item : plan.Items) {
        // A path without a slash is one the user chose. The folder above it is recorded so that
        // `IsDeleted` finds a place for each item.
        if (!item.Relative.contains('/')) {
            const QString above = QFileInfo(item.Path).path();
            m_places[above] = IsDisk(above);
        }
        if (item.Directory && IsDisk(item.Path))
            m_places[item.Path] = true;
    }
    m_items.assign(plan.Items.begin(), plan.Items.end());
}

void LocalUpload::TakeChanges()
{
    LeaveOutDeleted();
    // Starts from the bytes already sent, since only the remaining items are measured again.
    m_total = m_bytes;
    for (size_t i = m_done; i < Count(); i++) {
        LocalUploadItem& item = m_items[i];
        item.Size = item.Directory ? 0 : QFileInfo(item.Path).size();
        m_total += item.Size;
    }
}

void LocalUpload::LeaveOutDeleted()
{
    // The items stay in the list here. Without them the upload would end as if it had succeeded.
    if (m_done == 0 && std::ranges::all_of(m_items, [&](const auto& item) { return IsDeleted(item, m_places); }))
        return; // there is nothing to go on with
    const QString next = IsUnfinished() ? Next() : "";
    const auto leaveOut = [this](const LocalUploadItem& item) {
        if (!IsDeleted(item, m_places))
            return false;
        if (!item.Directory)
            m_deleted += QFileInfo(item.Path).fileName();
        return true;
    };
    // Finished items are left alone, because removing one would shift what `m_done` points at.
    m_items.erase(std::remove_if(m_items.begin() + ptrdiff_t(m_done), m_items.end(), leaveOut), m_items.end());
    // The open request was meant for the former next item and must not be used for another.
    if (!IsUnfinished() || Next() != next)
        m_request.clear();
}

void LocalUpload::Send(const LocalUploadItem& item, const Teller& tell, std::stop_token stop)
{
    try {
        ValidatePhysicalEntry(item.Path);
        item.Directory ? MakeFolder(item, stop) : SendFile(item, tell, stop);
        // The next item needs a request of its own. After a failure the ID survives for the
        // repeat, except when the request was rejected.
        m_request.clear();
    } catch (const Exception& failure) {
        if (IsRejected(failure))
            m_request.clear();
        throw;
    }
}

void LocalUpload::MakeFolder(const LocalUploadItem& item, std::stop_token stop)
{
    if (m_request.isEmpty())
        m_request = GuidText(QUuid::createUuid());
    m_folders[item.Relative] = m_target.Drive->MakeFolder(
        m_session(), {.ParentId = ParentOf(item), .Name = QFileInfo(item.Path).fileName(), .RequestId = m_request},
        stop);
}

void LocalUpload::SendFile(const LocalUploadItem& item, const Teller& tell, std::stop_token stop)
{
    const InputFile::Version version = InputFile(item.Path).CurrentVersion();
    // The size was taken in `TakeChanges`, so a difference means that the file has changed since.
    if (version.Size != item.Size)
        throw Exception::ForUser(ErrorKind::Io, "本地文件已变化，请重新选择上传。");
    // A file changed since the last attempt is different content, so it can't go on under the old
    // request.
    if (m_request.isEmpty() || version != m_version)
        m_request = GuidText(QUuid::createUuid());
    m_version = version;
    const auto report = [&](qint64 bytes) {
        m_patience.TellProgress(m_bytes + bytes);
        if (bytes < item.Size && m_pace.IsDue()) // else the next item follows
            tell("正在上传 · " + item.Relative + " · " + Display::Size(m_bytes + bytes) + " / " +
                 Display::Size(m_total));
    };
    m_patience.TellProgress(m_bytes);
    m_target.Drive->Upload(
        m_session, {.Path = item.Path, .ParentId = ParentOf(item), .RequestId = m_request, .Progress = report}, stop);
}

const QString& LocalUpload::ParentOf(const LocalUploadItem& item) const
{
    // "a/b.txt" gives "a", and "b.txt" gives the empty key, which stands for the target folder.
    // The entry must exist, so folders have to be made before their contents are sent.
    return m_folders.at(item.Relative.first(std::max<qsizetype>(0, item.Relative.lastIndexOf('/'))));
}

}
