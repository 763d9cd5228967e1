/*
 * Shows the selected text with a chevron and opens a popup list of rows to choose from. While the
 * list is closed, keys change the selection directly; while it is open, eventFilter takes the
 * popup's key presses and moves a mark, which becomes the selection only when it is chosen. Rows
 * are built anew from m_items by ShowList, so a row's index is also the index of its text. Pointer
 * and keys share the one mark, and typed letters move the mark or the selection, depending on
 * whether the list is open.
 */
#include "ui/ComboBox.h"

#include "ui/Panels.h"
#include "ui/Popup.h"
#include "ui/ScrollViewer.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <QAccessible>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>

#include <cmath>

namespace Quillmere {

namespace {

constexpr int ChevronWidth = 8;
constexpr int ChevronRoom = 20;
constexpr int TypingPause = 1000; // milliseconds; after it another word begins

/// The visible text that a key writes. Empty for all other keys, Space among them.
QString TextOf(const QKeyEvent& event)
{
    const bool isShortcut = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    const QString text = event.text();
    return isShortcut || text.isEmpty() || !text[0].isPrint() || text[0].isSpace() ? QString() : text;
}

}

/// A line of the open list.
class ComboBox::Item : public ClickElement
{
public:
    explicit Item(const QString& text)
        : ClickElement(ElementKind::GridRow,
                       {.Height = ThemeTokens::ComboItemHeight, .Padding = {5, 0}, .Radius = 5, .ToolTip = text},
                       new TextBlock(text, {.HitTest = false}))
    {
        // Rows leave the focus alone, because the popup's key presses are what moves the mark.
        setFocusPolicy(Qt::NoFocus);
        // Without tracking, Qt reports pointer moves only while a button is held, and Pointed
        // would not fire on hovering.
        setMouseTracking(true);
    }

    /// The pointer has moved here. One that rests while the list moves below it doesn't count.
    Event<> Pointed;

    void SetMarked(bool isMarked)
    {
        m_isMarked = isMarked;
        update();
    }

    QString ShownText() const override { return Content()->ShownText(); }
    QString ToolTipText() const override
    {
        return static_cast<TextBlock*>(Content())->IsCut() ? ShownText() : QString();
    }
    // Leaves out the inherited states on purpose of the mark: a row under a resting pointer
    // doesn't look chosen while the keys have marked another.
    unsigned States() const override { return m_isMarked ? State::Selected : 0u; }

protected:
    void mouseMoveEvent(QMouseEvent* event) override
    {
        ClickElement::mouseMoveEvent(event);
        Pointed();
    }

private:
    bool m_isMarked = false;
};

// The members are built in the order of their declaration, which matters here: the viewer needs
// the list, and the popup needs the viewer.
ComboBox::ComboBox(const QStringList& items, const Properties& properties)
    : ClickElement(ElementKind::ComboBox, properties, new TextBlock({}, {.HitTest = false})),
      m_label(static_cast<TextBlock*>(Content())),
      m_list(new VStack(0)),
      m_viewer(new ScrollViewer(m_list)),
      m_popup(new Popup(this, m_viewer, {.MaxHeight = ThemeTokens::ComboMaxHeight, .Padding = 3}))
{
    m_popup->installEventFilter(this);
    // Closing removes DropDownOpen from States, so the box must be painted again.
    m_popup->Closed += [this] { update(); };
    // Without this attribute Qt sends no input method events, and composed text would not reach
    // GoToTyped.
    setAttribute(Qt::WA_InputMethodEnabled);
    SetItems(items);
}

// Compares both index and text with those before: replacing "a" by "c" at index 0 is a change
// although the index stays. An index past the end selects nothing.
void ComboBox::SetItems(const QStringList& items, int selected)
{
    const QString before = SelectedText();
    const int last = m_selected;
    const bool isSame = items == m_items;
    m_items = items;
    m_selected = selected < items.size() ? selected : -1;
    m_label->SetText(SelectedText());
    // The wanted width comes from the widest item, so new items can change the layout.
    InvalidateLayout();
    if (IsOpen() && !isSame) // else the user stays where they are in it
        ShowList();
    if (m_selected != last || SelectedText() != before)
        SelectionChanged();
}

// An index out of range means no selection.
void ComboBox::Select(int index)
{
    const int selected = index >= 0 && index < m_items.size() ? index : -1;
    if (selected == m_selected)
        return;
    m_selected = selected;
    m_label->SetText(SelectedText());
    SelectionChanged();
}

QString ComboBox::ToolTipText() const
{
    const QString own = ClickElement::ToolTipText();
    return own.isEmpty() && m_label->IsCut() ? SelectedText() : own;
}

unsigned ComboBox::States() const
{
    return ClickElement::States() | (IsOpen() ? State::DropDownOpen : 0u);
}

bool ComboBox::IsOpen() const
{
    return m_popup->IsOpen();
}

void ComboBox::Act()
{
    // Click goes first, so a handler can still fill the items before Open looks at them.
    Click();
    Open();
}

void ComboBox::Open()
{
    if (m_items.isEmpty() || IsOpen())
        return;
    m_popup->Set({.MinWidth = width()});
    ShowList();
    update();
}

// Also refreshes a list that is already open, and closes it when no items are left.
void ComboBox::ShowList()
{
    m_list->Clear();
    for (int i = 0; i < m_items.size(); i++) {
        auto* item = m_list->Add(new Item(m_items[i]));
        item->Click += [this, i] { Choose(i); };
        item->Pointed += [this, i] { Mark(i); };
    }
    if (m_items.isEmpty())
        return m_popup->Close();
    m_popup->Open(this, Popup::Side::Below, 2);
    // New rows have no size or place until they are laid out, and MarkInView scrolls to a row's
    // place.
    m_popup->LayoutNow();
    MarkInView(m_selected);
}

// The row never gets the real focus, so screen readers are told of it by an event. A negative
// index clears the mark.
void ComboBox::Mark(int index)
{
    m_marked = index;
    for (int i = 0; i < int(m_list->Children().size()); i++)
        static_cast<Item*>(m_list->Children()[i])->SetMarked(i == index);
    if (index < 0)
        return;
    QAccessibleEvent reached(m_list->Children()[index], QAccessible::Focus);
    QAccessible::updateAccessibility(&reached);
}

// For keys and typing. The pointer uses Mark alone, so the list doesn't scroll away under it.
void ComboBox::MarkInView(int index)
{
    Mark(index);
    if (index >= 0)
        m_viewer->BringIntoView(m_list->Children()[index], 0);
}

void ComboBox::Choose(int index)
{
    // The popup is told to close before SelectionChanged can run its handlers.
    m_popup->Close();
    if (index >= 0)
        Select(index);
}

// With Apple, Apricot and Banana and Apple current, "a" starts a new word and looks from the next
// item on, which finds Apricot. A quick "p" makes "ap", which Apricot still matches, so it stays;
// another "p" makes "app" and wraps around to Apple.
void ComboBox::GoToTyped(const QString& text)
{
    if (!m_sinceTyped.isValid() || m_sinceTyped.hasExpired(TypingPause))
        m_typed.clear();
    m_sinceTyped.start();
    m_typed += text;
    const int current = IsOpen() ? m_marked : m_selected;
    int found = m_typed == text ? -1 : FindTyped(current);
    if (found < 0) { // a new word, or the same letter again for the next one
        m_typed = text;
        found = FindTyped(current + 1);
    }
    if (found >= 0)
        IsOpen() ? MarkInView(found) : Select(found);
}

// Tries each item once, starting at from and wrapping around at the end. A start of -1 counts as
// 0, and an empty list skips the loop and its modulo.
int ComboBox::FindTyped(int from) const
{
    const int count = int(m_items.size());
    for (int i = 0; i < count; i++) {
        const int index = (std::max(0, from) + i) % count;
        if (m_items[index].startsWith(m_typed, Qt::CaseInsensitive))
            return index;
    }
    return -1;
}

// Returning true keeps a key from the popup. Keys that are neither listed nor text are left to it.
bool ComboBox::eventFilter(QObject* object, QEvent* event)
{
    if (object != m_popup || event->type() != QEvent::KeyPress)
        return ClickElement::eventFilter(object, event);
    const auto& press = *static_cast<QKeyEvent*>(event);
    const int last = int(m_items.size()) - 1;
    switch (press.key()) {
    case Qt::Key_Up: MarkInView(std::max(0, m_marked - 1)); return true;
    case Qt::Key_Down: MarkInView(std::min(last, m_marked + 1)); return true;
    case Qt::Key_Home: MarkInView(0); return true;
    case Qt::Key_End: MarkInView(last); return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Space:
    case Qt::Key_Tab: Choose(m_marked); return true;
    default: break;
    }
    const QString text = TextOf(press);
    if (!text.isEmpty())
        GoToTyped(text);
    return !text.isEmpty();
}

void ComboBox::inputMethodEvent(QInputMethodEvent* event)
{
    if (!event->commitString().isEmpty())
        GoToTyped(event->commitString());
}

// Measures all items, not just the selected one, so the box keeps its width when the selection
// changes.
QSize ComboBox::MeasureContent(QSize available)
{
    double widest = 0;
    const QFontMetricsF metrics(font());
    for (const QString& item : m_items)
        widest = std::max(widest, metrics.horizontalAdvance(item));
    return {std::min(available.width(), int(std::ceil(widest)) + ChevronRoom), LineHeight(font())};
}

void ComboBox::ArrangeContent(const QRect& room)
{
    ClickElement::ArrangeContent(room.adjusted(0, 0, -ChevronRoom, 0));
}

void ComboBox::keyPressEvent(QKeyEvent* event)
{
    const bool isAlt = event->modifiers() & Qt::AltModifier;
    // Alt+Down has to be tested before plain Down, which would change the selection instead of
    // opening the list.
    if (event->key() == Qt::Key_F4 || (isAlt && event->key() == Qt::Key_Down))
        Open();
    else if (event->key() == Qt::Key_Up)
        Select(std::max(0, m_selected - 1));
    else if (event->key() == Qt::Key_Down)
        Select(std::min(int(m_items.size()) - 1, m_selected + 1));
    else if (const QString text = TextOf(*event); !text.isEmpty())
        GoToTyped(text);
    else
        ClickElement::keyPressEvent(event);
}

void ComboBox::paintEvent(QPaintEvent* event)
{
    ClickElement::paintEvent(event);
    const QRect room = ContentRoom();
    // The lowest point of the chevron. Its arms rise 4 from there, so the 2 added here centres it
    // on the middle of the room.
    const QPointF tip(room.right() - ChevronWidth, room.y() + room.height() / 2.0 + 2);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(
        QPen(isEnabled() ? Colors::Secondary : Colors::DisabledText, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF({tip + QPointF(-4, -4), tip, tip + QPointF(4, -4)}));
}

}
