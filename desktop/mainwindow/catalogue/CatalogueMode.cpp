/*
 * Holds the fixed texts and orders of each mode and turns the user's input into a query for the
 * service. The mode's order key serves as the first sort order, MakeQuery combines it with text
 * and filters, and IsNarrowed tells from the finished query whether anything was left out.
 */
#include "desktop/mainwindow/catalogue/CatalogueMode.h"

#include "base/Text.h"
#include "core/service/SearchQuery.h"

namespace Quillmere {

const CatalogueModeInfo& Describe(CatalogueMode mode)
{
    static const std::vector<DocumentOrder> orders = {{"updated", "最近更新"},
                                                      {"downloads", "下载量排序"},
                                                      {DocumentOrder::IssuedFirst, "发布日期升序"},
                                                      {DocumentOrder::IssuedLast, "发布日期降序"}};
    static const std::vector<DocumentOrder> favoriteOrders = [] {
        std::vector<DocumentOrder> all = orders;
        all.insert(all.begin(), {"favorites", "收藏时间"});
        return all;
    }();
    static const QString hint = "搜索资料名称、标准编号或关键词";
    // Indexed by the enum's value, so the rows must stand in the order of CatalogueMode: News is 3
    // and takes the fourth row.
    static const CatalogueModeInfo modes[] = {
        {"全部资料", hint, "updated", orders},   {"最近更新", hint, "updated", orders},
        {"热门资料", hint, "downloads", orders}, {"标准资讯", "搜索标准号或标准名称", "updated", orders},
        {"资料上新", "", "updated", orders},     {"我的收藏", "搜索已收藏资料", "favorites", favoriteOrders},
    };
    return modes[int(mode)];
}

SearchQuery MakeQuery(const QString& text, const DocumentFilter& filter, const QString& order, const DateTime& now)
{
    SearchQuery query{.Text = text, .Status = filter.Status, .Sort = order};
    // The classification wins over its industry: industry 3 with classification 12 sends 12,
    // industry 3 alone sends 3, and two zeros leave the field unset.
    if (const int id = filter.ClassificationId > 0 ? filter.ClassificationId : filter.IndustryId; id > 0)
        query.IndustryId = id;
    // With 7 days, only what was updated since this time a week ago counts.
    if (filter.UpdatedWithinDays > 0)
        query.UpdatedAfter = now.ToUtc() + -std::chrono::days(filter.UpdatedWithinDays);
    return query;
}

bool IsNarrowed(const SearchQuery& query)
{
    // The sort order doesn't count, as it leaves nothing out.
    return !IsBlank(query.Text) || query.IndustryId || !query.Status.isEmpty() || query.UpdatedAfter;
}

}
