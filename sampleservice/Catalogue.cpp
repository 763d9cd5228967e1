/*
 * Makes up a catalogue of sample standards and answers searches in it. What is said about a
 * document is worked out from its position in m_documents and the current day, and file contents
 * are made on demand instead of being kept. The constructor describes each position and enters
 * document and version ids in one map, m_positions, by which the find functions and File get back
 * to the position. Later documents exist from the start but stay out of searches until their time
 * comes.
 */
#include "sampleservice/Catalogue.h"

#include "base/Text.h"
#include "sampleservice/Pages.h"
#include "sampleservice/Pdf.h"
#include "sampleservice/Times.h"
#include "sampleservice/Titles.h"

#include <array>

using namespace std::chrono_literals;

namespace Quillmere::Sample {

namespace {

/// Spreads values over the documents without any order that one could see.
int Scatter(int position, int count)
{
    // Scatter(2, 12) is 15838 % 104729 % 12 = 10. The product is taken in 64 bits, because an int
    // would overflow from position 271182 on. The count must be above zero.
    return int(qint64(position) * 7919 % 104'729 % count);
}

struct StatusPlan
{
    const char* Status;
    int FirstYear; // of issue
    int Years;     // 0 for lately
};

const StatusPlan& PlanOf(int position)
{
    static constexpr StatusPlan plans[] = {
        {"current", 2010, 15},   {"upcoming", 0, 0},    {"superseded", 1998, 12},
        {"withdrawn", 1995, 12}, {"unknown", 2001, 20}, {"not_applicable", 2001, 20},
    };
    // The pattern repeats after 23 positions: 4, 11 and 19 are superseded, and each is followed by
    // a current one. Keep it so, for SubjectOf and Describe take the next position for the newer
    // edition.
    static constexpr int order[] = {0, 1, 0, 0, 2, 0, 0, 0, 3, 0, 0, 2, 0, 0, 4, 0, 0, 0, 0, 2, 0, 5, 0};
    return plans[position < 2 ? position : order[position % std::size(order)]];
}

bool IsSuperseded(int position)
{
    // Describe asks about position - 1, which is -1 for the first document.
    return position >= 0 && PlanOf(position).Status == QLatin1String("superseded");
}

QString MonthOf(int position)
{
    return QString("%1").arg(1 + Scatter(position, 12), 2, 10, QChar('0'));
}

/// A superseded standard is the older edition of the next one, with its title and number.
int SubjectOf(int position)
{
    return IsSuperseded(position) ? position + 1 : position;
}

/// The date of issue. Standards that are still to come were issued lately.
QString IssueDate(int position, const DateTime& today)
{
    const StatusPlan& plan = PlanOf(position);
    if (plan.Years == 0)
        return DayText(today + -24h * (20 + Scatter(position, 100)));
    // Superseded standards get years from 1998 to 2009, current ones from 2010 to 2024, so an
    // older edition is dated before its successor.
    return QString("%1-%2-15").arg(plan.FirstYear + Scatter(position + 17, plan.Years)).arg(MonthOf(position));
}

QString EffectiveDate(int position, const DateTime& today)
{
    if (PlanOf(position).Years == 0)
        return DayText(today + 24h * (30 + Scatter(position, 200)));
    // The year after issue, on the first of the same month: 2008-09-15 gives 2009-09-01.
    return QString("%1-%2-01").arg(IssueDate(position, today).first(4).toInt() + 1).arg(MonthOf(position));
}

QString NumberOf(int position, const DateTime& today)
{
    // Positions 4 and 5 share subject 5, which makes them "QV/T 1006-2008" and "QV/T 1006-2019".
    const int subject = SubjectOf(position);
    return QString(subject % 7 == 3 ? "QV %1-%2" : "QV/T %1-%2")
        .arg(1001 + subject)
        .arg(IssueDate(position, today).first(4));
}

// The subjects go through the industries, then through their topics, then through the kinds.

int IndustryOf(int subject)
{
    // With 10 industries and 8 topics, say, subject 93 has industry 3, topic 1 and round 1.
    return subject % int(Industries().size());
}

int TopicOf(int subject)
{
    return subject / int(Industries().size()) % TopicCount;
}

int RoundOf(int subject)
{
    return subject / int(Industries().size()) / TopicCount;
}

const Kind& KindOf(int subject)
{
    // Adding the topic gives neighbouring topics different kinds within a round, and a topic
    // another kind in the next round, as long as there are several.
    return Kinds()[size_t(RoundOf(subject) + TopicOf(subject)) % Kinds().size()];
}

QString TitleOf(int subject)
{
    // After as many rounds as there are kinds the same titles come round again, so from then on a
    // part number keeps them apart.
    const int part = RoundOf(subject) / int(Kinds().size()) + 1;
    return QString(Industries()[size_t(IndustryOf(subject))].Topics[TopicOf(subject)]) + KindOf(subject).Name +
           (part == 1 ? QString() : QString(" 第%1部分").arg(part));
}

QUuid MakeId(const char* what, int position)
{
    // A version 5 UUID depends on nothing but the namespace and the name, so ids stay the same
    // from run to run. The word before the position keeps documents and their versions apart.
    return QUuid::createUuidV5(QUuid("9e4f1c52-6d0a-4f0e-8a53-1f6f4f4f2b7a"), what + QString::number(position));
}

int PageCountOf(int position)
{
    return position == 0 ? 320 : 1 + Scatter(position, 5);
}

DocumentDetail Describe(int position, const DateTime& today)
{
    const StatusPlan& plan = PlanOf(position);
    const int subject = SubjectOf(position);
    const int industry = IndustryOf(subject), category = KindOf(subject).Category;

    DocumentDetail document = NewDocument();
    document.Id = MakeId("document", position);
    document.Title = TitleOf(subject);
    document.DocumentNo = NumberOf(position, today);
    document.IndustryId = IndustryId(industry);
    document.Industry = Industries()[size_t(industry)].Name;
    document.CategoryId = CategoryId(industry, category);
    document.Category = Categories()[size_t(category)];
    document.DocumentStatus = plan.Status;
    document.IssuedOn = IssueDate(position, today);
    document.EffectiveOn = EffectiveDate(position, today);
    document.AddedAt = today + -1h * (1 + Scatter(position, 9'000));
    // The inner 1 + keeps the divisor above zero, and the result stays below the document's age,
    // so no update lies after today. Position 2 is added 6839 hours before today and updated 2160
    // hours after that.
    document.UpdatedAt = *document.AddedAt + 1h * Scatter(position, 1 + Scatter(position, 9'000));
    document.Description = "规定了" + document.Title + "的术语、要求、检验规则和记录格式。示例资料，并非真实标准。";
    document.Publisher = "示例标准化技术委员会";
    document.Tags = {document.Industry, document.Category};
    document.Source = "内置示例服务";
    document.VerificationNote = "示例文件，大小和校验值真实。";
    if (IsSuperseded(position))
        document.ReplacedBy = {NumberOf(position + 1, today)};
    else if (IsSuperseded(position - 1))
        document.Replaces = {NumberOf(position - 1, today)};
    return document;
}

void AddFile(DocumentDetail& document, int position, const Content& file)
{
    // Size and hash come from the content itself, so File must give the same content whenever it
    // is asked for this document.
    document.PrimaryFile = FileSummary{"pdf", file.Size};
    document.Versions = {
        FileVersion{.Id = MakeId("version", position),
                    .VersionLabel = "正式版",
                    .Filename = QString(document.DocumentNo).replace('/', '_') + " " + document.Title + ".pdf",
                    .Extension = "pdf",
                    .MimeType = "application/pdf",
                    .SizeBytes = file.Size,
                    .Sha256 = Sha256(file),
                    .IsPrimary = true}};
}

/// The client names the narrowest classification that the user chose: an industry, or a category below one.
bool IsClassifiedAs(const DocumentSummary& document, const std::optional<int>& id)
{
    return !id || document.IndustryId == id || document.CategoryId == id;
}

/// Letters and digits alone: people write "QV/T 1213-2023" as "QVT1213" and "QV/T 1213—2023", and titles as "《…》".
QString Essence(QString text)
{
    return text.removeIf([](QChar c) { return !c.isLetterOrNumber(); }).toLower();
}

bool Matches(const DocumentSummary& document, const QStringList& words, const SearchQuery& query)
{
    const auto contains = [&](const QString& word) {
        return Essence(document.Title).contains(word) || Essence(document.DocumentNo).contains(word);
    };
    // A search without words matches every title, and so does a word of mere punctuation, which
    // Essence leaves empty. A category that isn't asked for is compared with itself.
    return std::ranges::all_of(words, contains) && IsClassifiedAs(document, query.IndustryId) &&
           query.CategoryId.value_or(document.CategoryId) == document.CategoryId &&
           (query.Status.isEmpty() || query.Status == document.DocumentStatus) &&
           (!query.UpdatedAfter || document.UpdatedAt > *query.UpdatedAfter);
}

/// Puts the found positions into the order of a sort key; false when there is no such key.
bool Sort(std::vector<int>& found, const std::vector<DocumentDetail>& documents, const QString& key,
          const std::map<QString, DateTime>* favorites)
{
    const auto by = [&](auto value, bool isDescending) {
        std::ranges::sort(found,
                          [&](int a, int b) { return isDescending ? value(b) < value(a) : value(a) < value(b); });
        return true;
    };
    const auto issuedOn = [&](int position) { return documents[size_t(position)].IssuedOn; };
    if (key == "updated")
        return by([&](int position) { return documents[size_t(position)].UpdatedAt; }, true);
    if (key == "downloads")
        return by([](int position) { return Scatter(position, 5'000); }, true);
    if (key == "issued_asc")
        return by(issuedOn, false);
    if (key == "issued_desc")
        return by(issuedOn, true);
    // Without favorites this key falls through to the last line and is refused. With them, at()
    // needs each found position to be a favorite, which Search sees to.
    if (key == "favorites" && favorites)
        return by([&](int position) { return favorites->at(GuidText(documents[size_t(position)].Id)); }, true);
    return key == "relevance" || key.isEmpty();
}

}

Catalogue::Catalogue(const CatalogueOptions& options, const DateTime& now) : m_options(options)
{
    // Drops the time of day: a tick is 100 ns, and a day has 864'000'000'000 of them. At 01:00 the
    // remainder of 36'000'000'000 ticks is one hour.
    const DateTime today = now + -1ns * (now.Ticks % 864'000'000'000 * 100);
    const int count = options.DocumentCount + options.LaterCount;
    m_documents.reserve(size_t(count));
    for (int position = 0; position < count; position++) {
        DocumentDetail& document = m_documents.emplace_back(Describe(position, today));
        // The first later document is added 10 minutes after now, the second 20.
        if (position >= options.DocumentCount)
            document.AddedAt = document.UpdatedAt = now + 10min * (1 + position - options.DocumentCount);
        // Must come before File, which looks the position up and would take a missing id for
        // position 0.
        m_positions.insert(document.Id, position);
        // Positions 20, 45, 70 and so on get no file and no version.
        if (position % 25 == 20) {
            document.IngestionStatus = "pending_ingest";
            document.IsAvailable = false;
        } else {
            AddFile(document, position, File(document));
            m_positions.insert(document.Versions[0].Id, position);
        }
    }
    if (options.DocumentCount > 1)
        m_documents[1].DownloadAccess = "coupon";
}

std::optional<DocumentPage> Catalogue::Search(const SearchQuery& query, const DateTime& now,
                                              const std::map<QString, DateTime>* favorites) const
{
    QStringList words = query.Text.simplified().split(' ', Qt::SkipEmptyParts);
    std::ranges::transform(words, words.begin(), Essence);
    std::vector<int> found;
    for (int position = 0; position < int(m_documents.size()); position++) {
        const DocumentDetail& document = m_documents[size_t(position)];
        if (document.AddedAt <= now && Matches(document, words, query) &&
            (!favorites || favorites->contains(GuidText(document.Id))))
            found.push_back(position);
    }
    // An unknown sort key gives no page at all, unlike a search that finds nothing.
    if (!Sort(found, m_documents, query.Sort, favorites))
        return {};

    std::vector<DocumentSummary> items;
    for (const int position : PageOf(found, query.Page, query.PageSize)) {
        items.push_back(m_documents[size_t(position)]);
        if (favorites)
            items.back().FavoritedAt = favorites->at(GuidText(items.back().Id));
    }
    return DocumentPage{std::move(items), query.Page, query.PageSize, int(found.size())};
}

const DocumentDetail* Catalogue::Find(const QUuid& documentId) const
{
    const int position = m_positions.value(documentId, -1);
    // The map holds version ids too, so the id is compared to turn those away; FindByVersion does
    // the reverse.
    return position >= 0 && m_documents[size_t(position)].Id == documentId ? &m_documents[size_t(position)] : nullptr;
}

const DocumentDetail* Catalogue::FindByVersion(const QUuid& versionId) const
{
    const int position = m_positions.value(versionId, -1);
    return position >= 0 && m_documents[size_t(position)].Id != versionId ? &m_documents[size_t(position)] : nullptr;
}

Content Catalogue::File(const DocumentDetail& document) const
{
    const int position = m_positions.value(document.Id);
    if (m_options.LargeFileBytes > 0 && position == 2)
        return MakeNoise(m_options.LargeFileBytes, 1);
    return MakePdf("Sample document " + QByteArray::number(position + 1), PageCountOf(position));
}

std::chrono::milliseconds Catalogue::Pace(const DocumentDetail& document) const
{
    // A file of 600'000 bytes has 600000 / 8192 + 1 = 74 blocks, which makes the pause 6000 / 74 =
    // 81 ms. Zero blocks don't reach the division: position 0 has a file, and other documents get
    // no pause.
    const qint64 blocks = document.Versions.IsEmpty() ? 0 : document.Versions[0].SizeBytes / 8192 + 1;
    return document.Id == m_documents[0].Id ? std::chrono::milliseconds(6'000 / blocks) : 0ms;
}

}
