#pragma once

#include "core/drives/FileDownload.h"
#include "core/drives/FolderProgress.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

struct FolderTree;
struct QuarkTicket;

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
    /// with the same path goes on where this one ended, or begins anew when the file in the drive has changed.
    QString QuarkDownload(const CurrentSession& session, const QUuid& file, const QString& target,
                          const FileDownload& options, std::stop_token stop) const;

    /// Saves a folder with all that it holds as `target`, which must be new, and returns how much that was. Begins anew
    /// each time; files that are complete stay.
    FolderProgress QuarkDownloadDirectory(const CurrentSession& session, const QUuid& folder, const QString& target,
                                          const FolderProgressReceiver& progress, std::stop_token stop) const;

private:
    FolderTree ListDirectory(const CurrentSession& session, const QUuid& folder, std::stop_token stop) const;

    const RequestFrame& m_frame;
    const std::shared_ptr<HttpClient> m_fileServers;
};

}
