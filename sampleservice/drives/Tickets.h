#pragma once

#include "core/quark/FileRecords.h"
#include "core/quark/UploadRecords.h"
#include "core/service/DownloadTickets.h"
#include "sampleservice/Routes.h"
#include "sampleservice/drives/Drive.h"

/// Permissions to talk to the drives' file servers. The addresses in them work for eight hours.
namespace Quillmere::Sample {

/// Of a document's version.
QString DocumentAddress(const Call& call, const QUuid& versionId);

/// Of a file in a Baidu drive. It leads on to another server.
QString BaiduAddress(const Call& call, const Drive& drive, const DriveFile& file);
/// To which the blocks of uploads are sent.
QString BlockAddress(const Call& call);

CloudDownloadTicket MakeBaiduTicket(const Call& call, const Drive& drive, const DriveFile& file);
QuarkTicket MakeQuarkTicket(const Call& call, const Drive& drive, const DriveFile& file);
QuarkPartTicket MakeQuarkPartTicket(const Call& call, const QuarkUploadPart& part);

}
