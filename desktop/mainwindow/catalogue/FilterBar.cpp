/*
 * Turns the selections in a row of lists into a DocumentFilter and the key of an order. Changes by
 * the user come in through the lists' events and go out as FilterChanged or OrderChanged. Changes
 * by program run inside Choose, which sets m_isChoosing so that those events stay silent. Reset
 * ties the bar to a mode by clearing the filters and swapping in that mode's orders.
 */
#include "desktop/mainwindow/catalogue/FilterBar.h"

#include "core/service/Display.h"
#include "desktop/mainwindow/catalogue/IndustryChoice.h"
#include "ui/Kit.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <span>

namespace Quillmere {

namespace {

// Filter uses the selected index directly in this table, so its order must match the items that
// StatusLabels builds. The first entry stands for no restriction and gets its label there.
constexpr const char* Statuses[] = {"", "current", "upcoming", "superseded", "withdrawn", "unknown", "not_applicable"};

struct Period
{
    const char* Label;
    int Days;
};
// Labels and days share one table, so the index of a list item also finds its days: the third
// item, index 2, gives 30. Zero days stands for no limit.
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

/// The index of the chosen item. The first one holds when nothing is chosen.
size_t Chosen(const ComboBox* box)
{
    return size_t(std::max(0, box->SelectedIndex()));
}

}

FilterBar::FilterBar()
    : Border({}),
      m_status(new ComboBox(StatusLabels(), {.Column = 2, .Height = 30, .MinWidth = 100})),
      m_period(new ComboBox(PeriodLabels(), {.Height = 30, .MinWidth = 128})),
      m_clear(new Button("重置筛选",
                         [this] {
                             ClearFilter();
                             // Raised by hand, as ClearFilter works silently. Listeners thus hear
                             // of one change, not one for each list that was reset.
                             FilterChanged();
                         },
                         {.Style = "flat", .Width = 72, .MinHeight = 30, .Height = 30, .Padding = 0, .FontSize = 12})),
      m_order(new ComboBox({}, {.Height = 30, .MinWidth = 128})),
      m_grid(new Grid("*", "30", {.Spacing = 6},
                      {m_industry.Industries(), m_industry.Classifications(), m_status, m_period, m_clear, m_order}))
{
    Element* toolbar = WorkspaceVisuals::Toolbar(m_grid);
    toolbar->Set({.Background = Colors::White, .Padding = {8, 4}});
    SetContent(toolbar);
    m_industry.Industries()->Set({.Column = 0});
    m_industry.Classifications()->Set({.Column = 1});
    m_clear->SetSuccessor(m_industry.Industries());
    m_clear->setObjectName("resetFilters");
    m_period->setObjectName("updatedFilter");
    SetNarrow(false);
    // Also fills m_orders, which Order indexes without checking, so it has to happen before anyone
    // can ask for the order.
    Reset(CatalogueMode::All);

    m_industry.Changed += [this] { TellFilter(); };
    for (ComboBox* box : {m_status, m_period})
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
    // The reset button is of use only while the filter differs from the default one.
    m_clear->Show(Filter() != DocumentFilter());
    FilterChanged();
}

void FilterBar::Choose(const std::function<void()>& change)
{
    // Puts back the former value rather than false, so a nested call wouldn't end the silence of
    // the outer one.
    const QScopedValueRollback choosing(m_isChoosing, true);
    change();
    // TellFilter returns early during the change, so the button is brought up to date here.
    m_clear->Show(Filter() != DocumentFilter());
}

DocumentFilter FilterBar::Filter() const
{
    return {.IndustryId = m_industry.IndustryId(),
            .ClassificationId = m_industry.ClassificationId(),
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
        m_industry.SetEntries(entries);
        // Has to follow SetEntries, because the ids are looked up among the new entries. An id
        // that isn't there falls back to the item for all.
        m_industry.Choose(industryId, classificationId);
    });
}

void FilterBar::ClearFilter()
{
    Choose([this] {
        // Id 0 belongs to the item for all in both lists.
        m_industry.Choose(0, 0);
        for (ComboBox* box : {m_status, m_period})
            box->Select(0);
    });
}

void FilterBar::Reset(CatalogueMode mode)
{
    ClearFilter();
    // The list and m_orders must hold the same orders in the same sequence, since Order maps the
    // selected index to a key. Both are therefore replaced before the mode's own order is chosen.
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
    // The "*" column takes up the spare width and pushes the order list to the right: it sits in
    // column 4 of five when narrow and in column 6 of seven when wide.
    m_grid->SetColumns(isNarrow ? "104,124,auto,*,auto" : "104,124,auto,auto,72,*,auto");
    m_grid->SetRows(isNarrow ? "30,30" : "30");
    // Both layouts name the same properties, so that going back to one line also undoes the row
    // and the span of two columns.
    m_period->Set(isNarrow ? Properties{.Row = 1, .Column = 0, .ColumnSpan = 2}
                           : Properties{.Row = 0, .Column = 3, .ColumnSpan = 1});
    m_clear->Set(isNarrow ? Properties{.Row = 1, .Column = 2} : Properties{.Row = 0, .Column = 4});
    m_order->Set({.Column = isNarrow ? 4 : 6});
    // The narrow height is the 40 of one line plus another row of 30 and the spacing of 6.
    Set({.Height = isNarrow ? 76 : 40});
}

}
