#pragma once

#include "ui/Event.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <vector>

namespace Quillmere {

enum class SelectionMode { Single, Extended };

enum class ItemsChange {
    Replaced, // other items, or another order
    Appended,
    Updated, // the same items have something new to tell
};

/// What a list shows, without the items themselves: how many there are and which are selected. Rows count from 0 in the
/// order shown; -1 is none.
class ItemRows
{
public:
    explicit ItemRows(SelectionMode mode) : m_mode(mode) {}
    ItemRows(const ItemRows&) = delete;
    ItemRows& operator=(const ItemRows&) = delete;
    /// Lists that live on show nothing, as the elements of a window outlive its members.
    ~ItemRows();

    int Count() const { return m_count; }

    /// In the order in which they were selected.
    const std::vector<int>& Selected() const { return m_selected; }
    bool IsSelected(int row) const { return std::find(m_selected.begin(), m_selected.end(), row) != m_selected.end(); }
    /// The row that was chosen last: from here the keyboard goes on.
    int Current() const { return m_current; }

    /// Rows that don't exist are left out; of several, a single selection takes the first.
    void Select(std::vector<int> rows);
    void SelectAll();
    /// As Ctrl and Shift do it. A single selection moves instead.
    void Toggle(int row);
    void ExtendTo(int row);

    /// The rows show something else about the same items.
    void Refresh() { Changed(ItemsChange::Updated); }

    Event<> SelectionChanged;
    Event<ItemsChange> Changed;

protected:
    void Replace(int count);
    void Append(int count);
    /// `order` names for each row the row where its item stood before.
    void Reorder(const std::vector<int>& order);

private:
    void SetSelected(std::vector<int> rows, int current);

    const SelectionMode m_mode;
    int m_count = 0;
    std::vector<int> m_selected;
    int m_current = -1;
    int m_anchor = -1;
};

/// Items and their selection. A list and its tiles can share one.
template <class T>
class ListItems : public ItemRows
{
public:
    using Less = std::function<bool(const T&, const T&)>;

    explicit ListItems(SelectionMode mode = SelectionMode::Single) : ItemRows(mode) {}

    const T& operator[](int row) const { return m_items[row]; }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

    std::vector<T> SelectedItems() const
    {
        std::vector<T> items;
        for (const int row : Selected())
            items.push_back(m_items[row]);
        return items;
    }

    /// Nothing is selected then. The order asked for with `Sort` stays. Returns the items before.
    std::vector<T> Set(std::vector<T> items)
    {
        m_items.swap(items);
        m_places.resize(m_items.size());
        std::iota(m_places.begin(), m_places.end(), 0);
        if (m_less)
            Arrange();
        Replace(int(m_items.size()));
        return items;
    }
    void Append(const std::vector<T>& items)
    {
        m_items.insert(m_items.end(), items.begin(), items.end());
        while (m_places.size() < m_items.size())
            m_places.push_back(int(m_places.size()));
        ItemRows::Append(int(items.size()));
        if (m_less)
            Reorder(Arrange());
    }
    void Update(int row, T item)
    {
        m_items[row] = std::move(item);
        Refresh();
    }

    /// Without `less` the items stand as they were given.
    void Sort(Less less, bool isDescending = false)
    {
        if (!less && !m_less)
            return;
        m_less = isDescending ? [less](const T& a, const T& b) { return less(b, a); } : std::move(less);
        Reorder(Arrange());
    }

private:
    std::vector<int> Arrange()
    {
        std::vector<int> order(m_items.size());
        std::iota(order.begin(), order.end(), 0);
        std::sort(order.begin(), order.end(), [this](int a, int b) {
            if (m_less && m_less(m_items[a], m_items[b]))
                return true;
            return !(m_less && m_less(m_items[b], m_items[a])) && m_places[a] < m_places[b];
        });
        std::vector<T> items;
        std::vector<int> places;
        for (const int row : order) {
            items.push_back(std::move(m_items[row]));
            places.push_back(m_places[row]);
        }
        m_items = std::move(items);
        m_places = std::move(places);
        return order;
    }

    std::vector<T> m_items;
    std::vector<int> m_places; // of each item in the order given
    Less m_less;
};

/// The item that a cell shows at the moment. Cells go from item to item and this goes with them: what an action needs
/// after an await or after a change of the items, it copies before.
template <class T>
class Bound
{
public:
    Bound(const ListItems<T>& items, const int& row) : m_items(&items), m_row(&row) {}

    int Row() const { return *m_row; }
    const T& operator*() const { return (*m_items)[*m_row]; }
    const T* operator->() const { return &**this; }

private:
    const ListItems<T>* m_items;
    const int* m_row;
};

}
