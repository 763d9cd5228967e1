/*
 * Shows news about standards as a filtered table, one page at a time, with a summary and a pager
 * below. A new keyword or filter goes to page 1 through GoTo, which keeps the page number and
 * starts Load. Load empties the table, asks the service on a worker and shows the answer if
 * m_requests still accepts it for its generation. The pager takes its state from m_requests too,
 * so it has to be told again whenever a request ends.
 */
#include "desktop/mainwindow/catalogue/StandardUpdatesPanel.h"

#include "base/Text.h"
#include "core/LibraryClient.h"
#include "desktop/panels/LineCell.h"
#include "desktop/panels/ListPlaceholder.h"
#include "desktop/panels/Pager.h"
#include "ui/Kit.h"

#include <QLocale>

namespace Quillmere {

namespace {

constexpr char Caption[] = "标准资讯";

struct Period
{
    const char* Label;
    int Days;
};
// The order is that of the choices in m_period, since Load looks the days up by selected index:
// choice 1 gives 7. The first entry, with 0, stands for all dates.
constexpr Period Periods[] = {{"全部日期", 0}, {"近 7 天", 7}, {"近 30 天", 30}};

// Compares with the service's own words. Any other status, an empty one included, gets the
// secondary color.
QColor StatusColor(const StandardUpdate& update)
{
    return update.Status == "现行"       ? Colors::Success
           : update.Status == "即将实施" ? Colors::Warning
                                         : Colors::Secondary;
}

/// `ifBlank` stands where the source tells nothing.
GridView<StandardUpdate>::Column TextColumn(const QString& header, const QString& width, QString StandardUpdate::* text,
                                            const QColor& color, const QString& ifBlank = "—")
{
    // Copies what it needs, because the cell calls it long after TextColumn has returned.
    const auto shown = [=](const StandardUpdate& update) { return IsBlank(update.*text) ? ifBlank : update.*text; };
    return {.Header = header,
            .Width = width,
            .Cell = LineCell<StandardUpdate>(shown, {.Color = [=](const StandardUpdate&) { return color; }})};
}

QStringList PeriodLabels()
{
    QStringList labels;
    for (const Period& period : Periods)
        labels += period.Label;
    return labels;
}

QString SummaryOf(const StandardUpdatePage& page)
{
    // A page without a date, such as the empty one shown during a load, gets the bare caption. A
    // total of 1234 is written as 1,234.
    if (page.LatestDate.isEmpty())
        return Caption;
    return "最新动态  " + page.LatestDate.simplified() + "  ·  共 " + QLocale(QLocale::Chinese).toString(page.Total) +
           " 条";
}

}

// The status texts are also what Load sends to the service, except the first, which becomes an
// empty status. Changing a label therefore changes the query.
StandardUpdatesPanel::StandardUpdatesPanel(std::shared_ptr<LibraryClient> client)
    : Border({}),
      m_client(std::move(client)),
      m_status(new ComboBox({"全部状态", "现行", "即将实施", "被代替", "废止"}, {.Height = 32, .MinWidth = 100})),
      m_period(new ComboBox(PeriodLabels(), {.Height = 32, .MinWidth = 100})),
      m_table(new GridView(m_updates, {.Row = 40, .Header = 32})),
      m_placeholder(new ListPlaceholder("secondary")),
      m_summary(new OverflowText(Caption, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center})),
      m_pager(new Pager([this](int page) { GoTo(page); }))
{
    // The narrowest window has room for all of them.
    m_table->SetColumns({TextColumn("标准名称", "*>=220", &StandardUpdate::Title, Colors::Text, ""),
                         {.Header = "状态",
                          .Width = "76",
                          .Cell = LineCell<StandardUpdate>(&StandardUpdate::Status, {.Color = &StatusColor})},
                         TextColumn("标准号", "146", &StandardUpdate::StandardNo, Colors::Text, ""),
                         TextColumn("发布日期", "92", &StandardUpdate::PublishedOn, Colors::Secondary),
                         TextColumn("实施日期", "92", &StandardUpdate::EffectiveOn, Colors::Secondary),
                         TextColumn("替代标准", "146", &StandardUpdate::Replaces, Colors::Text),
                         TextColumn("更新日期", "92", &StandardUpdate::SourceDate, Colors::Secondary, "")});
    m_table->SetOverlay(m_placeholder);
    m_placeholder->LeadTo(m_table);
    SetContent(new Rows("auto,*,auto", {.RowSpacing = 8},
                        {new HStack(8, {m_status, m_period}), WorkspaceVisuals::Frame(m_table),
                         new Columns("*,auto", {.Spacing = 8, .Margin = {0, 4}}, {m_summary, m_pager})}));
    // Back to page 1, since the old page number may lie beyond the end of the newly filtered list.
    for (ComboBox* filter : {m_status, m_period})
        filter->SelectionChanged += [this] { GoTo(1); };
}

void StandardUpdatesPanel::Search(const QString& keyword)
{
    m_keyword = keyword.trimmed();
    GoTo(1);
}

void StandardUpdatesPanel::GoTo(int page)
{
    // Kept before the load, so that the retry after a failure asks for this same page.
    m_page = page;
    Spawn(this, Load());
}

Task<> StandardUpdatesPanel::Load()
{
    // Must come before ShowPage, which tells the pager what m_requests holds and whether it is
    // loading.
    const int generation = m_requests.Begin();
    ShowPage({});
    m_placeholder->Tell({"正在读取标准动态…"});
    // Read before the wait, so a filter changed meanwhile belongs to the next load and not to this
    // one.
    const StandardUpdateQuery query{.Text = m_keyword,
                                    .Status = m_status->SelectedIndex() > 0 ? m_status->SelectedText() : "",
                                    .Days = Periods[m_period->SelectedIndex()].Days,
                                    .Page = m_page};
    try {
        const StandardUpdatePage page = co_await OnWorker(this, &LibraryClient::StandardUpdates, m_client, query);
        // Quick changes can have several loads under way. An answer that isn't accepted for its
        // generation changes neither the table nor the placeholder.
        if (m_requests.Complete(generation, page)) {
            ShowPage(page);
            // Seen for an empty result alone, since ShowPage shows the placeholder only when there
            // are no rows.
            m_placeholder->Tell({"没有符合条件的动态", "请调整日期、状态或搜索关键词。"});
        }
    } catch (const std::exception&) {
        if (m_requests.Fail(generation))
            m_placeholder->Tell({"未能读取当前条件下的标准动态", "请检查网络后重试，或调整筛选条件。", "重试",
                                 [this] { GoTo(m_page); }});
    }
    // Needed after a failure, where ShowPage hasn't run since the loading ended.
    ShowPager();
}

void StandardUpdatesPanel::ShowPage(const StandardUpdatePage& page)
{
    m_updates.Set({page.Items.begin(), page.Items.end()});
    m_table->ScrollTo(0);
    m_placeholder->Show(m_updates.Count() == 0);
    m_summary->SetText(SummaryOf(page));
    ShowPager();
}

void StandardUpdatesPanel::ShowPager()
{
    // Without a result the number of pages is unknown, so the pager gets no count instead of a
    // count of 0.
    const std::optional<StandardUpdatePage>& result = m_requests.Result();
    m_pager->Tell(m_page, result ? std::optional(Pager::CountPages(result->Total, result->PageSize)) : std::nullopt,
                  m_requests.IsLoading());
}

}
