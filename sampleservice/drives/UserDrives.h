#pragma once

#include "core/quark/FileRecords.h"
#include "sampleservice/Routes.h"
#include "sampleservice/drives/Drive.h"

namespace Quillmere::Sample {

enum class Provider { Baidu, Quark };

/// The drive of the user who has sent the request. One that isn't bound is refused.
Drive UserDrive(Call& call, Provider provider);

/// Tells whose drive it is. It stays when the same user binds it again.
QString BindingId(const Drive& drive);

/// The file or folder that a request names by its id. What isn't there is refused.
const DriveFile& NamedFile(const Drive& drive, const QString& id);
/// A folder's id. The drive's own is "root", and null in the result.
QUuid NamedFolder(const Drive& drive, const QString& id);

/// A page of a folder's listing, or of what a search below the folder finds. The cursor is left to the caller.
QuarkPage PageOf(const Drive& drive, const QUuid& folder, const QString& text, int page);

}
