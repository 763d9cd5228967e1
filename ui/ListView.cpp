#include "ui/ListView.h"

#include "ui/Theme.h"

#include <QAccessible>
#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QScrollBar>
#include <QWindow>

namespace Quillmere {

/// One of the few rows that exist. It shows whichever item scrolls into its place.
class ListRow : public Element
{
public:
    explicit ListRow(ListView& view) : Element(ElementKind::GridRow, {}), m_view(view)
    {
        setAttribute(Qt::WA_OpaquePaintEvent); // lets scrolling move its picture
        KeepLayoutInside();
        m_cells = view.CreateCells(m_row);
        for (const ListCell& cell : m_cells)
            Adopt(cell.Content);
        for (QWidget* widget : findChildren<QWidget*>()) {
            if (widget->focusPolicy() == Qt::NoFocus)
                continue;
            widget->setFocusPolicy(ListView::FocusByList);
            m_tabStops.push_back(widget);
        }
    }

    int Row() const { return m_row; }
    const std::vector<QWidget*>& TabStops() const { return m_tabStops; }

    void GoTo(int row)
    {
        if (row == m_row)
            return;
        Leave();
        m_row = row;
        Bind();
    }

    /// Ends what the user began in this row: it must not act on the item that comes next.
    void Leave()
    {
        if (m_row < 0)
            return;
        m_row = -1;
        if (HasFocus())
            m_view.setFocus(Qt::OtherFocusReason);
        ForgetInput();
        for (QWidget* widget : findChildren<QWidget*>()) {
            if (auto* element = dynamic_cast<Element*>(widget))
                element->ForgetInput();
        }
    }

    void Bind()
    {
        if (m_row < 0)
            return;
        for (const ListCell& cell : m_cells)
            cell.Bind();
        LayoutNow();
        update();
        ShowStates();
        Tell(QAccessible::NameChanged);
    }

    /// Shows whether the row is selected and has the keyboard, when that has changed.
    void ShowStates()
    {
        if (m_painted != std::pair(States(), HasKeyboard()))
            update();
        const bool isSelected = States() & State::Selected;
        if (std::exchange(m_wasSelected, isSelected) != isSelected)
            Tell(isSelected ? QAccessible::SelectionAdd : QAccessible::SelectionRemove);
    }

    /// Tells screen readers what has happened.
    void Tell(QAccessible::Event event)
    {
        QAccessibleEvent told(this, event);
        QAccessible::updateAccessibility(&told);
    }

    unsigned States() const override
    {
        const unsigned states = Element::States() & ~State::Focused;
        if (m_row < 0 || !m_view.m_items.IsSelected(m_row))
            return states;
        return states | State::Selected | (m_view.HasFocus() ? State::Focused : 0u);
    }

protected:
    QSize MeasureContent(QSize available) override { return available; }
    void ArrangeContent(const QRect& room) override { m_view.ArrangeCells(m_cells, room.size()); }

    void paintEvent(QPaintEvent* event) override
    {
        Element::paintEvent(event);
        m_painted = {States(), HasKeyboard()};
        if (!HasKeyboard())
            return;
        QPainter painter(this);
        DrawFocusRing(painter, rect(), 0);
    }

private:
    bool HasKeyboard() const
    {
        return m_row >= 0 && m_row == m_view.KeyboardRow() && m_view.m_showsKeyboard && m_view.hasFocus();
    }

    ListView& m_view;
    int m_row = -1;
    std::vector<ListCell> m_cells;
    std::vector<QWidget*> m_tabStops;
    std::pair<unsigned, bool> m_painted;
    bool m_wasSelected = false;
};

ListView::ListView(ElementKind kind, ItemRows& items, const Properties& properties)
    : Element(kind, properties),
      m_items(items),
      m_viewport(new QWidget(this)),
      m_bar(new QScrollBar(Qt::Vertical, this))
{
    setFocusPolicy(Qt::StrongFocus);
    QPalette palette;
    palette.setColor(QPalette::Window, Colors::White);
    m_viewport->setPalette(palette);
    m_viewport->setAutoFillBackground(true);
    m_viewport->resize(0, 0); // or rows are made for Qt's default size before the first layout
    m_viewport->hide();
    m_bar->hide();
    connect(m_bar, &QScrollBar::valueChanged, this, &ListView::Scroll);
    connect(qApp, &QApplication::focusChanged, this, [this] {
        const bool hadFocus = std::exchange(m_hasFocus, HasFocus());
        if (m_hasFocus || hadFocus)
            ShowStates();
    });
    items.Changed.Add(this, [this](ItemsChange change) { Take(change); });
    items.RowUpdated.Add(this, [this](int row) {
        if (ListRow* shown = Find(row))
            shown->Bind();
    });
    items.SelectionChanged.Add(this, [this] { ShowStates(); });
    items.CurrentChanged.Add(this, [this] { ShowStates(); });
}

ListView::~ListView()
{
    // The focus leaves in the base class's destructor.
    disconnect(qApp, nullptr, this, nullptr);
}

void ListView::Take(ItemsChange change)
{
    for (ListRow* row : m_rows) {
        if (change == ItemsChange::Replaced)
            row->Leave();
        else if (change == ItemsChange::Updated)
            row->Bind();
    }
    ArrangeRows();
}

int ListView::Offset() const
{
    return m_offset;
}

void ListView::ScrollTo(int offset)
{
    LayoutNow();
    m_bar->setValue(offset);
}

void ListView::BringIntoView(int row)
{
    if (row < 0 || row >= m_items.Count())
        return;
    LayoutNow();
    const QRect box = BoxInViewport(row);
    if (box.top() < 0)
        m_bar->setValue(m_offset + box.top());
    else if (box.bottom() >= m_viewport->height())
        m_bar->setValue(m_offset + box.bottom() + 1 - m_viewport->height());
}

int ListView::IndexAt(QPoint point) const
{
    const bool isCovered = m_overlay && m_overlay->IsShown();
    if (isCovered || !m_viewport->geometry().contains(point))
        return -1;
    point -= m_viewport->pos();
    const int column = point.x() / std::max(1, m_lines.ItemWidth);
    const int row = (point.y() + m_offset) / m_lines.Height * m_lines.ItemsPerLine + column;
    return column < m_lines.ItemsPerLine && row < m_items.Count() ? row : -1;
}

QRect ListView::BoxOf(int row) const
{
    const QRect box = BoxInViewport(row);
    const bool isInSight = row >= 0 && row < m_items.Count() && box.intersects(m_viewport->rect());
    return isInSight ? box.translated(m_viewport->pos()) : QRect();
}

void ListView::SetOverlay(Element* overlay)
{
    Replace(m_overlay, overlay);
    overlay->SetSuccessor(this); // whoever used its buttons goes on in the list
}

void ListView::DeleteRows()
{
    // A focus that leaves them repaints the list's rows: none of these any more.
    for (ListRow* row : std::exchange(m_rows, {})) {
        row->Leave();
        delete row;
    }
    m_viewport->hide(); // until the new ones stand
}

int ListView::RowsWidth() const
{
    return m_viewport->width();
}

QSize ListView::MeasureContent(QSize available)
{
    return {0, std::min(available.height(), HeaderHeight() + ContentHeight(LinesFor(available.width())))};
}

void ListView::ArrangeContent(const QRect& room)
{
    const QRect below = room.adjusted(0, HeaderHeight(), 0, 0);
    const int barWidth = m_bar->sizeHint().width(); // also without the bar: columns stay where they are
    m_lines = LinesFor(room.width() - barWidth);
    m_viewport->setGeometry(below.adjusted(0, 0, -barWidth, 0));
    m_bar->setGeometry(m_viewport->geometry().right() + 1, below.y(), barWidth, below.height());
    m_bar->setVisible(ContentHeight(m_lines) > below.height());
    m_bar->setSingleStep(m_lines.Height);
    m_bar->setPageStep(below.height());
    m_bar->setRange(0, std::max(0, ContentHeight(m_lines) - below.height()));
    if (m_overlay)
        m_overlay->Arrange(below);
    PlaceRows();
}

void ListView::ArrangeRows()
{
    ArrangeContent(ContentRoom());
}

void ListView::PlaceRows()
{
    if (!isVisible())
        return;
    const int needed = (m_viewport->height() / m_lines.Height + 2) * m_lines.ItemsPerLine;
    while (int(m_rows.size()) < std::min(needed, m_items.Count())) {
        m_rows.push_back(new ListRow(*this));
        m_rows.back()->setParent(m_viewport);
    }
    // Row r always stands in place r % n: only rows that come into sight are bound.
    const int places = int(m_rows.size());
    const int first = m_offset / m_lines.Height * m_lines.ItemsPerLine;
    for (int row = first; row < first + places; row++) {
        ListRow& place = *m_rows[row % places];
        const bool isInSight = !BoxOf(row).isEmpty();
        if (isInSight)
            place.setGeometry(BoxInViewport(row));
        place.GoTo(isInSight ? row : -1);
        place.setVisible(isInSight);
    }
    m_viewport->show(); // after new rows: Qt asks the windowing system for the pointer whenever something appears
}

void ListView::Scroll()
{
    const int by = m_offset - m_bar->value();
    m_offset = m_bar->value();
    if (std::abs(by) < m_viewport->height())
        m_viewport->scroll(0, by); // moves the rows' pictures: only the new ones are drawn
    PlaceRows();
    if (underMouse() && !QApplication::mouseButtons())
        TellPointer();
    Scrolled();
}

/// Lets Qt see what is pointed at. By itself it looks only when the pointer moves, not when something below it does.
void ListView::TellPointer()
{
    QWindow* const shown = window()->windowHandle();
    const QPointF pointer = QCursor::pos();
    const QPointF inside = shown->mapFromGlobal(pointer);
    QMouseEvent moved(QEvent::MouseMove, inside, inside, pointer, Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(shown, &moved);
}

void ListView::ShowStates()
{
    for (ListRow* row : m_rows)
        row->ShowStates();
}

/// The element that shows a row. Null when it isn't in sight.
ListRow* ListView::Find(int row) const
{
    const auto found = std::find_if(m_rows.begin(), m_rows.end(), [=](ListRow* each) { return each->Row() == row; });
    return row < 0 || found == m_rows.end() ? nullptr : *found;
}

Element* ListView::ElementOf(int row) const
{
    return Find(row);
}

int ListView::ContentHeight(const Lines& lines) const
{
    return (m_items.Count() + lines.ItemsPerLine - 1) / lines.ItemsPerLine * lines.Height;
}

QRect ListView::BoxInViewport(int row) const
{
    return {row % m_lines.ItemsPerLine * m_lines.ItemWidth, row / m_lines.ItemsPerLine * m_lines.Height - m_offset,
            m_lines.ItemWidth, m_lines.Height};
}

void ListView::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton || !m_viewport->geometry().contains(event->pos()))
        return event->ignore();
    ShowKeyboard(false);
    const int row = IndexAt(event->pos());
    if (row >= 0 && event->modifiers() & Qt::ControlModifier)
        m_items.Toggle(row);
    else if (row >= 0 && event->modifiers() & Qt::ShiftModifier)
        m_items.ExtendTo(row);
    else
        m_items.Select({row});
}

void ListView::mouseDoubleClickEvent(QMouseEvent* event)
{
    const int row = IndexAt(event->pos());
    if (event->button() != Qt::LeftButton || row < 0)
        event->ignore();
    else if (row == m_items.Current())
        DoubleClick(row);
    else
        mousePressEvent(event); // the list has been scrolled since the first click
}

void ListView::wheelEvent(QWheelEvent* event)
{
    if (m_bar->isHidden())
        event->ignore();
    else
        QCoreApplication::sendEvent(m_bar, event);
}

void ListView::showEvent(QShowEvent* event)
{
    Element::showEvent(event);
    PlaceRows();
}

int ListView::KeyboardRow() const
{
    return std::min(std::max(0, m_items.Current()), m_items.Count() - 1);
}

/// Only the keyboard's focus is worth showing.
void ListView::ShowKeyboard(bool on)
{
    m_showsKeyboard = on;
    ShowStates();
}

/// Tells screen readers on which row the keyboard is, as the focus itself stays with the list.
void ListView::TellKeyboardRow()
{
    if (ListRow* row = Find(KeyboardRow()))
        row->Tell(QAccessible::Focus);
}

void ListView::focusInEvent(QFocusEvent* event)
{
    if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
        ShowKeyboard(true);
    Element::focusInEvent(event);
    // Qt tells of the list when the event is through.
    QMetaObject::invokeMethod(this, &ListView::TellKeyboardRow, Qt::QueuedConnection);
}

/// The row to which a key leads; -1 for keys that don't move in a list.
int ListView::RowFor(int key) const
{
    const int last = m_items.Count() - 1;
    const int line = m_lines.ItemsPerLine;
    const int page = std::max(1, m_viewport->height() / m_lines.Height) * line;
    const int current = m_items.Current();
    const bool isFirst = current < 0;
    switch (key) {
    case Qt::Key_Home: return 0;
    case Qt::Key_End: return last;
    case Qt::Key_Left: return std::max(0, current - 1);
    case Qt::Key_Right: return std::min(current + 1, last);
    case Qt::Key_Up: return isFirst ? 0 : current >= line ? current - line : current;
    case Qt::Key_Down: return isFirst ? 0 : current / line < last / line ? std::min(current + line, last) : current;
    case Qt::Key_PageUp: return std::max(0, current - page);
    case Qt::Key_PageDown: return isFirst ? 0 : std::min(current + page, last);
    default: return -1;
    }
}

void ListView::keyPressEvent(QKeyEvent* event)
{
    const Qt::KeyboardModifiers modifiers = event->modifiers() & ~Qt::KeypadModifier;
    if (event->matches(QKeySequence::SelectAll))
        return m_items.SelectAll();
    if (event->key() == Qt::Key_Space && modifiers == Qt::ControlModifier && m_items.Count() > 0) {
        ShowKeyboard(true);
        return m_items.Toggle(KeyboardRow());
    }
    const bool isOther = modifiers & ~(Qt::ControlModifier | Qt::ShiftModifier);
    const int row = isOther || m_items.Count() == 0 ? -1 : RowFor(event->key());
    if (row < 0)
        return Element::keyPressEvent(event);
    ShowKeyboard(true);
    if (modifiers & Qt::ShiftModifier)
        m_items.ExtendTo(row);
    else if (modifiers & Qt::ControlModifier)
        m_items.MoveTo(row);
    else
        m_items.Select({row});
    setFocus(Qt::OtherFocusReason); // from a button of the row before
    BringIntoView(row);
    TellKeyboardRow();
}

std::vector<QWidget*> ListView::TabStops()
{
    std::vector<QWidget*> stops{this};
    if (const ListRow* row = Find(m_items.Current())) {
        std::copy_if(row->TabStops().begin(), row->TabStops().end(), std::back_inserter(stops),
                     [](const QWidget* stop) { return stop->isEnabled() && stop->isVisible(); });
    }
    return stops;
}

bool ListView::focusNextPrevChild(bool next)
{
    const std::vector<QWidget*> stops = TabStops();
    const Qt::FocusReason reason = next ? Qt::TabFocusReason : Qt::BacktabFocusReason;
    const auto focused = std::find(stops.begin(), stops.end(), QApplication::focusWidget());
    const auto at = focused - stops.begin() + (next ? 1 : -1);
    if (focused != stops.end() && at >= 0 && at < std::ssize(stops)) {
        stops[at]->setFocus(reason);
        return true;
    }
    // The way out of a row goes on from the list's own place among the window's elements.
    if (!m_overlay || !m_overlay->HasFocus())
        setFocus(reason);
    return Element::focusNextPrevChild(next);
}

}
