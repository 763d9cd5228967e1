/*
 * Answers requests for general facts about the service and takes in reports from its clients.
 * InformationRoutes ties each method and path to one function, which gets the Call and returns a
 * finished answer. The functions keep no state between requests apart from a fixed table of words;
 * what varies comes from the Call, such as its query, its clock and its catalogue. The two lists
 * drawn from the catalogue work alike: they walk the documents newest first, collect those that
 * pass the filters and only then cut out a page, so totals count matches and not the page.
 */
#include "core/service/Categories.h"
#include "core/service/News.h"
#include "core/service/PublicConfig.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/Pages.h"
#include "sampleservice/Routes.h"
#include "sampleservice/Times.h"
#include "sampleservice/Titles.h"

using namespace std::chrono_literals;

namespace Quillmere::Sample {

namespace {

Answer Config(Call&)
{
    return Json(PublicConfig{
        .Version = "1.0",
        .Mode = "sample",
        .Features = PublicFeatures{.Search = true, .Download = true, .BaiduAuth = true, .Submissions = true}});
}

/// Industries with their categories, and the categories again by themselves.
Answer Categories(Call&)
{
    std::vector<Category> industries, categories;
    for (int industry = 0; industry < int(Industries().size()); industry++) {
        const QString name = Industries()[size_t(industry)].Name;
        industries.push_back({IndustryId(industry), name, {}});
        // Every industry gets the same categories: 3 industries and 4 categories would give 12
        // entries, each named after both and tied to its industry by id. The qualified name is
        // needed because this function hides the other Categories.
        for (int category = 0; category < int(Sample::Categories().size()); category++) {
            categories.push_back({CategoryId(industry, category), name + " / " + Sample::Categories()[size_t(category)],
                                  IndustryId(industry)});
        }
    }
    // Copied, not moved, because the next line still hands over the categories by themselves. In
    // the example the first list then has 3 + 12 = 15 entries, the industries in front.
    std::ranges::copy(categories, std::back_inserter(industries));
    return Json(CategoryCatalog{std::move(industries), std::move(categories)});
}

/// The document's status in the news' own words. Empty for one that makes no news.
QString NewsStatus(const QString& status)
{
    // The keys are values of DocumentStatus. A document whose status has no word here never
    // appears in the news.
    static const std::map<QString, QString> words = {
        {"current", "现行"}, {"upcoming", "即将实施"}, {"superseded", "被代替"}, {"withdrawn", "废止"}};
    const auto found = words.find(status);
    return found == words.end() ? QString() : found->second;
}

Answer StandardUpdates(Call& call)
{
    // Zero days, also the default, sets no limit in time. The status is compared with the
    // translated word, so a client has to send "现行" and not "current".
    const int days = call.Number("days", 0);
    const QString text = call.Query("q"), status = call.Query("status");
    std::vector<StandardUpdate> found;
    for (const DocumentSummary& document : call.Catalogue.NewestFirst(&DocumentSummary::UpdatedAt, call.Now)) {
        const StandardUpdate news{.Url = "https://news.example.test/" + QString(document.DocumentNo).replace(' ', '-'),
                                  .Title = document.Title,
                                  .StandardNo = document.DocumentNo,
                                  .Status = NewsStatus(document.DocumentStatus),
                                  .SourceDate = DayText(document.UpdatedAt),
                                  .PublishedOn = document.IssuedOn,
                                  .EffectiveOn = document.EffectiveOn,
                                  .Replaces = document.Replaces.IsEmpty() ? QString() : document.Replaces[0]};
        // An empty filter lets everything pass. The text is sought in title and number joined by a
        // space, whatever the case. The time limit is strict: with days = 7, a document updated
        // exactly seven days ago is left out.
        if (!news.Status.isEmpty() && (status.isEmpty() || news.Status == status) &&
            (days == 0 || document.UpdatedAt > call.Now + -24h * days) &&
            (news.Title + " " + news.StandardNo).contains(text, Qt::CaseInsensitive))
            found.push_back(news);
    }
    const int page = call.Page(), pageSize = call.PageSize();
    return Json(StandardUpdatePage{.Items = PageOf(found, page, pageSize),
                                   .Total = int(found.size()),
                                   .Page = page,
                                   .PageSize = pageSize,
                                   .SourceName = "示例标准资讯",
                                   .SourceUrl = "https://news.example.test/",
                                   .LastSuccess = QString::fromLatin1(call.Now.ToText()),
                                   .LatestDate = found.empty() ? QString() : found.front().SourceDate});
}

/// Cursors are the times at which documents were added. Without one, the last seven days are meant.
Answer CatalogAdditions(Call& call)
{
    // A cursor is a count of ticks written as a decimal number.
    const QString after =
        call.Query("after").isEmpty() ? QString::number((call.Now + -24h * 7).Ticks) : call.Query("after");
    const QString through = call.Query("through");
    std::vector<DocumentSummary> found;
    for (const DocumentSummary& document : call.Catalogue.NewestFirst(&DocumentSummary::AddedAt, call.Now)) {
        // The window leaves out its start and includes its end: after 100 through 200 takes the
        // ticks 101 to 200. One answer's Through can thus be the next request's after without a
        // document coming twice. Text that is no number counts as 0.
        if (document.IsAvailable && document.AddedAt->Ticks > after.toLongLong() &&
            (through.isEmpty() || document.AddedAt->Ticks <= through.toLongLong()))
            found.push_back(document);
    }
    const int page = call.Page(), pageSize = call.PageSize();
    // HasNext compares the end of this page with the total: with 45 documents and pages of 20,
    // page 2 ends at 40 and has a next one, page 3 doesn't.
    CatalogAdditionPage result{.Items = PageOf(found, page, pageSize),
                               .Total = int(found.size()),
                               .Page = page,
                               .PageSize = pageSize,
                               .HasNext = page * pageSize < int(found.size()),
                               .Through = through,
                               .After = after};
    // The list is newest first, so its back is the earliest addition. Without matches both times
    // stay unset.
    if (!found.empty()) {
        result.FirstAt = found.back().AddedAt;
        result.LastAt = found.front().AddedAt;
        // An open window is closed at the newest match. A client that sends this value back for
        // later pages keeps them steady while more documents are added.
        if (through.isEmpty())
            result.Through = QString::number(result.LastAt->Ticks);
    }
    return Json(result);
}

Answer Announcements(Call& call)
{
    std::vector<Announcement> all = {
        {.Id = "sample-service",
         .Kind = "normal",
         .Title = "欢迎使用示例资料库",
         .Body = "这里的资料、账户和订单都是虚构的，可以放心试用，不会产生费用。"},
        {.Id = "maintenance",
         .Kind = "important",
         .Title = "服务维护通知",
         .Body = "示例服务将在今晚 22:00 至 23:00 维护。\n期间无法检索和下载资料，已开始的下载不受影响。"},
        {.Id = "new-version",
         .Kind = "update",
         .Title = "新版本已发布",
         .Body = "检索更快，下载更稳。",
         .TargetVersion = "9.0"}};
    // Without urgent news just the first announcement remains, the one of kind "normal".
    if (!call.HasUrgentNews)
        std::erase_if(all, [](const Announcement& one) { return one.Kind != "normal"; });
    // The period moves with the clock, from a day ago to 30 days ahead, so the announcements are
    // current at whatever time they are asked for.
    for (Announcement& one : all) {
        one.Revision = 1;
        one.StartsAt = call.Now + -24h;
        one.EndsAt = call.Now + 24h * 30;
    }
    return Json(AnnouncementPage{std::move(all)});
}

// Shared by the three POST routes below. The body isn't read and nothing is stored.
Answer Acknowledge(Call&)
{
    return Done();
}

}

Routes InformationRoutes()
{
    return {{"GET", "config/public", Config},
            {"GET", "categories", Categories},
            {"GET", "standard-updates", StandardUpdates},
            {"GET", "catalog-additions", CatalogAdditions},
            {"GET", "announcements", Announcements},
            {"POST", "reports/heartbeat", Acknowledge},
            {"POST", "reports/errors", Acknowledge},
            {"POST", "me/presence", Acknowledge}};
}

}
