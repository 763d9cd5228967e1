#pragma once

#include "base/Records.h"

namespace Quillmere {

/// An industry, or a category below one.
struct Category
{
    int Id = 0;
    QString Name; // that of a category may begin with its industry's name and " / "
    std::optional<int> ParentId;

    RECORD(Category, Id, Name, ParentId)
};

struct CategoryCatalog
{
    List<Category> Industries; // with the categories below them
    List<Category> Categories;

    RECORD(CategoryCatalog, Industries, Categories)
};

}
