/*
 * Checks how a search becomes a query string and how the catalogue's calls become requests to the
 * service. The catalogue cases put a reply into the fixture's Answer, make the call and compare
 * the request that Sent() returns or the refusal that was thrown.
 */
#include "core/service/Catalogue.h"
#include "core/service/SearchQuery.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST(SearchQuery, TravelsAsAQueryString)
{
    EXPECT_EQ(SearchQuery().ToQueryString(), "q=&page=1&page_size=30&sort=updated");
    // Page and PageSize are brought into range when written, -5 to 1 and 500 to 100. An id of 0
    // still counts as set and is sent.
    const SearchQuery full{.Text = "GB/T 现",
                           .IndustryId = 0,
                           .CategoryId = 7,
                           .Status = "current",
                           .Page = -5,
                           .PageSize = 500,
                           .UpdatedAfter = DateTime::FromText("2024-05-01T16:00:00.5+08:00")};
    // The time is sent in UTC with seven decimals, so 16:00:00.5 at +08:00 becomes 08:00:00.5 at
    // +00:00.
    EXPECT_EQ(full.ToQueryString(), "q=GB%2FT%20%E7%8E%B0&page=1&page_size=100&sort=updated&industry_id=0&category_id=7"
                                    "&document_status=current&updated_after=2024-05-01T08%3A00%3A00.5000000%2B00%3A00");
}

TEST_F(ServiceFixture, SearchesAndTellsWhenAFilterIsUnknown)
{
    const Catalogue catalogue(Frame);
    Answer = {.Body = R"({"items":[{"title":"混凝土"}],"page":1,"page_size":30,"total":1})"};
    EXPECT_EQ(catalogue.Search({}, {}).Items[0].Title, "混凝土");
    EXPECT_EQ(Sent(), "GET /api/v1/documents?q=&page=1&page_size=30&sort=updated");

    Answer = {.Status = 422, .Headers = {{"X-Request-ID", "r1"}}};
    // Both statuses get the same 422 answer, so the different codes can only come from the filter
    // that was asked for.
    const auto code = [&](const QString& status) {
        return Refusal([&] { catalogue.Favorites("s", {.Status = status}, {}); });
    };
    EXPECT_EQ(code("upcoming").Code, "UPCOMING_FILTER_UNAVAILABLE");
    EXPECT_EQ(code("upcoming").RequestId, "r1");
    EXPECT_EQ(code("current").Code, "HTTP_422");
}

TEST_F(ServiceFixture, ReadsAndSetsFavourites)
{
    const Catalogue catalogue(Frame);
    // The id is given in capitals because the path must carry it in lower case.
    const QUuid id("67C8770B-44F1-410A-AB9A-F9B5446F13EE");
    Answer = {.Body = R"({"is_favorite":true})"};
    EXPECT_TRUE(catalogue.SetFavorite("s", id, true, {}).IsFavorite);
    EXPECT_EQ(Sent(), "PUT /api/v1/me/favorites/67c8770b-44f1-410a-ab9a-f9b5446f13ee Bearer s");
    catalogue.SetFavorite("s", id, false, {});
    EXPECT_EQ(Sent(), "DELETE /api/v1/me/favorites/67c8770b-44f1-410a-ab9a-f9b5446f13ee Bearer s");
}

}
