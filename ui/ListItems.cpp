#include "ui/ListItems.h"

namespace Quillmere {

ItemRows::~ItemRows()
{
    m_count = 0;
    m_selected.clear();
    Changed(ItemsChange::Replaced);
}

void ItemRows::Select(std::vector<int> rows)
{
    std::erase_if(rows, [this](int row) { return row < 0 || row >= m_count; });
    if (m_mode == SelectionMode::Single && rows.size() > 1)
        rows.resize(1);
    m_anchor = rows.empty() ? -1 : rows.back();
    SetSelected(std::move(rows), m_anchor);
}

void ItemRows::SelectAll()
{
    if (m_mode == SelectionMode::Single)
        return;
    std::vector<int> rows(m_count, 0);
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
    const int step = row < m_anchor ? -1 : 1;
    for (int i = m_anchor; i != row + step; i += step)
        rows.push_back(i);
    SetSelected(std::move(rows), row);
}

void ItemRows::SetSelected(std::vector<int> rows, int current)
{
    m_current = current;
    if (rows == m_selected)
        return;
    m_selected = std::move(rows);
    SelectionChanged();
}

void ItemRows::Replace(int count)
{
    m_count = count;
    m_anchor = -1;
    // First the items, so that who hears of the selection finds them.
    const bool wasSelected = !std::exchange(m_selected, {}).empty();
    m_current = -1;
    Changed(ItemsChange::Replaced);
    if (wasSelected)
        SelectionChanged();
}

void ItemRows::Append(int count)
{
    m_count += count;
    Changed(ItemsChange::Appended);
}

void ItemRows::Reorder(const std::vector<int>& order)
{
    if (std::is_sorted(order.begin(), order.end()))
        return;
    std::vector<int> rowOf(order.size());
    for (size_t row = 0; row < order.size(); row++)
        rowOf[order[row]] = int(row);
    for (int* row : {&m_current, &m_anchor})
        *row = *row < 0 ? -1 : rowOf[*row];
    for (int& row : m_selected)
        row = rowOf[row];
    Changed(ItemsChange::Replaced);
}

}
