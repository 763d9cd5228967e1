#pragma once

#include "base/DateTime.h"

#include <QString>

namespace Quillmere {

/// What a search or a list of favourites asks for. Travels as a query string only.
struct SearchQuery
{
    QString Text = "";
    std::optional<int> IndustryId;
    std::optional<int> CategoryId;
    QString Status; // empty for all
    QString Sort = "updated";
    int Page = 1;
    int PageSize = 30; // 1 to 100 on the wire
    std::optional<DateTime> UpdatedAfter;

    /// Without the question mark.
    QString ToQueryString() const;

    bool operator==(const SearchQuery&) const = default;
};

}
