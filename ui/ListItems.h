#pragma once

#include "ui/Event.h"

#include <QHash>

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

    int Count() const { return int(m_order.size()); }

    /// The selected rows, in the order in which they were selected.
    const std::vector<int>& Selected() const { return m_selected; }
    bool IsSelected(int row) const { return std::find(m_selected.begin(), m_selected.end(), row) != m_selected.end(); }
    /// Whether the user means the selected rows. False while the program only suggests them, for the user to go on from
    /// there.
    bool AreChosen() const { return m_areChosen; }
    /// The row from which the keyboard goes on: the one that was chosen last, or that it went to since.
    int Current() const { return m_current; }

    /// Selects these rows. Rows that don't exist are left out; of several, a single selection takes the first.
    void Select(std::vector<int> rows);
    /// The same, but the user hasn't chosen them.
    void Suggest(std::vector<int> rows);
    /// Notes that the user means what is selected.
    void Choose() { m_areChosen = true; }
    void SelectAll();
    /// These change the selection as Ctrl and Shift do. A single selection moves instead.
    void Toggle(int row);
    void ExtendTo(int row);
    /// Moves the keyboard to the row. The selection stays.
    void MoveTo(int row);

    /// Shows the rows, or one of them, anew: there is something else to show about the same items.
    void Refresh() { Changed(ItemsChange::Updated); }
    void Refresh(int row) { RowUpdated(row); }

    Event<> SelectionChanged;
    Event<> CurrentChanged;
    Event<ItemsChange> Changed;
    Event<int> RowUpdated;

protected:
    /// Which item stands in each row, by its number in the order given.
    using Order = std::vector<int>;

    const Order& Shown() const { return m_order; }
    /// Shows other items.
    void Replace(Order order);
    /// Shows the same items in this order, and perhaps new ones.
    void Arrange(Order order);
    /// Shows the same list, read anew. `now` tells for each former row where its item stands, or -1 if it has gone.
    void Renew(Order order, const std::vector<int>& now);

private:
    void Follow(const std::vector<int>& now);
    void SetSelected(std::vector<int> rows, int current);

    const SelectionMode m_mode;
    Order m_order;
    std::vector<int> m_selected;
    bool m_areChosen = true;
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

    const T& operator[](int row) const { return m_items[Shown()[row]]; }

    std::vector<T> SelectedItems() const
    {
        std::vector<T> items;
        for (const int row : Selected())
            items.push_back((*this)[row]);
        return items;
    }

    /// The row of the first item with this `id`, or -1.
    template <class Id, class Value>
    int Find(Id id, const Value& value) const
    {
        for (int row = 0; row < Count(); row++) {
            if (std::invoke(id, (*this)[row]) == value)
                return row;
        }
        return -1;
    }

    /// Replaces the items, and returns the former ones. None is selected then. The order asked for with `Sort` stays.
    std::vector<T> Set(std::vector<T> items)
    {
        m_items.swap(items);
        Replace(Sorted(0));
        return items;
    }
    /// Shows the same list, read anew: selection and keyboard stay with their items, which `id` tells apart. Where the
    /// keyboard's has gone, the keys go on with the next.
    template <class Id>
    void Renew(std::vector<T> items, Id id)
    {
        m_items.swap(items);
        Order order = Sorted(0);
        QHash<std::decay_t<std::invoke_result_t<Id, const T&>>, int> rows;
        for (int row = 0; row < int(order.size()); row++)
            rows.insert(std::invoke(id, m_items[order[row]]), row);
        std::vector<int> now;
        for (const int number : Shown())
            now.push_back(rows.value(std::invoke(id, items[number]), -1));
        ItemRows::Renew(std::move(order), now);
    }
    void Append(const std::vector<T>& items)
    {
        m_items.insert(m_items.end(), items.begin(), items.end());
        const Order added = Sorted(Count());
        Order order(m_items.size());
        std::merge(Shown().begin(), Shown().end(), added.begin(), added.end(), order.begin(), Before());
        Arrange(std::move(order));
    }
    /// Replaces an item. In a sorted list it goes to its new place.
    void Update(int row, T item)
    {
        Order order = Shown();
        const int number = order[row];
        m_items[number] = std::move(item);
        Refresh(row);
        if (!m_less)
            return;
        order.erase(order.begin() + row);
        order.insert(std::lower_bound(order.begin(), order.end(), number, Before()), number);
        Arrange(std::move(order));
    }

    /// Sorts the items. Without `less` they stand as they were given.
    void Sort(Less less, bool isDescending = false)
    {
        if (!less && !m_less)
            return;
        m_less = isDescending ? [less](const T& a, const T& b) { return less(b, a); } : std::move(less);
        Arrange(Sorted(0));
    }

private:
    /// Returns a function that tells by two items' numbers whether the first item stands before the second. Equal items
    /// stand as they were given.
    auto Before() const
    {
        return [this](int a, int b) {
            if (!m_less)
                return a < b;
            return a < b ? !m_less(m_items[b], m_items[a]) : m_less(m_items[a], m_items[b]);
        };
    }

    /// The numbers of the items from this one on, in the list's order.
    Order Sorted(int from) const
    {
        Order order(m_items.size() - from);
        std::iota(order.begin(), order.end(), from);
        if (m_less)
            std::sort(order.begin(), order.end(), Before());
        return order;
    }

    std::vector<T> m_items; // in the order given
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
