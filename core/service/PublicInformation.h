#pragma once

#include "core/service/News.h"
#include "core/service/PublicConfig.h"
#include "core/service/RequestFrame.h"

class QVersionNumber;

namespace Quillmere {

/// What the service tells everyone, signed in or not.
class PublicInformation
{
public:
    explicit PublicInformation(const RequestFrame& frame) : m_frame(frame) {}

    PublicConfig Config(std::stop_token stop) const;

    /// An empty `status` means every status, 0 days no limit.
    StandardUpdatePage StandardUpdates(const QString& query, const QString& status, int days, int page, int pageSize,
                                       std::stop_token stop) const;

    /// The additions after the cursor `after` up to `through`; an empty one leaves that end open.
    CatalogAdditionPage CatalogAdditions(const QString& after, const QString& through, int page, int pageSize,
                                         std::stop_token stop) const;

    /// For this version of the program.
    AnnouncementPage Announcements(const QVersionNumber& version, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
