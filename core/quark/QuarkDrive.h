#pragma once

#include "core/drives/Drive.h"

namespace Quillmere {

class QuarkDownloads;
class QuarkUploads;
class RequestFrame;

/// The user's Quark drive. A download from it that has failed goes on where it ended.
class QuarkDrive : public Drive
{
public:
    QuarkDrive(const RequestFrame& frame, const QuarkDownloads& downloads, const QuarkUploads& uploads)
        : m_frame(frame), m_downloads(downloads), m_uploads(uploads)
    {
    }

    FolderPage Read(const QString& session, const FolderPart& part, const LibraryException& incomplete,
                    std::stop_token stop) const override;
    QString MakeFolder(const QString& session, const NewCloudFolder& folder, std::stop_token stop) const override;
    void Upload(const CurrentSession& session, const FileUpload& upload, std::stop_token stop) const override;
    bool HasGivenUp(const QString& session, const QString& requestId, std::stop_token stop) const override;
    QString VersionOf(const QString& session, const CloudFile& file, std::stop_token stop) const override;
    QString Download(const CurrentSession& session, const CloudFile& file, const QString& target,
                     const QString& couponOperation, const DownloadProgress& progress,
                     std::stop_token stop) const override;

private:
    const RequestFrame& m_frame;
    const QuarkDownloads& m_downloads;
    const QuarkUploads& m_uploads;
};

}
