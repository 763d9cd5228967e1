/*
 * Serves a fixed catalogue of made-up documents to searches, lists of additions and requests for
 * details. The constructor builds the documents once; Search and Additions hand out pages of
 * copies, while Detail returns a reference into the catalogue. Some inputs fail or wait on
 * purpose, so that errors and loading can be seen.
 */
#include "desktop/review/ReviewCatalogue.h"

#include "base/Errors.h"
#include "sampleservice/Pages.h"

#include <algorithm>
#include <map>
#include <ranges>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

using Sample::PageOf;

// Additions are the first documents of the catalogue, so there can't be more of them than
// documents.
constexpr int DocumentCount = 65, AdditionCount = 28;

QString TitleOf(int number)
{
    const QString mark = "（UI 验收资料）";
    switch (number) {
    case 1: return "建筑工程资料编制与归档指引" + mark;
    case 2: return "工业项目节能评估与设备选型参考手册" + mark;
    case 3: return "详情加载失败测试资料" + mark;
    case 4: return QString("超长中文标题与行业资料规范阅读体验验收").repeated(7);
    default: return QString("行业资料共建与检索示例 %1").arg(number, 2, 10, QChar('0')) + mark;
    }
}

DocumentDetail MakeDocument(int number)
{
    static constexpr const char* statuses[] = {"unknown", "current", "superseded", "withdrawn", "not_applicable"};
    const bool isOdd = number % 2 == 1;
    DocumentDetail document = NewDocument();
    // The number goes into the first group, 00000001 for document 1, unlike Fixture::Id, which
    // puts it at the end.
    document.Id = QUuid(uint(number), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
    document.Title = TitleOf(number);
    if (number % 3 != 0)
        document.DocumentNo = QString("UI-TEST %1—2026").arg(number, 4, 10, QChar('0'));
    document.IndustryId = isOdd ? 1 : 2;
    document.Industry = isOdd ? "建筑工程" : "工业制造";
    document.CategoryId = 1;
    document.Category = "技术资料";
    // The statuses repeat every five documents: 1 is unknown, 2 current, 6 unknown again. Document
    // 5 is upcoming instead, so the first not_applicable one is 10.
    document.DocumentStatus = number == 5 ? "upcoming" : statuses[(number - 1) % 5];
    if (number == 5)
        document.EffectiveOn = "2027-01-01";
    document.PrimaryFile = FileSummary{isOdd ? "pdf" : "docx", number * 1'048'576};
    // Each document is a day older than the one before, so sorting by time gives the order of the
    // numbers.
    document.UpdatedAt = *DateTime::FromText("2026-10-23T00:00:00+00:00") + -24h * number;
    document.Description =
        "本地 UI 自动化验收内容，用于检查布局、选中、加载、错误、分页和长标题。非真实行业标准，不参与生产检索。";
    document.Publisher = "UI 验收";
    document.Source = "本地原创验收夹具";
    document.VerificationNote = "仅供 UI 验证，未作行业效力核验。";
    return document;
}

std::vector<DocumentDetail> MakeDocuments()
{
    std::vector<DocumentDetail> documents;
    for (int number = 1; number <= DocumentCount; number++)
        documents.push_back(MakeDocument(number));
    return documents;
}

/// An empty status is one that no document has; only an absent one means all.
bool Matches(const DocumentSummary& document, const SearchQuery& query)
{
    // An absent industry or category falls back on the document's own and so lets it through. The
    // text is sought in title and number joined together, and an empty text is found in each.
    return (document.Title + document.DocumentNo).contains(query.Text, Qt::CaseInsensitive) &&
           query.IndustryId.value_or(document.IndustryId) == document.IndustryId &&
           query.CategoryId.value_or(document.CategoryId) == document.CategoryId &&
           (query.Status.isNull() || document.DocumentStatus == query.Status) &&
           (!query.UpdatedAfter || document.UpdatedAt > *query.UpdatedAfter);
}

}

ReviewCatalogue::ReviewCatalogue(const Clock& clock)
    : m_clock(clock), m_loadedAt(clock.Now()), m_documents(MakeDocuments())
{
}

DocumentPage ReviewCatalogue::Search(const SearchQuery& query) const
{
    if (query.Text == "UIOFFLINE")
        throw Exception(ErrorKind::Network, "UI 验收网络故障");
    // Documents of the same time keep their order.
    std::multimap<DateTime, DocumentSummary, std::greater<>> ordered;
    // Unless sorted by time, all share one key, and the multimap keeps equal keys in the order
    // they came.
    for (const DocumentSummary& document : m_documents) {
        if (Matches(document, query))
            ordered.emplace(query.Sort == "updated" ? document.UpdatedAt : DateTime(), document);
    }
    std::vector<DocumentSummary> found;
    std::ranges::copy(std::views::values(ordered), std::back_inserter(found));
    return {PageOf(found, query.Page, query.PageSize), query.Page, query.PageSize, int(found.size())};
}

CatalogAdditionPage ReviewCatalogue::Additions(int page, int pageSize) const
{
    std::vector<DocumentSummary> added(m_documents.begin(), m_documents.begin() + AdditionCount);
    // The first is the newest: number 1 has the loading time, number 28 lies 54 hours before it.
    // Hence LastAt comes from the front and FirstAt from the back.
    for (int i = 0; i < AdditionCount; i++)
        added[size_t(i)].AddedAt = m_loadedAt + -2h * i;
    return {.Items = PageOf(added, page, pageSize),
            .Total = AdditionCount,
            .Page = page,
            .PageSize = pageSize,
            .HasNext = page * pageSize < AdditionCount,
            .Through = "sample-through",
            .After = "sample-after",
            .FirstAt = added.back().AddedAt,
            .LastAt = added.front().AddedAt};
}

const DocumentDetail& ReviewCatalogue::Detail(const QUuid& id, std::stop_token stop) const
{
    const auto found = std::ranges::find(m_documents, id, &DocumentDetail::Id);
    const auto position = found - m_documents.begin();
    // Waits before a failure is thrown. Document 1 takes longest, document 3 always fails, and an
    // unknown id has position 65 and so waits 100 ms too.
    m_clock.Wait(position == 0 ? 800ms : 100ms, stop);
    if (position == 2)
        throw Exception(ErrorKind::Network, "UI 验收故障");
    if (found == m_documents.end())
        throw Exception(ErrorKind::NotFound, "No such document");
    return *found;
}

}
