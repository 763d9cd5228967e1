#include "core/pipelines/submissions/SubmissionQueue.h"

#include "base/AnswerWithin.h"
#include "base/Digest.h"
#include "base/Errors.h"
#include "base/Text.h"
#include "core/pipelines/submissions/SubmissionCache.h"
#include "platform/Folders.h"

#include <QScopeGuard>
#include <QStringList>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

QString KeyOf(const QString& userId)
{
    return QString::fromLatin1(Digest::Of(Digest::Sha256, userId.toUtf8()).toHex());
}

QString Summary(int added, qsizetype skipped, const QString& what, const QString& whatNot, const QString& obstacle)
{
    const QString text = QString("已添加 %1 %2").arg(added).arg(what);
    const QString end = obstacle.isEmpty() ? "" : "。" + obstacle;
    return skipped == 0 ? text : text + QString("；%1 %2").arg(skipped).arg(whatNot) + end;
}

bool IsSameFile(const SubmissionQueueItem& a, const SubmissionQueueItem& b)
{
    return IsSamePath(a.Path, b.Path);
}

/// Whether both are the same drive file. Once the earlier one is finished, the same file can come again.
bool IsSameDriveFile(const SubmissionQueueItem& known, const SubmissionQueueItem& added)
{
    return !known.IsFinished() && known.CloudSource && known.CloudSource->Id == added.CloudSource->Id &&
           known.CloudSource->Provider == added.CloudSource->Provider;
}

/// The latest snapshot of each submission.
std::map<QUuid, SubmissionStatusSnapshot> LatestOf(const List<SubmissionStatusSnapshot>& snapshots)
{
    std::map<QUuid, SubmissionStatusSnapshot> latest;
    for (const SubmissionStatusSnapshot& snapshot : snapshots) {
        const std::optional<QUuid> id = ParseGuid(snapshot.Id);
        if (!id || IsBlank(snapshot.Status))
            continue;
        const auto [known, isNew] = latest.try_emplace(*id, snapshot);
        if (!isNew && snapshot.UpdatedAt > known->second.UpdatedAt)
            known->second = snapshot;
    }
    return latest;
}

}

SubmissionQueue::SubmissionQueue(const QString& userId, const QString& folder, const QString& cacheFolder,
                                 std::function<void()> changed, const Clock& clock)
    : m_userKey(KeyOf(userId)), m_clock(clock), m_items(folder + "/" + m_userKey + ".json", std::move(changed))
{
    UseCache(cacheFolder);
}

void SubmissionQueue::UseCache(const QString& cacheFolder)
{
    const auto cache = std::make_shared<const UserSubmissionCache>(cacheFolder, m_userKey);
    m_cache = cache;
    std::vector<QString> copies;
    m_items.Change([&](SubmissionList& items) {
        copies = cache->TakeOver(items);
        return !copies.empty();
    });
    if (!copies.empty())
        AnswerWithin(2s, [copies] { // their disk may hang
            std::ranges::for_each(copies, DeleteCloudSubmissionPayload);
            return true;
        });
}

QString SubmissionQueue::Add(const QStringList& paths, const QString& title, const QString& documentNo)
{
    std::vector<SubmissionQueueItem> items;
    for (const QString& path : paths) {
        if (auto item = MakeQueueItem(path)) {
            item->Title = title;
            item->DocumentNo = documentNo;
            items.push_back(*item);
        }
    }
    const Addition added = Add(std::move(items), IsSameFile);
    return Summary(added.Count, paths.size() - added.Count, "个文件", "个重复、格式不支持、超限或不可用文件未添加",
                   added.Obstacle);
}

QString SubmissionQueue::AddCloud(const std::vector<CloudFile>& files)
{
    if (m_isRunning)
        return "请暂停当前队列后再添加网盘文件。";
    std::vector<SubmissionQueueItem> items;
    for (const CloudFile& file : files) {
        if (CanSubmitCloudFile(file))
            items.push_back(MakeQueueItem(file, m_cache.load()->CloudPath(file)));
    }
    const Addition added = Add(std::move(items), IsSameDriveFile);
    return Summary(added.Count, qsizetype(files.size()) - added.Count, "个网盘文件",
                   "个文件夹、重复、超限或不支持的项目未添加", added.Obstacle);
}

SubmissionQueue::Addition SubmissionQueue::Add(std::vector<SubmissionQueueItem> items, IsKnown isKnown)
{
    const QUuid batch = QUuid::createUuid();
    Addition added;
    m_items.Change([&](SubmissionList& all) {
        for (SubmissionQueueItem& item : items) {
            const auto same = std::ranges::find_if(all, [&](const auto& known) { return isKnown(known, item); });
            if (same != all.end()) {
                if (same->IsFinished())
                    added.Obstacle = "“" + item.DisplayName() + "”已在队列中，请先清理已完成，再重新添加。";
            } else if (all.size() == SubmissionItems::Most) {
                added.Obstacle = "队列已满，请先清理已完成。";
            } else {
                item.BatchId = batch;
                all.push_back(item);
                added.Count++;
            }
        }
        return added.Count > 0;
    });
    return added;
}

void SubmissionQueue::Cancel(const QUuid& id)
{
    std::optional<std::stop_source> running;
    std::optional<SubmissionQueueItem> cancelled;
    m_items.Change([&](SubmissionList& items) {
        if (const auto stop = m_cancellations.find(id); stop != m_cancellations.end())
            running = stop->second;
        SubmissionQueueItem* item = FindItem(items, id);
        if (running || !item || item->IsFinished())
            return false;
        item->State = "cancelled";
        item->Message = "已从上传队列取消；服务端已有记录仍保留";
        cancelled = *item;
        return true;
    });
    if (running)
        running->request_stop(); // the run says what becomes of it
    if (cancelled)
        m_cache.load()->CleanupCloud(*cancelled);
}

void SubmissionQueue::RemoveFinished()
{
    m_items.Change(
        [](SubmissionList& items) { return std::erase_if(items, std::mem_fn(&SubmissionQueueItem::IsFinished)) > 0; });
}

std::vector<QUuid> SubmissionQueue::TrackedSubmissionIds() const
{
    std::vector<QUuid> ids;
    for (const SubmissionQueueItem& item : Items()) {
        const std::optional<QUuid> id = item.TrackedId();
        if (id && std::ranges::find(ids, *id) == ids.end())
            ids.push_back(*id);
    }
    return ids;
}

void SubmissionQueue::ApplyServerStatuses(const List<SubmissionStatusSnapshot>& snapshots)
{
    const auto latest = LatestOf(snapshots);
    m_items.Change([&](SubmissionList& items) {
        bool hasChanged = false;
        for (SubmissionQueueItem& item : items) {
            const std::optional<QUuid> id = item.TrackedId();
            const auto snapshot = id ? latest.find(*id) : latest.end();
            if (snapshot != latest.end())
                hasChanged |= item.SetServerStatus(snapshot->second);
        }
        return hasChanged;
    });
}

void SubmissionQueue::Run(const DocumentSubmissions& library, const SubmissionOrder& order, std::stop_token stop)
{
    if (!order.RightsConfirmed || m_isRunning.exchange(true))
        return;
    const auto end = qScopeGuard([this] {
        m_isRunning = false;
        m_items.Change([](SubmissionList&) { return true; });
    });
    const std::vector<SubmissionQueueItem> selected = Select(order);
    if (PersistenceFailed())
        throw Exception::ForUser(ErrorKind::Io, "无法保存投稿队列，请检查本机目录权限或可用空间。");
    std::vector<QUuid> ids;
    std::ranges::transform(selected, std::back_inserter(ids), &SubmissionQueueItem::Id);
    const bool hasDriveFile =
        std::ranges::any_of(selected, [](const SubmissionQueueItem& item) { return item.CloudSource.has_value(); });
    const std::shared_ptr<const UserSubmissionCache> cache = m_cache;
    SubmissionRun({library, *cache, m_items, m_cancellations, m_clock}, order, stop).Submit(ids, hasDriveFile ? 1 : 2);
}

/// Picks the items for a run, and notes in them what the user says of them.
std::vector<SubmissionQueueItem> SubmissionQueue::Select(const SubmissionOrder& order)
{
    std::vector<SubmissionQueueItem> selected;
    m_items.Change([&](SubmissionList& items) {
        for (SubmissionQueueItem& item : items) {
            if (!item.IsPending() || order.Only.value_or(item.Id) != item.Id)
                continue;
            item.RightsConfirmed = true;
            if (!item.CloudSource)
                item.Source = order.Source.trimmed();
            selected.push_back(item);
        }
        return true;
    });
    return selected;
}

}
