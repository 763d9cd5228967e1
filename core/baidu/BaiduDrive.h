/*
 * Puts a Baidu drive behind the `Drive` interface; the session comes with each call that needs
 * one, and the object keeps no state of its own between calls.
 */
#pragma once

#include "core/drives/Drive.h"

#include <memory>

namespace Quillmere {

class Downloads;
class HttpClient;
class RequestFrame;
struct CloudDownloadTicket;

/// The user's Baidu drive. A download from it that has failed begins anew.
class BaiduDrive : public Drive
{
public:
    BaiduDrive(const RequestFrame& frame, const Downloads& downloads, std::shared_ptr<HttpClient> uploads)
        : m_frame(frame), m_downloads(downloads), m_uploads(std::move(uploads))
    {
    }

    FolderPage Read(const QString& session, const FolderPart& part, const LibraryException& incomplete,
                    std::stop_token stop) const override;
    QString MakeFolder(const QString& session, const NewCloudFolder& folder, std::stop_token stop) const override;
    void Upload(const CurrentSession& session, const FileUpload& upload, std::stop_token stop) const override;
    // Answers false without asking the service, so a caller can't learn here that an upload was
    // abandoned.
    bool HasGivenUp(const QString& session, const QString& requestId, std::stop_token stop) const override;
    QString VersionOf(const QString& session, const CloudFile& file, std::stop_token stop) const override;
    QString Download(const CurrentSession& session, const CloudFile& file, const QString& target,
                     const QString& couponOperation, const DownloadProgress& progress,
                     std::stop_token stop) const override;

private:
    // With an empty `couponOperation` the ticket is for the drive's file, otherwise for the source
    // of that operation.
    CloudDownloadTicket Ticket(const QString& session, const CloudFile& file, const QString& couponOperation,
                               std::stop_token stop) const;

    // Frame and downloads are held by reference and must outlive this object; the upload client is
    // shared.
    const RequestFrame& m_frame;
    const Downloads& m_downloads;
    const std::shared_ptr<HttpClient> m_uploads;
};

}
