#pragma once

#include "core/drives/FileDownload.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

struct BaiduShareTicket;
struct ShareItem;

/// Fetches files that a share link has brought into the user's Baidu drive. Each is saved under a path that is free,
/// and its SHA-256 returned in hexadecimal. After a failure, the next call with the same path goes on where this one
/// ended, or begins anew when the file in the drive has changed.
class BaiduDownloads
{
public:
    BaiduDownloads(const RequestFrame& frame, std::shared_ptr<HttpClient> fileServers, const Deployment& deployment)
        : m_frame(frame), m_fileServers(std::move(fileServers)), m_deployment(deployment)
    {
    }

    /// Fetches the file. An address that has expired is asked for anew once.
    QString BaiduShareDownload(const CurrentSession& session, const ShareItem& item, const QString& target,
                               const FileDownload& options, std::stop_token stop) const;
    QString DownloadBaiduTicket(const BaiduShareTicket& ticket, const QString& target, const FileDownload& options,
                                std::stop_token stop) const;

private:
    BaiduShareTicket Ticket(const QString& session, const ShareItem& item, std::stop_token stop) const;

    const RequestFrame& m_frame;
    const std::shared_ptr<HttpClient> m_fileServers;
    const Deployment m_deployment;
};

}
