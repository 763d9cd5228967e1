#pragma once

#include "core/quark/FileRecords.h"
#include "core/quark/UploadRecords.h"
#include "core/service/DownloadTickets.h"
#include "sampleservice/Routes.h"
#include "sampleservice/drives/Drive.h"

/// The drives' file servers, and the permissions to talk to them. The addresses in those work for eight hours.
namespace Quillmere::Sample {

/// The file, or the part of it that the request asks for.
Answer SendFile(const Call& call, const Content& file, std::chrono::milliseconds pace, const QByteArray& type);

/// Answers for the drives' file servers. Nothing when the request goes to another host.
std::optional<Answer> AskFileServer(Call& call);

/// The address of a document's version.
QString DocumentAddress(const Call& call, const QUuid& versionId);

/// The address of a user's picture in the Baidu drive. Anybody may see it.
QString AvatarAddress(const Call& call, const QString& userId);

/// The address of a file in a Baidu drive. It leads on to another server.
QString BaiduAddress(const Call& call, const Drive& drive, const DriveFile& file);
/// The address to which the blocks of uploads are sent.
QString BlockAddress(const Call& call);

CloudDownloadTicket MakeBaiduTicket(const Call& call, const Drive& drive, const DriveFile& file);
QuarkTicket MakeQuarkTicket(const Call& call, const Drive& drive, const DriveFile& file);
QuarkPartTicket MakeQuarkPartTicket(const Call& call, const QuarkUploadPart& part);

}
