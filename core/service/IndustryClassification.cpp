/*
 * Splits the catalogue's flat list into industries and their categories. Children builds on Roots,
 * so both throw for an absent list and agree on what counts as an industry.
 */
#include "core/service/IndustryClassification.h"

#include "base/Errors.h"

#include <algorithm>

namespace Quillmere::IndustryClassification {

static bool IsCatchAll(const QString& name)
{
    return name == "未分类" || name == "待分类";
}

std::vector<Category> Roots(const List<Category>& entries)
{
    if (entries.IsAbsent())
        throw Exception(ErrorKind::Argument, "The catalogue has no industries");
    std::vector<Category> roots;
    std::ranges::copy_if(entries, std::back_inserter(roots), [](const Category& entry) {
        return !entry.ParentId && entry.Id > 0 && !IsCatchAll(entry.Name);
    });
    return roots;
}

std::vector<Category> Children(const List<Category>& entries, int industryId)
{
    const std::vector<Category> roots = Roots(entries);
    // Searched among the roots, so the id of a subcategory or of a catch-all entry gives an empty
    // result.
    const auto industry = std::ranges::find(roots, industryId, &Category::Id);
    std::vector<Category> children;
    if (industry == roots.end())
        return children;
    const QString prefix = industry->Name + " / ";
    // Taken by value, because the name is shortened in the copy.
    for (Category entry : entries) {
        if (entry.ParentId != industryId)
            continue;
        if (entry.Name.startsWith(prefix))
            entry.Name = entry.Name.sliced(prefix.size());
        // Tested after the prefix is gone: "X / 未分类" is recognized only once it reads "未分类".
        if (!IsCatchAll(entry.Name))
            children.push_back(entry);
    }
    return children;
}

}
