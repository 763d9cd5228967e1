#include "core/service/PublicInformation.h"
#include "core/service/Categories.h"
#include "core/service/News.h"
#include "core/service/PublicConfig.h"
#include "tests/core/ServiceFixture.h"

#include <QVersionNumber>

namespace Quillmere {

TEST_F(ServiceFixture, AsksForPublicInformationWithoutASession)
{
    const PublicInformation service(Frame);
    Answer = {.Body = "{}"};
    ExpectRequests({
        {[&] { service.Config({}); }, "GET /api/v1/config/public"},
        {[&] { service.Categories({}); }, "GET /api/v1/categories"},
        {[&] { service.StandardUpdates({}, {}); }, "GET /api/v1/standard-updates?q=&status=&days=0&page=1"},
        {[&] { service.StandardUpdates({"GB/T 1.1", "现行", 7, 0, 20}, {}); },
         "GET /api/v1/standard-updates?q=GB%2FT%201.1&status=%E7%8E%B0%E8%A1%8C&days=7&page=0&page_size=20"},
        {[&] { service.CatalogAdditions("", "1.a+", -3, 250, {}); },
         "GET /api/v1/catalog-additions?page=1&page_size=100&through=1.a%2B"},
        {[&] { service.CatalogAdditions("5", "", 2, 0, {}); },
         "GET /api/v1/catalog-additions?page=2&page_size=1&after=5"},
        {[&] { service.Announcements(QVersionNumber({1, 2, 0, 0}), {}); }, "GET /api/v1/announcements?version=1.2.0.0"},
        {[&] { service.Announcements(QVersionNumber(0, 0), {}); }, "GET /api/v1/announcements?version=0.0"},
    });
}

TEST_F(ServiceFixture, ReadsPublicInformation)
{
    const PublicInformation service(Frame);
    Answer = {.Body = R"({"version":"1","mode":"m","features":{"baidu_auth":true,"admin_review":true}})"};
    EXPECT_EQ(service.Config({}), (PublicConfig{"1", "m", PublicFeatures{.BaiduAuth = true, .AdminReview = true}}));

    Answer = {.Body = R"({"items":[{"url":"u","title":"t","standard_no":"n","status":"现行","source_date":"d",
                                    "published_on":"p","effective_on":"e","replaces":"r"}],
                          "total":9,"page":2,"page_size":3,"source_name":"a","source_url":"b","last_success":"c",
                          "latest_date":"f","stale":true})"};
    const StandardUpdatePage updates = service.StandardUpdates({}, {});
    EXPECT_EQ(updates.Items[0], (StandardUpdate{"u", "t", "n", "现行", "d", "p", "e", "r"}));
    EXPECT_EQ(updates, (StandardUpdatePage{updates.Items, 9, 2, 3, "a", "b", "c", "f", true}));

    Answer = {.Body = R"({"items":[{"title":"t"}],"total":9,"page":2,"page_size":3,"has_next":true,"through":"a",
                          "after":"b","first_at":"2026-01-01T00:00:00Z","last_at":"2026-01-01T08:00:00+08:00"})"};
    const CatalogAdditionPage additions = service.CatalogAdditions("", "", 1, 1, {});
    EXPECT_EQ(additions.Items[0].Title, "t");
    EXPECT_EQ(additions, (CatalogAdditionPage{additions.Items, 9, 2, 3, true, "a", "b", Time.Time, Time.Time}));

    Answer = {.Body = R"({"items":[{"id":"i","revision":2,"kind":"update","title":"t","body":"b",
                                    "starts_at":"2026-01-01T00:00:00Z","target_version":"v"}]})"};
    EXPECT_EQ(service.Announcements(QVersionNumber(1), {}).Items[0],
              (Announcement{"i", 2, "update", "t", "b", Time.Time, DateTime(), "v"}));
}

}
