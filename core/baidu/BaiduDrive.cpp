/*
 * Carries out the operations of `Drive` for Baidu, mostly by turning them into calls through
 * `RequestFrame` and checking the answers. Uploads are passed to `BaiduUpload`, and the bytes of a
 * download to `Downloads`. Tickets are compared with the caller's `CloudFile` before use, so that
 * a file changed since it was listed isn't taken for the old one.
 */
#include "core/baidu/BaiduDrive.h"

#include "core/baidu/BaiduRequests.h"
#include "core/baidu/BaiduUpload.h"
#include "core/drives/TransferSource.h"
#include "core/service/Downloads.h"
#include "core/service/FileServers.h"

namespace Quillmere {

FolderPage BaiduDrive::Read(const QString& session, const FolderPart& part, const LibraryException& incomplete,
                            std::stop_token stop) const
{
    // The cursor is the offset as decimal text; an empty one gives 0, the first page. With offset
    // 100 and 50 items, the next cursor is `150`.
    const int offset = part.Cursor.toInt();
    const CloudPage page = BaiduRequests(m_frame).CloudFiles(session, part.Folder, part.Text, offset, stop);
    // A page without items that promises more would leave the offset where it is, and a caller
    // would ask for the same page again and again.
    if (page.Truncated || (page.HasMore && page.Items.IsEmpty()))
        throw incomplete;
    return {page.Items, page.HasMore, QString::number(offset + int(page.Items.size()))};
}

QString BaiduDrive::MakeFolder(const QString& session, const NewCloudFolder& folder, std::stop_token stop) const
{
    const PersonalUploadCommand command{
        .RequestId = folder.RequestId,
        .ParentId = folder.ParentId,
        .Name = folder.Name,
        .Blocks = List<QString>::Empty(),
        .CouponOperationId = folder.CouponOperationId,
        .CouponItemId = folder.CouponItemId,
    };
    const auto task = m_frame.PersonalPost<PersonalUploadTask>(session, "folders", command, stop);
    if (task.Status == "rejected")
        throw LibraryException("UPLOAD_REJECTED", "百度明确拒绝写入");
    // Only `rejected` is a clear no. Any other outcome, even `completed` without a valid id, may
    // have made the folder, so it is reported as uncertain.
    if (task.Status != "completed" || !ParseGuid(task.DocumentId))
        throw LibraryException("UPLOAD_UNCERTAIN", "新建目录结果待核验").Answered();
    return task.DocumentId;
}

void BaiduDrive::Upload(const CurrentSession& session, const FileUpload& upload, std::stop_token stop) const
{
    BaiduUpload(upload, m_frame, session).Run(*m_uploads, m_frame.Deployment(), stop);
}

bool BaiduDrive::HasGivenUp(const QString&, const QString&, std::stop_token) const
{
    return false;
}

QString BaiduDrive::VersionOf(const QString& session, const CloudFile& file, std::stop_token stop) const
{
    // The ticket serves only for the comparison, which includes the name; nothing is downloaded.
    // The empty coupon operation selects the plain drive path.
    const CloudDownloadTicket ticket = Ticket(session, file, "", stop);
    if (ticket.DocumentId != file.Id || ticket.VersionId != file.VersionId || ticket.Filename != file.Name ||
        ticket.SizeBytes != file.SizeBytes)
        throw LibraryException("DOWNLOAD_VERSION_CHANGED", "源文件已变化，请刷新网盘后重新添加。");
    return GuidText(ticket.VersionId);
}

QString BaiduDrive::Download(const CurrentSession& session, const CloudFile& file, const QString& target,
                             const QString& couponOperation, const DownloadProgress& progress,
                             std::stop_token stop) const
{
    return WithFreshAddress([&] {
        // Each attempt takes a new ticket and compares it anew, since the file may change between
        // them.
        const CloudDownloadTicket ticket = Ticket(session(), file, couponOperation, stop);
        if (ticket.DocumentId != file.Id || ticket.VersionId != file.VersionId || ticket.SizeBytes != file.SizeBytes)
            throw LibraryException("DOWNLOAD_VERSION_CHANGED", "文件已更新，请刷新后下载");
        return m_downloads.DownloadCloudTicket(ticket, target, progress, stop);
    });
}

/// Permission to fetch the file. Nobody has checked it yet.
CloudDownloadTicket BaiduDrive::Ticket(const QString& session, const CloudFile& file, const QString& couponOperation,
                                       std::stop_token stop) const
{
    const QString path = couponOperation.isEmpty() ? "api/v1/me/drive/files/" + GuidText(file.Id) +
                                                         "/download-ticket?version_id=" + GuidText(file.VersionId)
                                                   : TransferSourcePath(couponOperation, file.Id);
    return m_frame.AuthRequest<CloudDownloadTicket>("POST", path, session, stop, Repeat::Harmless);
}

}
