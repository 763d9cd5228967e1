/*
 * Joins the service, asked through m_frame for tickets and quotes, with DownloadTarget, which
 * holds the destination, and DirectDownload, which transfers the bytes. For a document, Download
 * checks its input and takes the target, then Fetch reserves room, gets a ticket, transfers and
 * renames. A drive file comes with its ticket and goes straight to the transfer.
 */
#include "core/service/Downloads.h"

#include "base/Text.h"
#include "core/service/FileServers.h"

namespace Quillmere {

namespace {

// Used when a ticket tells the downloads left but not the daily limit.
constexpr int UsualDailyLimit = 3;

}

DownloadTicket Downloads::DownloadAddress(const QUuid& documentId, const QUuid& versionId, const QString& session,
                                          bool allowOverage, std::stop_token stop) const
{
    const QString path =
        "api/v1/documents/" + GuidText(documentId) + "/download-ticket?version_id=" + GuidText(versionId);
    return m_frame.AuthRequest<DownloadTicket>("POST", allowOverage ? path + "&allow_overage=true" : path, session,
                                               stop);
}

DownloadQuote Downloads::QuoteDownload(const QUuid& documentId, const QUuid& versionId, const QString& session,
                                       std::stop_token stop) const
{
    return m_frame.AuthRequest<DownloadQuote>(
        "GET", "api/v1/documents/" + GuidText(documentId) + "/download-quote?version_id=" + GuidText(versionId),
        session, stop);
}

QString Downloads::Download(const DocumentDownload& download, const QString& session, std::stop_token stop) const
{
    // This check and the next come before the target is made, so a refused call leaves no folder
    // or partial file behind.
    if (session.isEmpty())
        throw LibraryException("UNAUTHORIZED", "请先登录后下载");
    if (!IsSha256(download.Version.Sha256) || download.Version.SizeBytes < 0)
        throw LibraryException("INVALID_DOWNLOAD_TICKET", "下载信息无效，请重新获取");
    // Lives outside the retried action, so that a second try with a fresh address continues in the
    // same partial file.
    DownloadTarget target(download.Destination);
    return WithFreshAddress([&] { return Fetch(download, session, target, stop); });
}

QString Downloads::Fetch(const DocumentDownload& download, const QString& session, DownloadTarget& target,
                         std::stop_token stop) const
{
    // Must stay ahead of Ticket, whose request counts the download and may spend coupons: a taken
    // name or a lack of room then fails at no cost.
    target.Reserve(download.Version.SizeBytes);
    const DownloadTicket ticket = Ticket(download, session, stop);
    // The ticket has already been counted, so the quota is told before the transfer. A retry with
    // a fresh address tells it again.
    if (ticket.DailyDownloadRemaining && download.OnQuota)
        download.OnQuota(*ticket.DailyDownloadRemaining, ticket.DailyDownloadLimit.value_or(UsualDailyLimit));
    DirectDownload(*m_fileServers, m_deployment, ticket, DirectDownload::Check::Digest, target)
        .Run(download.Progress, stop);
    // Run throws when the digest doesn't match, so such a file never gets its final name.
    return target.Finish();
}

DownloadTicket Downloads::Ticket(const DocumentDownload& download, const QString& session, std::stop_token stop) const
{
    const FileVersion& version = download.Version;
    const DownloadTicket ticket =
        DownloadAddress(download.DocumentId, version.Id, session, download.AllowOverage, stop);
    // DirectDownload checks the bytes against the ticket alone. This comparison ties the ticket to
    // the version that the caller asked for.
    if (ticket.DocumentId != download.DocumentId || ticket.VersionId != version.Id ||
        ticket.SizeBytes != version.SizeBytes || !EqualsIgnoringCase(ticket.Sha256, version.Sha256))
        throw LibraryException("DOWNLOAD_VERSION_CHANGED", "资料版本已更新，请重新打开详情后下载");
    return ticket;
}

QString Downloads::DownloadCloudTicket(const CloudDownloadTicket& ticket, const QString& destination,
                                       const DownloadProgress& progress, std::stop_token stop) const
{
    // Sha256 stays unset because a drive's ticket has none; Check::SizeOnly makes DirectDownload
    // accept that.
    const DownloadTicket direct{.DocumentId = ticket.DocumentId,
                                .VersionId = ticket.VersionId,
                                .DownloadUrl = ticket.DownloadUrl,
                                .Filename = ticket.Filename,
                                .SizeBytes = ticket.SizeBytes,
                                .IssuedAt = ticket.IssuedAt};
    DownloadTarget target(destination);
    target.Partial().RequireRoom(ticket.SizeBytes);
    // The digest is calculated from the received bytes and compared with nothing.
    const QString sha256 = DirectDownload(*m_fileServers, m_deployment, direct, DirectDownload::Check::SizeOnly, target)
                               .Run(Sparse(progress, ticket.SizeBytes, m_frame.Time()), stop);
    target.Finish();
    return sha256;
}

}
