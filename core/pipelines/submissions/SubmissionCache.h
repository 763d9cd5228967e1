#pragma once

#include "core/service/CloudFiles.h"
#include "core/service/SubmissionRecords.h"

#include <functional>

/// The folder on this computer that drive files pass through on their way into the library. All accounts share it. Each
/// file has a folder of its own, which also holds what the next attempt can go on with.
namespace Quillmere {

/// Whether a drive's file has a name, a format and a size that the library takes.
bool CanSubmitCloudFile(const CloudFile& file);

/// The name of the local copy, which has room for all that a download lays beside it.
QString CachedName(const QString& name);

/// Throws "CLOUD_CACHE_LIMIT" when the files below a user's folder and the incoming bytes are more than 512 MiB. `size`
/// tells how much there is.
void CheckCloudSubmissionCacheSpace(const QString& folder, qint64 incomingBytes,
                                    const std::function<qint64(const QString& folder)>& size = {});

/// Deletes a copy and what is left of its download. What can't be deleted stays, and so does what lies behind a link.
void DeleteCloudSubmissionPayload(const QString& path) noexcept;

/// Reads the record beside a copy. Nothing when there is none, or a damaged one.
std::optional<CloudSubmissionCheckpoint> ReadSubmissionCheckpoint(const QString& path);
void WriteSubmissionCheckpoint(const QString& path, const CloudSubmissionCheckpoint& checkpoint);

}
