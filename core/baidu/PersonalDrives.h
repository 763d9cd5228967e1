#pragma once

#include "core/service/CloudFiles.h"
#include "core/service/CurrentSession.h"
#include "core/service/DownloadProgress.h"
#include "core/service/DownloadTickets.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

class Downloads;
class QuarkDownloads;

struct SavedFile
{
    QString Path;   // absolute
    QString Sha256; // in hexadecimal
};

/// A folder to make in one of the user's drives.
struct NewCloudFolder
{
    QString Provider = "baidu"; // or "quark"
    QString ParentId = "root";  // or a GUID
    QString Name;
    QString RequestId = "";         // the same when the request is repeated; without one, the folder gets a new one
    QString CouponOperationId = {}; // the reservation that pays for a transfer, as the next
    QString CouponItemId = {};
};

/// What the user's Baidu and Quark drives do alike.
class PersonalDrives
{
public:
    PersonalDrives(const RequestFrame& frame, const Downloads& baidu, const QuarkDownloads& quark)
        : m_frame(frame), m_baiduDownloads(baidu), m_quarkDownloads(quark)
    {
    }

    /// Permission to fetch a file from the Baidu drive. Nobody has checked it yet. `couponOperation` as below.
    CloudDownloadTicket BaiduDownloadTicket(const QString& session, const CloudFile& file,
                                            const QString& couponOperation, std::stop_token stop) const;

    /// Saves a file under a path that is free. `couponOperation` pays for a transfer between the drives; else it is
    /// empty. After a failure, a file from the Quark drive goes on where it ended.
    SavedFile DownloadCloud(const CurrentSession& session, const CloudFile& file, const QString& destination,
                            const QString& couponOperation, const DownloadProgress& progress,
                            std::stop_token stop) const;

    /// Returns the new folder's id. "UPLOAD_UNCERTAIN" and "QUARK_UNCERTAIN" mean that there may be one or not, and
    /// that the user must look before trying again.
    QString CreatePersonalFolder(const QString& session, const NewCloudFolder& folder, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
    const Downloads& m_baiduDownloads;
    const QuarkDownloads& m_quarkDownloads;
};

}
