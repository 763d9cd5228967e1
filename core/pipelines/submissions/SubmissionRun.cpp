#include "core/pipelines/submissions/SubmissionRun.h"

#include "base/Text.h"
#include "base/Threads.h"
#include "core/pipelines/submissions/DocumentSubmissions.h"
#include "core/service/Patience.h"

namespace Quillmere {

void SubmissionRun::Submit(const std::vector<QUuid>& ids, int count)
{
    std::atomic<size_t> next = 0;
    const auto work = [&] {
        for (size_t i = next++; i < ids.size() && !m_pause.Token().stop_requested(); i = next++)
            Submit(ids[i]);
    };
    {
        std::vector<std::jthread> others;
        for (int i = 1; i < count; i++)
            others.push_back(StartThread(work));
        work();
    }
    if (m_reason)
        std::rethrow_exception(m_reason);
    ThrowIfCancelled(m_pause.Token());
}

void SubmissionRun::Submit(const QUuid& id)
{
    const std::stop_source cancellation;
    const auto item = Begin(id, cancellation);
    if (!item)
        return;
    try {
        const LinkedStop stop(m_pause.Token(), cancellation.get_token());
        Conclude(id, SubmitPatiently(*item, stop.Token()));
    } catch (...) {
        End(*item, AfterFailure(std::current_exception(), cancellation.stop_requested()));
    }
}

/// Marks an item as running and returns it. Nothing when the user doesn't want it any more.
std::optional<SubmissionQueueItem> SubmissionRun::Begin(const QUuid& id, const std::stop_source& cancellation)
{
    std::optional<SubmissionQueueItem> begun;
    m_around.Items.Change([&](SubmissionList& items) {
        SubmissionQueueItem* item = FindItem(items, id);
        if (!item || !item->IsPending())
            return false;
        item->State = "running";
        item->Message = "正在准备";
        item->Uploaded = 0;
        m_around.Cancelled.insert_or_assign(id, cancellation);
        begun = *item;
        return true;
    });
    return begun;
}

SubmissionRecord SubmissionRun::SubmitPatiently(const SubmissionQueueItem& item, const std::stop_token& stop)
{
    Patience patience(m_around.Time);
    SubmittedFile file = Describe(item);
    qint64 here = 0; // what a drive's file has come to this computer for counts, and then what leaves it
    file.Progress = [&, show = file.Progress](qint64 bytes) {
        patience.TellProgress(here + bytes);
        show(bytes);
    };
    file.ManifestMade = [&, note = file.ManifestMade](const SubmissionManifest& manifest) {
        here = item.Size;
        note(manifest);
    };
    const auto tell = [&](const QString& text) {
        m_around.Items.Show(item.Id, [&](SubmissionQueueItem& shown) { shown.Message = text; });
    };
    return patience.Repeat([&] { return SubmitOnce(item, file, stop); }, tell, stop);
}

SubmissionRecord SubmissionRun::SubmitOnce(const SubmissionQueueItem& item, const SubmittedFile& file,
                                           const std::stop_token& stop)
{
    if (!m_order.CanContinue())
        throw Exception(ErrorKind::Cancelled, "The queue has no owner any more");
    if (item.CloudSource ? !m_around.Cache.Accepts(item) : !item.IsSourceUnchanged())
        throw item.CloudSource ? LibraryException("INVALID_SUBMISSION", "网盘投稿缓存路径无效，请移除后重新添加。")
                               : LibraryException("UPLOAD_FILE_CHANGED", "文件已移动或修改，请取消该项后重新添加");
    try {
        return item.CloudSource ? m_around.Library.SubmitCloudFile(m_order.Session, *item.CloudSource, file,
                                                                   m_around.Cache.Root(), stop)
                                : m_around.Library.SubmitFile(m_order.Session, file, stop);
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::TimeOut)
            throw RequestFrame::UploadError();
        throw;
    }
}

SubmittedFile SubmissionRun::Describe(const SubmissionQueueItem& item)
{
    const auto show = [this, id = item.Id](const std::function<void(SubmissionQueueItem&)>& change) {
        m_around.Items.Show(id, change);
    };
    SubmittedFile file{
        .Path = item.Path, .Source = item.Source, .RightsConfirmed = item.RightsConfirmed, .BatchId = item.BatchId};
    if (!item.CloudSource) {
        file.Title = item.Title;
        file.DocumentNo = item.DocumentNo;
    }
    file.Progress = [show](qint64 bytes) { show([bytes](SubmissionQueueItem& shown) { shown.Uploaded = bytes; }); };
    file.Stage = [show](const QString& stage) {
        show([&](SubmissionQueueItem& shown) {
            shown.Message = stage;
            shown.Uploaded = 0;
        });
    };
    file.ManifestMade = [this, id = item.Id](const SubmissionManifest& manifest) { NotePrecheck(id, manifest); };
    return file;
}

void SubmissionRun::NotePrecheck(const QUuid& id, const SubmissionManifest& manifest)
{
    m_around.Items.Change([&](SubmissionList& items) {
        SubmissionQueueItem* item = FindItem(items, id);
        const auto precheck = SubmissionPdfPrecheck::FromValidatedManifest(manifest);
        if (item && precheck)
            item->PdfPrecheck = precheck;
        return item && precheck;
    });
}

void SubmissionRun::Conclude(const QUuid& id, const SubmissionRecord& record)
{
    m_around.Items.Change([&](SubmissionList& items) {
        m_around.Cancelled.erase(id);
        if (SubmissionQueueItem* item = FindItem(items, id)) {
            item->SubmissionId = record.Id;
            item->SetServerStatus({record.Id, record.Status, record.UpdatedAt, record.DocumentId});
            item->Uploaded = item->Size;
        }
        return true;
    });
}

/// Decides what becomes of an item after a failure, and ends the run if that was paused, or the session was refused.
/// `isCancelled`: the user doesn't want the item any more.
SubmissionRun::Outcome SubmissionRun::AfterFailure(const std::exception_ptr& failure, bool isCancelled)
{
    const Outcome cancelled{"cancelled", "已取消上传；服务端已有记录仍保留"};
    try {
        std::rethrow_exception(failure);
    } catch (const LibraryException& refusal) {
        if (refusal.Code == "SUBMISSION_ALREADY_INDEXED")
            return {"indexed", "已收录，已跳过上传", refusal.DocumentId ? GuidText(*refusal.DocumentId) : QString()};
        if (isCancelled)
            return cancelled;
        return LibraryException::IsUnauthorized(refusal.Code) ? Pause(failure) : Outcome{"failed", refusal.Message()};
    } catch (const Exception& error) {
        if (isCancelled)
            return cancelled;
        if (error.Kind() == ErrorKind::Cancelled)
            return Pause(failure);
        if (error.IsForUser())
            return {"failed", error.Message()};
    } catch (const std::exception&) {
    }
    return {"failed", "文件读取或网络处理失败，请检查文件后重试"};
}

/// Ends the run, and returns that the item is paused.
SubmissionRun::Outcome SubmissionRun::Pause(const std::exception_ptr& reason)
{
    {
        const std::scoped_lock guard(m_mutex);
        if (!m_end.stop_requested())
            m_reason = reason;
        m_end.request_stop();
    }
    return {"paused", "已暂停，可继续恢复"};
}

void SubmissionRun::End(const SubmissionQueueItem& item, const Outcome& outcome)
{
    if (outcome.State == "cancelled" || outcome.State == "failed")
        m_around.Cache.CleanupCloud(item);
    m_around.Items.Change([&](SubmissionList& items) {
        m_around.Cancelled.erase(item.Id);
        if (SubmissionQueueItem* ended = FindItem(items, item.Id)) {
            ended->State = outcome.State;
            ended->Message = outcome.Message;
            if (outcome.State == "indexed")
                ended->DocumentId = outcome.DocumentId;
        }
        return true;
    });
}

}
