/*
 * Builds the paths of the service's public queries and leaves sending and parsing to the
 * RequestFrame, which is held by reference and must outlive this object. Free text goes through
 * EscapeData before it enters a query.
 */
#include "core/service/PublicInformation.h"

#include "base/Text.h"
#include "core/service/Categories.h"
#include "core/service/News.h"
#include "core/service/PublicConfig.h"

#include <QVersionNumber>

#include <algorithm>

namespace Quillmere {

PublicConfig PublicInformation::Config(std::stop_token stop) const
{
    return m_frame.Get<PublicConfig>("api/v1/config/public", stop);
}

CategoryCatalog PublicInformation::Categories(std::stop_token stop) const
{
    return m_frame.Get<CategoryCatalog>("api/v1/categories", stop);
}

StandardUpdatePage PublicInformation::StandardUpdates(const StandardUpdateQuery& query, std::stop_token stop) const
{
    QString path = "api/v1/standard-updates?q=" + EscapeData(query.Text) + "&status=" + EscapeData(query.Status) +
                   "&days=" + QString::number(query.Days) + "&page=" + QString::number(query.Page);
    // Left out at its default of 30, which also keeps the path of an ordinary query short; another
    // size is sent without a range check.
    if (query.PageSize != 30) // the service's own
        path += "&page_size=" + QString::number(query.PageSize);
    return m_frame.Get<StandardUpdatePage>(path, stop);
}

CatalogAdditionPage PublicInformation::CatalogAdditions(const QString& after, const QString& through, int page,
                                                        int pageSize, std::stop_token stop) const
{
    // Values out of range are corrected rather than refused: page 0 asks for page 1, and a size of
    // 500 for 100.
    QString path = "api/v1/catalog-additions?page=" + QString::number(std::max(1, page)) +
                   "&page_size=" + QString::number(std::clamp(pageSize, 1, 100));
    if (!after.isEmpty())
        path += "&after=" + EscapeData(after);
    if (!through.isEmpty())
        path += "&through=" + EscapeData(through);
    return m_frame.Get<CatalogAdditionPage>(path, stop);
}

AnnouncementPage PublicInformation::Announcements(const QVersionNumber& version, std::stop_token stop) const
{
    // toString writes just the segments that the number has, so 1.2 would go out as "1.2". The
    // caller has to pass all four.
    return m_frame.AuthRequest<AnnouncementPage>("GET", "api/v1/announcements?version=" + version.toString(),
                                                 std::nullopt, stop);
}

}
