/*
 * Puts a header of captions above the rows of a `ListView` and lines both up in columns. Header
 * and cells take their places from the same tracks through `Places`, which keeps the result for
 * one width. A click on a sortable caption ends in `Sort`, which stores column and direction, has
 * the column or `Unsort` order the items, repaints the captions and fires `SortChanged`.
 * `m_columns`, `m_tracks` and `m_header` share one index, so `SetBaseColumns` rebuilds them
 * together.
 */
#include "ui/GridView.h"

#include "ui/Button.h"

#include <QApplication>
#include <QKeyEvent>

namespace Quillmere {

namespace {

int FocusedAmong(const std::vector<QWidget*>& widgets)
{
    const auto focused = std::find(widgets.begin(), widgets.end(), QApplication::focusWidget());
    return focused == widgets.end() ? -1 : int(focused - widgets.begin());
}

}

/// The caption of a column that can be sorted. A click goes on: ascending, descending, not at all.
class GridViewBase::SortButton : public Button
{
public:
    SortButton(GridViewBase& view, int column, Element* caption)
        : Button(caption, {.MinHeight = 0, .Padding = {8, 0, 16, 0}, .Radius = 0, .Style = "flat"}),
          m_view(view),
          m_column(column)
    {
        setFocusPolicy(FocusByList);
    }

protected:
    void Act() override
    {
        // `Direction` is `None` while another column is sorted, so the first click here starts at
        // ascending.
        switch (Direction()) {
        case SortDirection::None: return m_view.Sort(m_column, SortDirection::Ascending);
        case SortDirection::Ascending: return m_view.Sort(m_column, SortDirection::Descending);
        case SortDirection::Descending: return m_view.Sort(-1, SortDirection::None);
        }
    }

    void paintEvent(QPaintEvent* event) override
    {
        Button::paintEvent(event);
        const SortDirection direction = Direction();
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(direction == SortDirection::None ? Colors::Secondary : Colors::Accent, 1.5));
        // The right padding of 16 makes room for the arrow, which reaches from 6 to 14 pixels past
        // the content's `right()`.
        const QPointF middle(Content()->geometry().right() + 10, height() / 2.0);
        const int start = direction == SortDirection::None ? 1 : -2; // one arrow alone stands in the middle
        // With `way` -1 the arrow points up, with 1 down. Ascending has its ends at 2 and its tip
        // at -2; unsorted, the two arrows have their tips at -5 and 5.
        const auto draw = [&](int way) {
            const QPointF arrow[] = {middle + QPointF(-4, start * way), middle + QPointF(0, (start + 4) * way),
                                     middle + QPointF(4, start * way)};
            painter.drawPolyline(arrow, 3);
        };
        if (direction != SortDirection::Descending)
            draw(-1);
        if (direction != SortDirection::Ascending)
            draw(1);
    }

private:
    SortDirection Direction() const
    {
        return m_view.m_sortedColumn == m_column ? m_view.m_direction : SortDirection::None;
    }

    GridViewBase& m_view;
    const int m_column;
};

Element* GridViewBase::CreateCaption(int column)
{
    const BaseColumn& about = m_columns[column];
    auto* caption = new TextBlock(
        about.Header,
        {.FontSize = 12, .Weight = QFont::Medium, .Foreground = Colors::Secondary, .TextAlign = about.HeaderAlign});
    if (about.Sort) {
        caption->Set({.H = about.HeaderAlign});
        return new SortButton(*this, column, caption);
    }
    // Matches the left padding of the sort buttons. A centred caption gets no margin, which would
    // push it off the middle.
    caption->Set({.Margin = {about.HeaderAlign == Center ? 0 : 8, 0, 0, 0}});
    return caption;
}

void GridViewBase::SetBaseColumns(std::vector<BaseColumn> columns)
{
    DeleteRows();
    // Must run while `m_header` and `m_columns` still belong together, and before the focused
    // button is deleted: the list itself takes the focus.
    if (FocusedAmong(SortButtons()) >= 0)
        setFocus(Qt::OtherFocusReason);
    for (Element* caption : m_header)
        delete caption;
    m_header.clear();
    m_columns = std::move(columns);
    m_tracks.clear();
    for (int i = 0; i < int(m_columns.size()); i++) {
        m_tracks.push_back(ParseTracks(m_columns[i].Width).front());
        m_header.push_back(CreateCaption(i));
        Adopt(m_header.back());
    }
    // The width may be the same as before although the tracks have changed.
    m_placesWidth = Unset;
    // The old index could mean another column now. `SortChanged` doesn't fire here.
    if (m_sortedColumn >= 0) {
        m_sortedColumn = -1;
        m_direction = SortDirection::None;
        Unsort();
    }
    InvalidateLayout();
}

void GridViewBase::Sort(int column, SortDirection direction)
{
    // Turns a request for a column that can't be sorted into the one unsorted state, -1 with
    // `None`, so that the comparison below also catches a repeated unsort.
    if (column < 0 || column >= int(m_columns.size()) || !m_columns[column].Sort)
        direction = SortDirection::None;
    if (direction == SortDirection::None)
        column = -1;
    if (column == m_sortedColumn && direction == m_direction)
        return;
    // Stored before the calls below, so that they see the new state. `SortChanged` comes last
    // because a column sorted by its owner only calls `Unsort`, and the handler then brings the
    // items in order.
    m_sortedColumn = column;
    m_direction = direction;
    if (column < 0)
        Unsort();
    else
        m_columns[column].Sort(direction == SortDirection::Descending);
    for (Element* caption : m_header)
        caption->update();
    SortChanged();
}

int GridViewBase::ColumnAt(QPoint point) const
{
    const TrackPlaces& places = Places(RowsWidth());
    const int x = point.x() - ContentRoom().x();
    for (size_t i = 0; i < places.Starts.size(); i++) {
        // The end is exclusive: a column at 0 with length 280 holds x = 279, while 280 belongs to
        // the next. The height of the point doesn't matter.
        if (x >= places.Starts[i] && x < places.Starts[i] + places.Lengths[i])
            return int(i);
    }
    return -1;
}

const TrackPlaces& GridViewBase::Places(int width) const
{
    // Only the last width is kept, so a reference from an earlier call shows other places once
    // another width is asked for.
    if (m_placesWidth != width) {
        m_places = PlaceTracks(m_tracks, {.Length = width, .IsFilled = true}, {}, nullptr);
        m_placesWidth = width;
    }
    return m_places;
}

std::vector<ListCell> GridViewBase::CreateCells(const int& row)
{
    std::vector<ListCell> cells;
    for (const BaseColumn& column : m_columns)
        cells.push_back(column.Create(row));
    return cells;
}

void GridViewBase::ArrangeCells(const std::vector<ListCell>& cells, QSize room)
{
    const TrackPlaces& places = Places(room.width());
    // Cells match the tracks by index, in the order of `CreateCells`. Their places count from the
    // row's own left edge, those of the header from the list's.
    for (size_t i = 0; i < cells.size(); i++)
        cells[i].Content->Arrange({places.Starts[i], 0, places.Lengths[i], room.height()});
}

void GridViewBase::ArrangeContent(const QRect& room)
{
    ListView::ArrangeContent(room);
    const TrackPlaces& places = Places(RowsWidth());
    // Uses the width of the rows, not that of `room`, to stay in line with the cells. The last
    // pixel is left to the border from `paintEvent`.
    for (size_t i = 0; i < m_header.size(); i++)
        m_header[i]->Arrange({room.x() + places.Starts[i], room.y(), places.Lengths[i], m_heights.Header - 1});
}

std::vector<QWidget*> GridViewBase::SortButtons() const
{
    std::vector<QWidget*> buttons;
    for (size_t i = 0; i < m_header.size(); i++) {
        if (m_columns[i].Sort)
            buttons.push_back(m_header[i]);
    }
    return buttons;
}

std::vector<QWidget*> GridViewBase::TabStops()
{
    std::vector<QWidget*> stops = ListView::TabStops();
    const std::vector<QWidget*> buttons = SortButtons();
    // The whole header is one Tab stop: the focused button, or the first when the index is -1.
    // Left and Right reach the others.
    if (!buttons.empty())
        stops.insert(stops.begin(), buttons[std::max(0, FocusedAmong(buttons))]);
    return stops;
}

void GridViewBase::keyPressEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Left && event->key() != Qt::Key_Right)
        return ListView::keyPressEvent(event);
    const std::vector<QWidget*> buttons = SortButtons();
    const int focused = FocusedAmong(buttons);
    const int next = focused + (event->key() == Qt::Key_Left ? -1 : 1);
    // Outside the header the key is passed on. At either end the focus stays: from the last of 3
    // buttons, Right gives 3, which is no index.
    if (focused < 0)
        event->ignore();
    else if (next >= 0 && next < int(buttons.size()))
        buttons[next]->setFocus(Qt::TabFocusReason);
}

void GridViewBase::paintEvent(QPaintEvent* event)
{
    ListView::paintEvent(event);
    const QRect room = ContentRoom();
    QPainter painter(this);
    painter.fillRect(room.x(), room.y(), room.width(), m_heights.Header, Colors::Panel);
    painter.fillRect(room.x(), room.y() + m_heights.Header - 1, room.width(), 1, Colors::Border);
}

}
