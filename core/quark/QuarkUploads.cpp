#include "core/quark/QuarkUploads.h"

#include "core/drives/SentFile.h"
#include "core/quark/QuarkParts.h"
#include "core/quark/QuarkRequests.h"

#include <QFileInfo>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// Whether the service may have done what was asked although the request failed: the answer is lost, or says one of
/// these codes.
bool IsOpen(const Exception& failure, std::initializer_list<QString> codes = {})
{
    if (const auto* refusal = dynamic_cast<const LibraryException*>(&failure))
        return std::ranges::find(codes, refusal->Code) != codes.end();
    return failure.Kind() == ErrorKind::Network || failure.Kind() == ErrorKind::TimeOut;
}

QuarkUploadStart Announce(const SentFile& file, const FileUpload& upload, std::stop_token stop)
{
    Digest sha256(Digest::Sha256), sha1(Digest::Sha1), md5(Digest::Md5);
    file.ForEachBlock({AddTo(sha256), AddTo(sha1), AddTo(md5)}, stop);
    return {.RequestId = upload.RequestId,
            .ParentId = upload.ParentId,
            .Name = upload.Name,
            .Size = file.Size(),
            .Sha256 = sha256.Value().toHex(),
            .Sha1 = sha1.Value().toHex(),
            .Md5 = md5.Value().toHex(),
            .CouponOperationId = upload.CouponOperationId,
            .CouponItemId = upload.CouponItemId};
}

/// Announces a file. When the answer is lost, the service is asked once whether the file is complete already.
QuarkTask Start(const RequestFrame& frame, const CurrentSession& session, const QuarkUploadStart& start,
                std::stop_token stop)
{
    try {
        return frame.QuarkPost<QuarkTask>(session(), "upload/start", start, stop);
    } catch (const Exception& failure) {
        if (!IsOpen(failure))
            throw;
        try {
            const QuarkTask task = QuarkRequests(frame).QuarkTaskByRequest(session(), start.RequestId, stop);
            if (task.Status == "completed")
                return task;
        } catch (const Exception&) {
            ThrowIfCancelled(stop);
        }
        throw;
    }
}

/// Completes an upload. Returns nothing when the service hasn't confirmed that.
std::optional<QuarkTask> Finish(const RequestFrame& frame, const QString& session, const QuarkUploadFinish& finish,
                                std::stop_token stop)
{
    try {
        const auto task = frame.QuarkPost<QuarkTask>(session, "upload/finish", finish, stop);
        return task.Status == "completed" ? std::optional(task) : std::nullopt;
    } catch (const Exception& failure) {
        if (!IsOpen(failure, {"QUARK_UNCERTAIN", "QUARK_UNRESOLVED_OPERATION"}))
            throw;
        return {};
    }
}

/// Reads a task. It has no status when it can't be read now.
QuarkTask Look(const RequestFrame& frame, const QString& session, const QString& taskId, std::stop_token stop)
{
    try {
        return QuarkRequests(frame).GetQuarkTask(session, taskId, stop);
    } catch (const Exception& failure) {
        if (!IsOpen(failure, {"QUARK_UNAVAILABLE", "QUARK_UNCERTAIN", "QUARK_INVALID_RESPONSE", "HTTP_502", "HTTP_503",
                              "HTTP_504"}))
            throw;
        return {};
    }
}

bool TakesParts(const QuarkTask& task)
{
    constexpr int largest = 64 * 1024 * 1024;
    return task.Status == "uploading" && task.PartSize > 0 && task.PartSize <= largest;
}

}

QuarkTask QuarkUploads::QuarkUpload(const CurrentSession& session, const FileUpload& upload, std::stop_token stop) const
{
    const FileUpload all = WithDefaults(upload);
    const SentFile file(all.Path);
    const QuarkUploadStart start = Announce(file, all, stop);
    file.RequireUnchanged();
    all.Expect(Arrival::UnlessRefused);
    const QuarkTask task = Start(m_frame, session, start, stop);
    if (task.Status == "completed")
        return task;
    if (task.Status == "rejected")
        throw LibraryException("QUARK_WRITE_REJECTED", "夸克明确拒绝写入");
    if (!TakesParts(task)) {
        all.Stage("核验目标目录");
        all.Expect(Arrival::Possible);
        return VerifyQuarkUpload(session, task.Id, stop);
    }
    all.Expect(Arrival::Impossible);
    const auto receipts = QuarkParts(m_frame, *m_uploads, session).Send(file, task, all.Progress, stop);
    file.RequireUnchanged();
    all.Stage("核验目标目录");
    all.Expect(Arrival::Possible);
    const auto finished = Finish(m_frame, session(), {task.Id, receipts}, stop);
    return finished ? *finished : VerifyQuarkUpload(session, task.Id, stop);
}

QuarkTask QuarkUploads::VerifyQuarkUpload(const CurrentSession& session, const QString& taskId,
                                          std::stop_token stop) const
{
    bool isAnswered = true;
    for (int reads = 0; reads < 3 && !taskId.isEmpty(); reads++) {
        if (reads > 0)
            m_clock.Wait(750ms * reads, stop);
        const QuarkTask task = Look(m_frame, session(), taskId, stop);
        isAnswered = !task.Status.isEmpty();
        if (task.Status == "completed")
            return task;
        if (task.Status == "failed" || task.Status == "rejected")
            break;
    }
    const LibraryException open("QUARK_UNCERTAIN", "已读取目标目录核验，尚未确认上传完成；保留缓存，稍后可再次核验。");
    throw isAnswered ? open.Answered() : open;
}

std::vector<QuarkBatchItem> QuarkUploads::QuarkUploadBatch(const CurrentSession& session, const QStringList& paths,
                                                           const QString& folder,
                                                           const std::function<void(qint64)>& progress,
                                                           std::stop_token stop) const
{
    std::vector<QuarkBatchItem> items;
    for (const QString& path : paths) {
        const bool goesOn = items.empty() || items.back().Status == "completed";
        items.push_back(goesOn ? TryUpload(session, {.Path = path, .ParentId = folder, .Progress = progress}, stop)
                               : QuarkBatchItem{.Filename = QFileInfo(path).fileName(), .Status = "not-started"});
    }
    return items;
}

QuarkBatchItem QuarkUploads::TryUpload(const CurrentSession& session, const FileUpload& upload,
                                       std::stop_token stop) const
{
    QuarkBatchItem item{.Filename = QFileInfo(upload.Path).fileName(), .Status = "incomplete"};
    try {
        const QuarkTask task = QuarkUpload(session, upload, stop);
        item.Status = task.Status;
        item.TaskId = task.Id;
    } catch (const LibraryException& refusal) {
        item.ErrorCode = refusal.Code;
    } catch (const Exception&) {
        item.ErrorCode = "QUARK_TRANSFER_INTERRUPTED";
    }
    return item;
}

}
