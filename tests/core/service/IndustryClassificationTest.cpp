#include "core/service/IndustryClassification.h"

#include "tests/base/Failure.h"

#include <gtest/gtest.h>

namespace Quillmere {

using Categories = std::vector<Category>;

TEST(IndustryClassification, HasTwoLevels)
{
    const List<Category> entries = {
        {3, "建筑", {}},    {5, "未分类", {}},     {0, "零", {}},      {7, "子", 0},
        {3, "电力", {}},    {8, "建筑 / 桥梁", 3}, {9, "桥梁", 3},     {10, "建筑 / 待分类", 3},
        {11, "建筑/路", 3}, {12, "下层", 8},       {13, "建筑 / ", 3}, {14, "其他", 5},
    };
    using namespace IndustryClassification;
    EXPECT_EQ(Roots(entries), (Categories{{3, "建筑", {}}, {3, "电力", {}}}));
    EXPECT_EQ(Children(entries, 3), (Categories{{8, "桥梁", 3}, {9, "桥梁", 3}, {11, "建筑/路", 3}, {13, "", 3}}));
    for (const int other : {0, 5, 8, 99})
        EXPECT_TRUE(Children(entries, other).empty()) << other;
    EXPECT_EQ(Failure([] { Children({}, 3); }), ErrorKind::Argument);
}

}
