#pragma once

#include "core/service/RequestFrame.h"

class QVersionNumber;

namespace Quillmere {

struct AnnouncementPage;
struct CatalogAdditionPage;
struct CategoryCatalog;
struct PublicConfig;
struct StandardUpdatePage;

struct StandardUpdateQuery
{
    QString Text;
    QString Status; // as in `StandardUpdate`, or empty for all
    int Days = 0;   // only of the last ones; 0 for all
    int Page = 1;
    int PageSize = 30;
};

/// What the service tells everyone, signed in or not.
class PublicInformation
{
public:
    explicit PublicInformation(const RequestFrame& frame) : m_frame(frame) {}

    PublicConfig Config(std::stop_token stop) const;
    CategoryCatalog Categories(std::stop_token stop) const;

    StandardUpdatePage StandardUpdates(const StandardUpdateQuery& query, std::stop_token stop) const;

    /// The additions after the cursor `after` up to `through`; an empty one leaves that end open.
    CatalogAdditionPage CatalogAdditions(const QString& after, const QString& through, int page, int pageSize,
                                         std::stop_token stop) const;

    /// The announcements for this version of the program. The service wants all four parts of its number.
    AnnouncementPage Announcements(const QVersionNumber& version, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
