#pragma once

#include "core/drives/FileDownload.h"
#include "core/quark/FileRecords.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

/// Fetches files from the user's Quark drive.
class QuarkDownloads
{
public:
    QuarkDownloads(const RequestFrame& frame, std::shared_ptr<HttpClient> fileServers)
        : m_frame(frame), m_fileServers(std::move(fileServers))
    {
    }

    /// Permission to fetch a file. Nobody has checked it yet.
    QuarkTicket QuarkDownloadTicket(const QString& session, const QUuid& file, std::stop_token stop) const;

    /// Saves a file under a path that is free, and returns its SHA-256 in hexadecimal. After a failure, the next call
    /// with the same path goes on where this one ended, as long as the file in the drive is the same.
    QString QuarkDownload(const CurrentSession& session, const QUuid& file, const QString& target,
                          const FileDownload& options, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
    const std::shared_ptr<HttpClient> m_fileServers;
};

}
