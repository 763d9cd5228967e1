#pragma once

#include "base/Text.h"
#include "core/drives/FileUpload.h"
#include "core/drives/FolderTree.h"
#include "core/service/CurrentSession.h"
#include "core/service/DownloadProgress.h"

#include <stop_token>

namespace Quillmere {

/// A folder to make in one of the user's drives.
struct NewCloudFolder
{
    QString ParentId = "root"; // or a GUID
    QString Name;
    QString RequestId = GuidText(QUuid::createUuid()); // the same when the request is repeated
    QString CouponOperationId = {};                    // the reservation that pays for a transfer
    QString CouponItemId = {};                         // the item's id in the source drive
};

/// One of the user's cloud drives, for code that works with any of them. What only one can do is in its own folder.
///
/// A write refused with "UPLOAD_UNCERTAIN" or "QUARK_UNCERTAIN" may have been done: the user must look before trying
/// again.
class Drive
{
public:
    virtual ~Drive() = default;

    /// Reads a part of a folder. Throws `incomplete` when the drive leaves out what the part should hold.
    virtual FolderPage Read(const QString& session, const FolderPart& part, const LibraryException& incomplete,
                            std::stop_token stop) const = 0;
    /// Makes a folder and returns its id.
    virtual QString MakeFolder(const QString& session, const NewCloudFolder& folder, std::stop_token stop) const = 0;
    virtual void Upload(const CurrentSession& session, const FileUpload& upload, std::stop_token stop) const = 0;
    /// Whether the drive never takes up this write again. One that can't tell says no.
    virtual bool HasGivenUp(const QString& session, const QString& requestId, std::stop_token stop) const = 0;

    /// Names the content that the file has now. Refused unless that is what the user has chosen.
    virtual QString VersionOf(const QString& session, const CloudFile& file, std::stop_token stop) const = 0;
    /// Saves a file under a path that is free, and returns its SHA-256 in hexadecimal. `couponOperation` pays for a
    /// transfer between the drives; else it is empty.
    virtual QString Download(const CurrentSession& session, const CloudFile& file, const QString& target,
                             const QString& couponOperation, const DownloadProgress& progress,
                             std::stop_token stop) const = 0;
};

/// Leads to the user's drive of that name, see `LibraryClient::DriveOf`.
using DriveChoice = std::function<const Drive&(const QString& provider)>;

decltype(FolderListing::Read) ReaderOf(const Drive& drive, const CurrentSession& session,
                                       const LibraryException& incomplete, std::stop_token stop);

}
