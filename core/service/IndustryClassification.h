#pragma once

#include "core/service/Categories.h"

/// The two levels in which users choose from the catalogue's `Industries`. Entries that stand for what isn't classified
/// yet are left out. An absent list is `ErrorKind::Argument`.
namespace Quillmere::IndustryClassification {

std::vector<Category> Roots(const List<Category>& entries);

/// The categories of one industry, without its name in front of theirs.
std::vector<Category> Children(const List<Category>& entries, int industryId);

}
