#include "desktop/mainwindow/catalogue/FilterBar.h"

#include "core/service/Display.h"
#include "core/service/IndustryClassification.h"
#include "ui/Kit.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <span>

namespace Quillmere {

namespace {

constexpr const char* Statuses[] = {"", "current", "upcoming", "superseded", "withdrawn", "unknown", "not_applicable"};

struct Period
{
    const char* Label;
    int Days;
};
constexpr Period Periods[] = {{"不限更新时间", 0}, {"近 7 天更新", 7}, {"近 30 天更新", 30}, {"近一年更新", 365}};

QStringList StatusLabels()
{
    QStringList labels("全部状态");
    for (const char* status : std::span(Statuses).subspan(1))
        labels += Display::Status(status);
    return labels;
}

QStringList PeriodLabels()
{
    QStringList labels;
    for (const Period& period : Periods)
        labels += period.Label;
    return labels;
}

std::vector<Category> WithAll(const char* all, const std::vector<Category>& entries)
{
    std::vector<Category> offered{{.Id = 0, .Name = all}};
    offered.insert(offered.end(), entries.begin(), entries.end());
    return offered;
}

/// Each list begins with what holds when nothing is chosen.
size_t Chosen(const ComboBox* box)
{
    return size_t(std::max(0, box->SelectedIndex()));
}

void Offer(ComboBox* box, const std::vector<Category>& entries, int chosenId)
{
    const auto chosen = std::ranges::find(entries, chosenId, &Category::Id);
    box->SetItems<Category>(
        entries, [](const Category& entry) { return entry.Name; },
        chosen == entries.end() ? 0 : int(chosen - entries.begin()));
}

}

FilterBar::FilterBar()
    : Border({}),
      m_industry(new ComboBox({}, {.Column = 0, .Height = 30})),
      m_classification(new ComboBox({}, {.Column = 1, .Height = 30})),
      m_status(new ComboBox(StatusLabels(), {.Column = 2, .Height = 30, .MinWidth = 100})),
      m_period(new ComboBox(PeriodLabels(), {.Height = 30, .MinWidth = 128})),
      m_clear(new Button("重置筛选",
                         [this] {
                             ClearFilter();
                             FilterChanged();
                         },
                         {.Style = "flat", .Width = 72, .MinHeight = 30, .Height = 30, .Padding = 0, .FontSize = 12})),
      m_order(new ComboBox({}, {.Height = 30, .MinWidth = 128})),
      m_grid(new Grid("*", "30", {.Spacing = 6}, {m_industry, m_classification, m_status, m_period, m_clear, m_order}))
{
    Element* toolbar = WorkspaceVisuals::Toolbar(m_grid);
    toolbar->Set({.Background = Colors::White, .Padding = {8, 4}});
    SetContent(toolbar);
    m_clear->SetSuccessor(m_industry);
    SetNarrow(false);
    SetIndustries(List<Category>::Empty(), 0, 0);
    Reset(CatalogueMode::All);

    m_industry->SelectionChanged += [this] {
        if (!m_isChoosing)
            Choose([this] { ListClassifications(0); });
        TellFilter();
    };
    for (ComboBox* box : {m_classification, m_status, m_period})
        box->SelectionChanged += [this] { TellFilter(); };
    m_order->SelectionChanged += [this] {
        if (!m_isChoosing)
            OrderChanged();
    };
}

void FilterBar::TellFilter()
{
    if (m_isChoosing)
        return;
    m_clear->Show(Filter() != DocumentFilter());
    FilterChanged();
}

void FilterBar::Choose(const std::function<void()>& change)
{
    const QScopedValueRollback choosing(m_isChoosing, true);
    change();
    m_clear->Show(Filter() != DocumentFilter());
}

DocumentFilter FilterBar::Filter() const
{
    return {.IndustryId = m_industries[Chosen(m_industry)].Id,
            .ClassificationId = m_classifications[Chosen(m_classification)].Id,
            .Status = Statuses[Chosen(m_status)],
            .UpdatedWithinDays = Periods[Chosen(m_period)].Days};
}

QString FilterBar::Order() const
{
    return m_orders[Chosen(m_order)].Key;
}

void FilterBar::SetIndustries(const List<Category>& entries, int industryId, int classificationId)
{
    Choose([&] {
        m_entries = entries.IsAbsent() ? List<Category>::Empty() : entries;
        m_industries = WithAll("全部行业", IndustryClassification::Roots(m_entries));
        Offer(m_industry, m_industries, industryId);
        ListClassifications(classificationId);
    });
}

void FilterBar::ListClassifications(int chosenId)
{
    const int industryId = m_industries[Chosen(m_industry)].Id;
    m_classifications = WithAll("全部分类", IndustryClassification::Children(m_entries, industryId));
    Offer(m_classification, m_classifications, chosenId);
    m_classification->Enable(m_classifications.size() > 1);
}

void FilterBar::ClearFilter()
{
    Choose([this] {
        for (ComboBox* box : {m_industry, m_status, m_period})
            box->Select(0);
        ListClassifications(0);
    });
}

void FilterBar::Reset(CatalogueMode mode)
{
    ClearFilter();
    m_orders = Describe(mode).Orders;
    Choose(
        [this] { m_order->SetItems<DocumentOrder>(m_orders, [](const DocumentOrder& order) { return order.Label; }); });
    ChooseOrder(Describe(mode).Order);
}

void FilterBar::ChooseOrder(const QString& key)
{
    const auto order = std::ranges::find(m_orders, key, &DocumentOrder::Key);
    Choose([&] { m_order->Select(int(order - m_orders.begin())); });
}

void FilterBar::SetNarrow(bool isNarrow)
{
    m_grid->SetColumns(isNarrow ? "104,124,auto,*,auto" : "104,124,auto,auto,72,*,auto");
    m_grid->SetRows(isNarrow ? "30,30" : "30");
    m_period->Set(isNarrow ? Properties{.Row = 1, .Column = 0, .ColumnSpan = 2}
                           : Properties{.Row = 0, .Column = 3, .ColumnSpan = 1});
    m_clear->Set(isNarrow ? Properties{.Row = 1, .Column = 2} : Properties{.Row = 0, .Column = 4});
    m_order->Set({.Column = isNarrow ? 4 : 6});
}

}
