#include "ui/GridView.h"

#include <QKeyEvent>
#include <QMouseEvent>

namespace Quillmere {

/// A column's caption with its arrows. A click sorts: ascending, descending, not at all.
class GridViewBase::HeaderCell : public TextBlock
{
public:
    HeaderCell(GridViewBase& view, int column)
        : TextBlock(view.m_columns[column].Header,
                    {.FontSize = 12, .Weight = QFont::Medium, .Foreground = Colors::Secondary}),
          m_view(view),
          m_column(column)
    {
        const Align align = view.m_columns[column].HeaderAlign;
        Set({.Margin = {align == Center ? 0 : 8, 0, 0, 0},
             .Padding = {0, 0, IsSortable() ? 16 : 0, 0},
             .TextAlign = align});
    }

protected:
    void mousePressEvent(QMouseEvent* event) override { event->setAccepted(event->button() == Qt::LeftButton); }

    void mouseReleaseEvent(QMouseEvent* event) override
    {
        if (event->button() != Qt::LeftButton || !IsSortable() || !rect().contains(event->pos()))
            return;
        switch (Direction()) {
        case SortDirection::None: return m_view.Sort(m_column, SortDirection::Ascending);
        case SortDirection::Ascending: return m_view.Sort(m_column, SortDirection::Descending);
        case SortDirection::Descending: return m_view.Sort(-1, SortDirection::None);
        }
    }

    void paintEvent(QPaintEvent* event) override
    {
        TextBlock::paintEvent(event);
        if (!IsSortable())
            return;
        const SortDirection direction = Direction();
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(direction == SortDirection::None ? Colors::Secondary : Colors::Accent, 1.5));
        const QPointF middle(width() - 10, height() / 2.0);
        const auto draw = [&](int way) {
            const QPointF arrow[] = {middle + QPointF(-4, way), middle + QPointF(0, 5 * way), middle + QPointF(4, way)};
            painter.drawPolyline(arrow, 3);
        };
        if (direction != SortDirection::Descending)
            draw(-1);
        if (direction != SortDirection::Ascending)
            draw(1);
    }

private:
    bool IsSortable() const { return bool(m_view.m_columns[m_column].Sort); }
    SortDirection Direction() const
    {
        return m_view.m_sortedColumn == m_column ? m_view.m_direction : SortDirection::None;
    }

    GridViewBase& m_view;
    const int m_column;
};

void GridViewBase::SetBaseColumns(std::vector<BaseColumn> columns)
{
    DeleteRows();
    for (HeaderCell* cell : m_header)
        delete cell;
    m_header.clear();
    m_columns = std::move(columns);
    m_tracks.clear();
    for (int i = 0; i < int(m_columns.size()); i++) {
        m_tracks.push_back(ParseTracks(m_columns[i].Width).front());
        m_header.push_back(new HeaderCell(*this, i));
        Adopt(m_header.back());
    }
    m_placesWidth = Unset;
    if (m_sortedColumn >= 0) {
        m_sortedColumn = -1;
        m_direction = SortDirection::None;
        Unsort();
    }
    InvalidateLayout();
}

void GridViewBase::Sort(int column, SortDirection direction)
{
    if (column < 0 || column >= int(m_columns.size()) || !m_columns[column].Sort)
        direction = SortDirection::None;
    if (direction == SortDirection::None)
        column = -1;
    if (column == m_sortedColumn && direction == m_direction)
        return;
    m_sortedColumn = column;
    m_direction = direction;
    if (column < 0)
        Unsort();
    else
        m_columns[column].Sort(direction == SortDirection::Descending);
    for (HeaderCell* cell : m_header)
        cell->update();
    SortChanged();
}

int GridViewBase::ColumnAt(QPoint point) const
{
    const TrackPlaces& places = Places(RowsWidth());
    const int x = point.x() - ContentRoom().x();
    for (size_t i = 0; i < places.Starts.size(); i++) {
        if (x >= places.Starts[i] && x < places.Starts[i] + places.Lengths[i])
            return int(i);
    }
    return -1;
}

const TrackPlaces& GridViewBase::Places(int width) const
{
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
    for (size_t i = 0; i < cells.size(); i++)
        cells[i].Content->Arrange({places.Starts[i], 0, places.Lengths[i], room.height()});
}

void GridViewBase::ArrangeContent(const QRect& room)
{
    ListView::ArrangeContent(room);
    const TrackPlaces& places = Places(RowsWidth());
    for (size_t i = 0; i < m_header.size(); i++)
        m_header[i]->Arrange({room.x() + places.Starts[i], room.y(), places.Lengths[i], m_heights.Header - 1});
}

void GridViewBase::keyPressEvent(QKeyEvent* event)
{
    const bool isSideways = event->key() == Qt::Key_Left || event->key() == Qt::Key_Right;
    isSideways ? event->ignore() : ListView::keyPressEvent(event);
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
