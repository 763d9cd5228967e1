/*
 * Makes folders in the user's Baidu and Quark drives and saves files from them. The provider picks
 * the path: "quark" goes to the Quark classes, and any other value is treated as Baidu. For Baidu,
 * a download first gets a ticket, compares it with the file that the user saw and then fetches the
 * content. Folder requests carry an id and end in one of three ways: the new folder's id, a clear
 * refusal, or an uncertain outcome.
 */
#include "core/baidu/PersonalDrives.h"

#include "base/Text.h"
#include "core/baidu/PersonalUploadRecords.h"
#include "core/drives/TransferSource.h"
#include "core/quark/QuarkDownloads.h"
#include "core/quark/QuarkDrive.h"
#include "core/service/Downloads.h"
#include "core/service/FileServers.h"

#include <QFileInfo>

namespace Quillmere {

namespace {

QString CreateInBaidu(const RequestFrame& frame, const QString& session, const NewCloudFolder& folder,
                      std::stop_token stop)
{
    // A folder goes out as the same command as a file, with size 0 and an empty list of blocks.
    const auto task = frame.PersonalPost<PersonalUploadTask>(session, "folders",
                                                             PersonalUploadCommand{
                                                                 .RequestId = folder.RequestId,
                                                                 .ParentId = folder.ParentId,
                                                                 .Name = folder.Name,
                                                                 .Blocks = List<QString>::Empty(),
                                                                 .CouponOperationId = folder.CouponOperationId,
                                                                 .CouponItemId = folder.CouponItemId,
                                                             },
                                                             stop);
    if (task.Status == "rejected")
        throw LibraryException("UPLOAD_REJECTED", "百度明确拒绝写入");
    // "completed" without a valid GUID also counts as uncertain, since the caller needs the id to
    // use the folder.
    if (task.Status != "completed" || !ParseGuid(task.DocumentId))
        throw LibraryException("UPLOAD_UNCERTAIN", "新建目录结果待核验");
    return task.DocumentId;
}

QString CreateInQuark(const RequestFrame& frame, const QString& session, const NewCloudFolder& folder,
                      std::stop_token stop)
{
    const QuarkTask task = QuarkDrive(frame).QuarkWrite(session, "folders",
                                                        {
                                                            .ParentId = folder.ParentId,
                                                            .Name = folder.Name,
                                                            .Confirmed = true,
                                                            .RequestId = folder.RequestId,
                                                            .CouponOperationId = folder.CouponOperationId,
                                                            .CouponItemId = folder.CouponItemId,
                                                        },
                                                        stop);
    if (task.Status == "rejected")
        throw LibraryException("QUARK_WRITE_REJECTED", "夸克明确拒绝写入");
    if (task.Status != "completed")
        throw LibraryException("QUARK_UNCERTAIN", "新建目录结果待核验");
    // The folder is reported as made, but its id isn't there yet. The code is the same as for an
    // open outcome, and only the message tells the user to refresh.
    if (!ParseGuid(task.DocumentId))
        throw LibraryException("QUARK_UNCERTAIN", "目录标识尚未返回，请刷新后重试");
    return task.DocumentId;
}

void CheckTicket(const CloudDownloadTicket& ticket, const CloudFile& file)
{
    // The ticket describes what the service would send now. If the document, version or size
    // differs from the listed file, the download stops before any content is fetched.
    if (ticket.DocumentId != file.Id || ticket.VersionId != file.VersionId || ticket.SizeBytes != file.SizeBytes)
        throw LibraryException("DOWNLOAD_VERSION_CHANGED", "文件已更新，请刷新后下载");
}

}

CloudDownloadTicket PersonalDrives::BaiduDownloadTicket(const QString& session, const CloudFile& file,
                                                        const QString& couponOperation, std::stop_token stop) const
{
    // Without a coupon operation, the path names the file and its version in the user's own drive.
    // With one, the path is made from the operation and the file's id and doesn't name the
    // version, which `CheckTicket` then compares.
    const QString path = couponOperation.isEmpty() ? "api/v1/me/drive/files/" + GuidText(file.Id) +
                                                         "/download-ticket?version_id=" + GuidText(file.VersionId)
                                                   : TransferSourcePath(couponOperation, file.Id);
    // Asking for a ticket changes nothing in the drive, so the request may be repeated.
    return m_frame.AuthRequest<CloudDownloadTicket>("POST", path, session, stop, Repeat::Harmless);
}

SavedFile PersonalDrives::DownloadCloud(const CurrentSession& session, const CloudFile& file,
                                        const QString& destination, const QString& couponOperation,
                                        const DownloadProgress& progress, std::stop_token stop) const
{
    // Made absolute once, so that the download writes to the same path that the caller gets back.
    const QString path = QFileInfo(destination).absoluteFilePath();
    if (file.Provider == "quark")
        return {path, m_quarkDownloads.QuarkDownload(session, file.Id, path,
                                                     {.Progress = progress, .CouponOperation = couponOperation}, stop)};
    return {path, WithFreshAddress([&] {
                // The ticket is fetched inside the callback, so each run has its own address, is
                // checked again and uses the session that is current then.
                const CloudDownloadTicket ticket = BaiduDownloadTicket(session(), file, couponOperation, stop);
                CheckTicket(ticket, file);
                return m_baiduDownloads.DownloadCloudTicket(ticket, path, progress, stop);
            })};
}

QString PersonalDrives::CreatePersonalFolder(const QString& session, const NewCloudFolder& folder,
                                             std::stop_token stop) const
{
    NewCloudFolder named = folder;
    // The new id stays in this copy and isn't returned. A caller who may have to repeat the
    // request must therefore choose the id beforehand, or the repetition would count as another
    // request.
    if (named.RequestId.isEmpty())
        named.RequestId = GuidText(QUuid::createUuid());
    return folder.Provider == "quark" ? CreateInQuark(m_frame, session, named, stop)
                                      : CreateInBaidu(m_frame, session, named, stop);
}

}
