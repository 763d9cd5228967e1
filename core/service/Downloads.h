#pragma once

#include "core/service/DirectDownload.h"
#include "core/service/Documents.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

/// A document that a signed-in user wants to have, as the document's detail showed it.
struct DocumentDownload
{
    QUuid DocumentId;
    FileVersion Version;
    QString Destination;       // a file path that isn't taken yet
    bool AllowOverage = false; // the user agreed to spend coupons
    DownloadProgress Progress;
    std::function<void(int remaining, int limit)> OnQuota; // free downloads left today, and allowed each day
};

/// Fetches documents and drive files.
class Downloads
{
public:
    Downloads(const RequestFrame& frame, std::shared_ptr<HttpClient> fileServers, const Deployment& deployment)
        : m_frame(frame), m_fileServers(std::move(fileServers)), m_deployment(deployment)
    {
    }

    /// Gets the file's address. This is when the service counts the download and spends coupons. Without
    /// `allowOverage`, the user's consent, it refuses a download that costs some with "COUPON_CONFIRM_REQUIRED".
    DownloadTicket DownloadAddress(const QUuid& documentId, const QUuid& versionId, const QString& session,
                                   bool allowOverage, std::stop_token stop) const;

    /// What `DownloadAddress` would cost. Spends nothing.
    DownloadQuote QuoteDownload(const QUuid& documentId, const QUuid& versionId, const QString& session,
                                std::stop_token stop) const;

    /// Returns the path of the saved file, which was checked against the document's digest. Whatever was fetched before
    /// a failure is kept for the next try with the same destination. Nothing is paid for before the destination is
    /// known to be free and the disk has room.
    QString Download(const DocumentDownload& download, const QString& session, std::stop_token stop) const;

    /// Downloads a file of the user's own drive, of which only the size can be checked. Begins anew each time. Returns
    /// the file's SHA-256 in hexadecimal.
    QString DownloadCloudTicket(const CloudDownloadTicket& ticket, const QString& destination,
                                const DownloadProgress& progress, std::stop_token stop) const;

private:
    DownloadTicket Ticket(const DocumentDownload& download, const QString& session, std::stop_token stop) const;
    QString Fetch(const DocumentDownload& download, const QString& session, DownloadTarget& target,
                  std::stop_token stop) const;

    const RequestFrame& m_frame;
    const std::shared_ptr<HttpClient> m_fileServers;
    const Deployment m_deployment;
};

}
