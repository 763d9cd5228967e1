#pragma once

#include "ui/ListView.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"
#include "ui/Tracks.h"

namespace Quillmere {

enum class SortDirection { None, Ascending, Descending };

/// What a `GridView` does without knowing its items.
class GridViewBase : public ListView
{
public:
    struct Heights
    {
        int Row = 40;
        int Header = 32;
    };

    /// The column at a point; -1 beside the columns.
    int ColumnAt(QPoint point) const;

    /// The column by which the list is sorted; -1 for none.
    int SortedColumn() const { return m_sortedColumn; }
    SortDirection Direction() const { return m_direction; }
    void Sort(int column, SortDirection direction);
    /// Also fires when the program sorts.
    Event<> SortChanged;

protected:
    struct BaseColumn
    {
        QString Header;
        QString Width;
        Align HeaderAlign;
        std::function<ListCell(const int& row)> Create;
        /// Null for columns that can't be sorted.
        std::function<void(bool isDescending)> Sort;
    };

    GridViewBase(ItemRows& items, Heights heights, const Properties& properties)
        : ListView(ElementKind::GridView, items, properties), m_heights(heights)
    {
    }

    void SetBaseColumns(std::vector<BaseColumn> columns);
    virtual void Unsort() = 0;

    std::vector<ListCell> CreateCells(const int& row) override;
    void ArrangeCells(const std::vector<ListCell>& cells, QSize room) override;
    Lines LinesFor(int width) const override { return {m_heights.Row, width}; }
    int HeaderHeight() const override { return m_heights.Header; }
    std::vector<QWidget*> TabStops() override;
    void ArrangeContent(const QRect& room) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    class SortButton;

    Element* CreateCaption(int column);
    std::vector<QWidget*> SortButtons() const;

    const TrackPlaces& Places(int width) const;

    const Heights m_heights;
    std::vector<BaseColumn> m_columns;
    std::vector<Track> m_tracks;
    mutable TrackPlaces m_places;
    mutable int m_placesWidth = Unset;
    std::vector<Element*> m_header;
    int m_sortedColumn = -1;
    SortDirection m_direction = SortDirection::None;
};

/// A list with columns:
///
///     auto* files = new GridView(m_files, {.Row = 40});
///     files->SetColumns({
///         {.Header = "名称", .Width = "*>=280", .Cell = [](Bound<LocalFile> file) {
///              auto* name = new FileNameCell;
///              return ListCell{name, [=] { name->Show(file->Path); }};
///          }},
///         {.Header = "文件大小", .Width = "96", .Cell = TextCell<LocalFile>(SizeText), .Less = IsSmaller},
///         {.Width = "38", .Cell = [this](Bound<LocalFile> file) {
///              return ListCell{new Button("打开", [=, this] { Open(*file); }), [] {}};
///          }},
///     });
template <class T>
class GridView : public GridViewBase
{
public:
    struct Column
    {
        QString Header;
        /// One track, as in a `Grid`.
        QString Width = QStringLiteral("*");
        std::function<ListCell(Bound<T>)> Cell;
        /// With it the column can be sorted. 20,000 files ask it 300,000 times: let a worker make a `QCollatorSortKey`
        /// with each file, and compare names by that.
        typename ListItems<T>::Less Less;
        /// Lets users sort the column without `Less`: whoever hears `SortChanged` brings the items in their new order.
        bool IsSortedByOwner = false;
        Align HeaderAlign = Align::Left;
    };

    explicit GridView(ListItems<T>& items, Heights heights = {}, const Properties& properties = {})
        : GridViewBase(items, heights, properties), m_items(items)
    {
    }

    /// Replaces the columns. The list is unsorted then; selection and offset stay.
    void SetColumns(const std::vector<Column>& columns)
    {
        std::vector<BaseColumn> base;
        for (const Column& column : columns) {
            base.push_back({column.Header, column.Width, column.HeaderAlign,
                            [this, create = column.Cell](const int& row) { return create(Bound<T>(m_items, row)); },
                            nullptr});
            if (column.Less)
                base.back().Sort = [this, less = column.Less](bool isDescending) { m_items.Sort(less, isDescending); };
            else if (column.IsSortedByOwner)
                base.back().Sort = [this](bool) { Unsort(); };
        }
        SetBaseColumns(std::move(base));
    }

protected:
    void Unsort() override { m_items.Sort(nullptr); }

private:
    ListItems<T>& m_items;
};

/// A cell of one line of text.
template <class T>
std::function<ListCell(Bound<T>)>
TextCell(std::function<QString(const T&)> text,
         const Properties& look = {.Margin = {8, 0}, .FontSize = 12, .Foreground = Colors::Secondary})
{
    return [=](Bound<T> item) {
        auto* block = new TextBlock({}, look);
        return ListCell{block, [=] { block->SetText(text(*item)); }};
    };
}

}
