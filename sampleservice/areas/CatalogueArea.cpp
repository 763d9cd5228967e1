/*
 * Answers searches and lookups in the catalogue and keeps each user's favorites. ReadQuery turns
 * the request's parameters into a SearchQuery, which the plain search and the one among favorites
 * share. The catalogue itself is only read; what changes is the Favorites map of the account.
 */
#include "base/Text.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/Routes.h"

namespace Quillmere::Sample {

namespace {

Answer Found(const std::optional<DocumentPage>& page)
{
    return page ? Json(*page) : throw Refusal{422, "INVALID_ARGUMENT", "不支持的排序方式"};
}

Answer Search(Call& call)
{
    return Found(call.Catalogue.Search(ReadQuery(call), call.Now));
}

const DocumentDetail& NamedDocument(const Call& call)
{
    // Text that is no valid id becomes a null QUuid and is looked up like any other.
    const DocumentDetail* document = call.Catalogue.Find(QUuid(call.Name));
    return document ? *document : throw Refusal{404, "DOCUMENT_NOT_FOUND", "资料不存在或已下架"};
}

Answer Detail(Call& call)
{
    return Json(NamedDocument(call));
}

Answer Favorites(Call& call)
{
    return Found(call.Catalogue.Search(ReadQuery(call), call.Now, &call.User().Favorites));
}

/// Reads the state, or changes it first.
Answer Favorite(Call& call)
{
    std::map<QString, DateTime>& favorites = call.User().Favorites;
    // The key comes from the document found, not from the path, so different spellings of one id,
    // such as capitals, meet in one entry. An unknown document is refused for each method, DELETE
    // too.
    const QString id = GuidText(NamedDocument(call).Id);
    if (call.Request.Method == "PUT")
        favorites.emplace(id, call.Now);
    else if (call.Request.Method == "DELETE")
        favorites.erase(id);
    return Json(FavoriteState{favorites.contains(id)});
}

}

SearchQuery ReadQuery(const Call& call)
{
    // An absent or empty parameter means no filter, which differs from a filter by 0. A category's
    // number includes its industry: 203 is the third category of industry 2.
    const auto filter = [&](const QString& name) {
        return call.Query(name).isEmpty() ? std::nullopt : std::optional(call.Number(name, 0));
    };
    return {.Text = call.Query("q"),
            .IndustryId = filter("industry_id"),
            .CategoryId = filter("category_id"),
            .Status = call.Query("document_status"),
            .Sort = call.Query("sort"),
            .Page = call.Page(),
            .PageSize = call.PageSize(),
            .UpdatedAfter = DateTime::FromText(call.Query("updated_after").toLatin1())};
}

Routes CatalogueRoutes()
{
    return {{"GET", "documents", Search},        {"GET", "documents/*", Detail},
            {"GET", "me/favorites", Favorites},  {"GET", "me/favorites/*", Favorite},
            {"PUT", "me/favorites/*", Favorite}, {"DELETE", "me/favorites/*", Favorite}};
}

}
