#pragma once

#include "base/DateTime.h"

#include <QString>

#include <vector>

namespace Quillmere {

struct SearchQuery;

/// What the library lists: all documents, in one order or another, news about standards, the documents that were added
/// lately, or the user's favourites.
enum class CatalogueMode { All, Recent, Popular, News, Additions, Favorites };

/// An order in which the service lists documents.
struct DocumentOrder
{
    QString Key;
    QString Label;

    static inline const QString IssuedFirst = "issued_asc", IssuedLast = "issued_desc";
};

struct CatalogueModeInfo
{
    QString Title;
    QString SearchHint; // empty: there is nothing to search
    QString Order;      // the key of the order at first

    /// The orders from which users choose.
    std::vector<DocumentOrder> Orders;
};

const CatalogueModeInfo& Describe(CatalogueMode mode);

/// What the user narrows the list down to. Zero and empty stand for all.
struct DocumentFilter
{
    int IndustryId = 0;
    int ClassificationId = 0; // one of the industry's
    QString Status = "";
    int UpdatedWithinDays = 0;

    bool operator==(const DocumentFilter&) const = default;
};

SearchQuery MakeQuery(const QString& text, const DocumentFilter& filter, const QString& order, const DateTime& now);

/// Whether the user asked for less than everything.
bool IsNarrowed(const SearchQuery& query);

}
