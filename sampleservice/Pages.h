/*
 * Cuts one page out of a longer list.
 */
#pragma once

#include "base/List.h"

#include <QtGlobal>

namespace Quillmere::Sample {

/// The items on a page, counted from 1.
template <class Item>
List<Item> PageOf(const std::vector<Item>& all, int page, int pageSize)
{
    const qint64 count = qint64(all.size());
    // Page 3 of 70 items by 30 runs from 60 to 70; page 4 would start at 90, is clamped to 70 and
    // stays empty.
    const qint64 start = std::clamp<qint64>(qint64(page - 1) * pageSize, 0, count);
    const qint64 end = std::clamp<qint64>(start + pageSize, start, count);
    return std::vector(all.begin() + start, all.begin() + end);
}

}
