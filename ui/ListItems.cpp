/*
 * Keeps the selection, the current row and the anchor of a range in step with the order of the
 * items. All three are row numbers, so whatever stores a new m_order must clear them, carry them
 * over with Follow, or know that no row has moved. User changes end in SetSelected or MoveTo,
 * which store the new state before they raise the event about it.
 */
#include "ui/ListItems.h"

#include <ranges>

namespace Quillmere {

ItemRows::~ItemRows()
{
    m_order.clear();
    m_selected.clear();
    Changed(ItemsChange::Replaced);
}

void ItemRows::Select(std::vector<int> rows)
{
    std::erase_if(rows, [this](int row) { return row < 0 || row >= Count(); });
    if (m_mode == SelectionMode::Single && rows.size() > 1)
        rows.resize(1);
    m_anchor = rows.empty() ? -1 : rows.back();
    SetSelected(std::move(rows), m_anchor);
}

void ItemRows::Suggest(std::vector<int> rows)
{
    Select(std::move(rows));
    // Only after Select, which sets the flag through Choose.
    m_areChosen = false;
}

void ItemRows::SelectAll()
{
    if (m_mode == SelectionMode::Single)
        return;
    std::vector<int> rows(Count());
    std::iota(rows.begin(), rows.end(), 0);
    SetSelected(std::move(rows), m_current);
}

void ItemRows::Toggle(int row)
{
    if (m_mode == SelectionMode::Single)
        return Select({row});
    std::vector<int> rows = m_selected;
    if (std::erase(rows, row) == 0)
        rows.push_back(row);
    m_anchor = row;
    SetSelected(std::move(rows), row);
}

void ItemRows::ExtendTo(int row)
{
    if (m_mode == SelectionMode::Single || m_anchor < 0)
        return Select({row});
    std::vector<int> rows;
    // From anchor 5 to row 3 this gives 5, 4, 3. The anchor stays, so the next call spans from row
    // 5 again.
    const int step = row < m_anchor ? -1 : 1;
    for (int i = m_anchor; i != row + step; i += step)
        rows.push_back(i);
    SetSelected(std::move(rows), row);
}

void ItemRows::MoveTo(int row)
{
    if (std::exchange(m_current, row) != row)
        CurrentChanged();
}

void ItemRows::SetSelected(std::vector<int> rows, int current)
{
    // Order counts: {1, 2} and {2, 1} differ.
    const bool isOther = rows != m_selected;
    m_selected = std::move(rows);
    Choose();
    MoveTo(current);
    if (isOther)
        SelectionChanged();
}

void ItemRows::Replace(Order order)
{
    m_order = std::move(order);
    m_anchor = -1;
    // First the items, so that whoever hears of the selection finds them.
    const bool wasSelected = !std::exchange(m_selected, {}).empty();
    m_current = -1;
    Changed(ItemsChange::Replaced);
    if (wasSelected)
        SelectionChanged();
}

void ItemRows::Arrange(Order order)
{
    const Order before = std::exchange(m_order, std::move(order));
    // Needs an order no shorter than the former one. If that is its beginning, no row has moved
    // and the selection holds.
    if (std::equal(before.begin(), before.end(), m_order.begin())) {
        if (m_order.size() > before.size())
            Changed(ItemsChange::Appended);
        return;
    }
    // Inverts the order: {2, 0, 1} gives rowOf {1, 2, 0}, so item 0 now stands in row 1.
    std::vector<int> rowOf(m_order.size());
    for (int row = 0; row < Count(); row++)
        rowOf[m_order[row]] = row;
    std::vector<int> now;
    for (const int number : before)
        now.push_back(rowOf[number]);
    Follow(now);
    Changed(ItemsChange::Replaced);
}

void ItemRows::Renew(Order order, const std::vector<int>& now)
{
    m_order = std::move(order);
    const bool wasSelected = !m_selected.empty();
    Follow(now);
    // Rows added at the end still count as in place; a -1 doesn't.
    const bool isInPlace = std::ranges::equal(now, std::views::iota(0, int(now.size())));
    Changed(isInPlace ? ItemsChange::Updated : ItemsChange::Replaced);
    if (wasSelected)
        SelectionChanged();
}

// Needs the new m_order in place, as Count() limits the current row.
void ItemRows::Follow(const std::vector<int>& now)
{
    for (int& row : m_selected)
        row = now[row];
    std::erase(m_selected, -1);
    m_anchor = m_anchor < 0 ? -1 : now[m_anchor];
    if (m_current < 0)
        return;
    // With now {0, -1, 1}, current row 1 goes on to the next item left, in row 1. With none left
    // after it, the last row is taken, or -1 in an empty list.
    const auto left = std::find_if(now.begin() + m_current, now.end(), [](int row) { return row >= 0; });
    m_current = left == now.end() ? std::min(m_current, Count() - 1) : *left;
}

}
