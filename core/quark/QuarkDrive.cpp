#include "core/quark/QuarkDrive.h"

#include "core/quark/FileRecords.h"
#include "core/quark/QuarkDownloads.h"
#include "core/quark/QuarkRequests.h"
#include "core/quark/QuarkUploads.h"
#include "core/quark/TaskRecords.h"

namespace Quillmere {

FolderPage QuarkDrive::Read(const QString& session, const FolderPart& part, const LibraryException&,
                            std::stop_token stop) const
{
    return ToFolderPage(QuarkRequests(m_frame).QuarkFiles(session, part, stop));
}

QString QuarkDrive::MakeFolder(const QString& session, const NewCloudFolder& folder, std::stop_token stop) const
{
    const QuarkCommand command{
        .ParentId = folder.ParentId,
        .Name = folder.Name,
        .Confirmed = true,
        .RequestId = folder.RequestId,
        .CouponOperationId = folder.CouponOperationId,
        .CouponItemId = folder.CouponItemId,
    };
    const QuarkTask task = QuarkRequests(m_frame).QuarkWrite(session, "folders", command, stop);
    if (task.Status == "rejected")
        throw LibraryException("QUARK_WRITE_REJECTED", "夸克明确拒绝写入");
    if (task.Status != "completed")
        throw LibraryException("QUARK_UNCERTAIN", "新建目录结果待核验").Answered();
    if (!ParseGuid(task.DocumentId))
        throw LibraryException("QUARK_UNCERTAIN", "目录标识尚未返回，请刷新后重试").Answered();
    return task.DocumentId;
}

void QuarkDrive::Upload(const CurrentSession& session, const FileUpload& upload, std::stop_token stop) const
{
    m_uploads.QuarkUpload(session, upload, stop);
}

bool QuarkDrive::HasGivenUp(const QString& session, const QString& requestId, std::stop_token stop) const
{
    try {
        const QString status = QuarkRequests(m_frame).QuarkTaskByRequest(session, requestId, stop).Status;
        return status == "failed" || status == "rejected";
    } catch (const LibraryException&) { // it knows nothing of it
        return false;
    }
}

QString QuarkDrive::VersionOf(const QString& session, const CloudFile& file, std::stop_token stop) const
{
    const QuarkTicket ticket = m_downloads.QuarkDownloadTicket(session, file.Id, stop);
    if (ticket.DocumentId != GuidText(file.Id) || ticket.Filename != file.Name || ticket.SizeBytes != file.SizeBytes ||
        ticket.MetadataVersion.isEmpty())
        throw LibraryException("QUARK_FILE_CHANGED", "源文件已变化，请刷新网盘后重新添加。");
    return ticket.MetadataVersion;
}

QString QuarkDrive::Download(const CurrentSession& session, const CloudFile& file, const QString& target,
                             const QString& couponOperation, const DownloadProgress& progress,
                             std::stop_token stop) const
{
    return m_downloads.QuarkDownload(session, file.Id, target,
                                     {.Progress = progress, .CouponOperation = couponOperation}, stop);
}

}
