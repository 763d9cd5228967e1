#pragma once

#include "core/service/UserShareRecords.h"
#include "sampleservice/Routes.h"
#include "sampleservice/drives/DriveRecords.h"

/// Links that anybody can open who has their code.
namespace Quillmere::Sample {

/// Makes a link that works for a week, to something in the drive with this key or, without a drive, to a document.
DocumentShare AddLink(Call& call, const QString& drive, const QUuid& id);

/// Counts a new link, or takes its coupon. `name` is that of the shared file.
void ChargeLink(const Call& call, Account& user, bool allowsCoupon, const QString& name);

/// Links that others have contributed. They lead to the library's documents.
std::vector<UserShareItem> PublicLinks(const Call& call);

/// What the link with this id holds, each folder before what is in it. Nothing when it doesn't open.
std::optional<std::vector<DriveFile>> OpenLink(Call& call, const QString& shareId, const QString& code);

}
