/*
 * Keeps lists of child elements and lays them out in grids and stacks. Panel holds the children in
 * drawing order and drops those that Qt reports as removed. Grid and StackPanel work in two
 * passes: MeasureContent places the tracks to learn the size they want, and ArrangeContent places
 * them anew in the room granted and gives each shown child its rectangle. No places are kept
 * between the passes, so a change to tracks or children only has to call InvalidateLayout.
 */
#include "ui/Panels.h"

#include <QChildEvent>

#include <algorithm>

namespace Quillmere {

Panel::Panel(ElementKind kind, const Properties& properties, Elements children) : Element(kind, properties)
{
    for (Element* child : children)
        Add(child);
}

// The index goes from 0 to the number of children, which appends.
void Panel::Insert(int index, Element* child)
{
    Adopt(child);
    m_children.insert(m_children.begin() + index, child);
    // Qt puts a new child above its siblings. One inserted before others has to go below its
    // follower, or the drawing order would differ from the list.
    if (index + 1 < int(m_children.size()))
        child->stackUnder(m_children[index + 1]);
}

void Panel::Clear()
{
    // The list is emptied before the first child goes, so childEvent finds nothing to erase and
    // can't disturb the loop.
    for (Element* child : std::exchange(m_children, {}))
        child->Discard();
    InvalidateLayout();
}

void Panel::childEvent(QChildEvent* event)
{
    // Only the address is compared, as a child that is being deleted may be half destroyed by now.
    if (event->removed() && std::erase(m_children, event->child()) > 0)
        InvalidateLayout();
    Element::childEvent(event);
}

std::vector<Element*> Panel::ShownChildren() const
{
    std::vector<Element*> shown;
    std::copy_if(m_children.begin(), m_children.end(), std::back_inserter(shown), std::mem_fn(&Element::IsShown));
    return shown;
}

// Panel's constructor adds the children before the tracks are set, so nothing that runs while
// adding may read m_columns or m_rows.
Grid::Grid(const QString& columns, const QString& rows, const Properties& properties, Elements children)
    : Panel(ElementKind::Grid, properties, children), m_columns(ParseTracks(columns)), m_rows(ParseTracks(rows))
{
}

void Grid::SetColumns(const QString& tracks)
{
    m_columns = ParseTracks(tracks);
    InvalidateLayout();
}

void Grid::SetRows(const QString& tracks)
{
    m_rows = ParseTracks(tracks);
    InvalidateLayout();
}

namespace {

// Pulls a span into the tracks there are: of three tracks, first 5 and count 2 give the last one
// alone, first 1 and count 9 give the last two. There must be at least one track, since std::clamp
// needs ordered bounds.
TrackSpan SpanWithin(const std::vector<Track>& tracks, int first, int count)
{
    const int last = int(tracks.size()) - 1;
    const int start = std::clamp(first, 0, last);
    return {start, std::clamp(count, 1, last - start + 1)};
}

int Spacing(const Properties& own)
{
    return own.Spacing == Unset ? 0 : own.Spacing;
}

}

std::vector<Grid::Cell> Grid::Cells() const
{
    std::vector<Cell> cells;
    int next = 0;
    for (Element* child : Children()) {
        const Properties& own = child->Own();
        const int row = own.Row != Unset ? own.Row : m_columns.size() == 1 ? next : 0;
        const int column = own.Column != Unset ? own.Column : m_rows.size() == 1 ? next : 0;
        const Cell cell{child, SpanWithin(m_rows, row, own.RowSpan), SpanWithin(m_columns, column, own.ColumnSpan)};
        // The next child without a place of its own follows the end of this one: after a child at
        // column 0 that spans 2, it gets column 2. Hidden children count too, so the others keep
        // their cells when one is hidden.
        next = m_columns.size() == 1 ? cell.Row.First + cell.Row.Count : cell.Column.First + cell.Column.Count;
        if (child->IsShown())
            cells.push_back(cell);
    }
    return cells;
}

// Columns come first, because a child's height can depend on its width, as with wrapped text. The
// indexes passed to both callbacks count the shown cells, in step with the two span lists.
Grid::Places Grid::Place(QSize room, bool isFilled) const
{
    Places places{.Cells = Cells()};
    std::vector<TrackSpan> columns;
    std::vector<TrackSpan> rows;
    for (const Cell& cell : places.Cells) {
        columns.push_back(cell.Column);
        rows.push_back(cell.Row);
    }
    const int spacing = Spacing(Own());
    places.Columns = PlaceTracks(m_columns, {room.width(), spacing, isFilled, true}, columns, [&](int i, int limit) {
        return places.Cells[i].Child->Measure({limit, Unlimited}).width();
    });
    // Rows take the common spacing unless they have their own; a RowSpacing of 0 counts as set.
    const int rowSpacing = Own().RowSpacing == Unset ? spacing : Own().RowSpacing;
    places.Rows = PlaceTracks(m_rows, {room.height(), rowSpacing, isFilled, false}, rows, [&](int i, int) {
        return places.Cells[i].Child->Measure({places.Columns.Length(columns[i]), Unlimited}).height();
    });
    return places;
}

QSize Grid::MeasureContent(QSize available)
{
    const Places places = Place(available, false);
    return {places.Columns.Total(), places.Rows.Total()};
}

void Grid::ArrangeContent(const QRect& room)
{
    const Places places = Place(room.size(), true);
    for (const Cell& cell : places.Cells) {
        const QPoint at(places.Columns.Starts[cell.Column.First], places.Rows.Starts[cell.Row.First]);
        cell.Child->Arrange(
            {room.topLeft() + at, QSize(places.Columns.Length(cell.Column), places.Rows.Length(cell.Row))});
    }
}

StackPanel::StackPanel(Qt::Orientation orientation, const Properties& properties, Elements children)
    : Panel(ElementKind::StackPanel, properties, children), m_orientation(orientation)
{
}

// Gives each child an automatic track of its own. A vertical stack has no limit to its length and
// measures heights at the room's full width; a horizontal one has to share the room's width. The
// results go by index, so callers must use them with the same list of children.
TrackPlaces StackPanel::Place(const std::vector<Element*>& children, QSize room) const
{
    const bool isVertical = m_orientation == Qt::Vertical;
    const std::vector<Track> tracks(children.size(), {Track::Kind::Auto});
    std::vector<TrackSpan> items;
    for (int i = 0; i < int(children.size()); i++)
        items.push_back({i});
    const int length = isVertical ? Unlimited : room.width();
    return PlaceTracks(tracks, {length, Spacing(Own()), false, true}, items, [&](int i, int limit) {
        return isVertical ? children[i]->Measure({room.width(), Unlimited}).height()
                          : children[i]->Measure({limit, Unlimited}).width();
    });
}

QSize StackPanel::MeasureContent(QSize available)
{
    const std::vector<Element*> children = ShownChildren();
    const TrackPlaces places = Place(children, available);
    int across = 0;
    for (size_t i = 0; i < children.size(); i++) {
        // In a row, each child is measured again at the length it got, since less width may make
        // it higher.
        across = std::max(across, m_orientation == Qt::Vertical
                                      ? children[i]->Measure({available.width(), Unlimited}).width()
                                      : children[i]->Measure({places.Lengths[i], Unlimited}).height());
    }
    return m_orientation == Qt::Vertical ? QSize(across, places.Total()) : QSize(places.Total(), across);
}

void StackPanel::ArrangeContent(const QRect& room)
{
    const std::vector<Element*> children = ShownChildren();
    const TrackPlaces places = Place(children, room.size());
    for (size_t i = 0; i < children.size(); i++) {
        const int start = places.Starts[i];
        const int length = places.Lengths[i];
        // Across the stack, each child gets the whole room, whatever it measured.
        children[i]->Arrange(m_orientation == Qt::Vertical ? QRect(room.x(), room.y() + start, room.width(), length)
                                                           : QRect(room.x() + start, room.y(), length, room.height()));
    }
}

}
