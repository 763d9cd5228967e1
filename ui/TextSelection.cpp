/*
 * Lets the user select and copy the text of a `TextBlock`, whose events it filters. Mouse, keys
 * and focus all end in `Select`, which stores an anchor and an end as indices into the whole text
 * and asks for a repaint; the block then reads the selection while it paints.
 */
#include "ui/TextSelection.h"

#include "ui/TextBlock.h"

#include <QClipboard>
#include <QContextMenuEvent>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMenu>

namespace Quillmere {

/// Whether the focus goes only for a while, to another window or the text's own menu, or comes back from there.
static bool IsPassing(const QFocusEvent& event)
{
    // Without this, opening the menu would clear the selection before it could be copied.
    return event.reason() == Qt::ActiveWindowFocusReason || event.reason() == Qt::PopupFocusReason;
}

TextSelection::TextSelection(TextBlock& text) : QObject(&text), m_text(text)
{
    // The filter needs the focus for its keys; a click gives it, the Tab key doesn't.
    text.installEventFilter(this);
    text.setFocusPolicy(Qt::ClickFocus);
    text.setCursor(Qt::IBeamCursor);
}

// The end may lie before the anchor, after dragging backwards.
void TextSelection::Select(int anchor, int end)
{
    m_anchor = anchor;
    m_end = end;
    m_text.update();
}

bool TextSelection::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove: return TakeMouse(*static_cast<QMouseEvent*>(event));
    case QEvent::KeyPress: return TakeKey(*static_cast<QKeyEvent*>(event));
    case QEvent::ContextMenu: ShowMenu(static_cast<QContextMenuEvent*>(event)->globalPos()); return true;
    case QEvent::FocusIn:
        // Qt moves the focus before it delivers the press: a left click then reduces this to a
        // point, while after a right click everything stays selected for the menu.
        if (!IsPassing(*static_cast<QFocusEvent*>(event)))
            SelectAll();
        return false;
    case QEvent::FocusOut:
        if (!IsPassing(*static_cast<QFocusEvent*>(event)))
            Select(0, 0);
        return false;
    default: return false;
    }
}

bool TextSelection::TakeMouse(const QMouseEvent& event)
{
    if (!(event.buttons() & Qt::LeftButton))
        return false;
    const int index = m_text.IndexAt(event.position());
    // A double click makes the word's start the anchor, so dragging on extends from there.
    if (event.type() == QEvent::MouseButtonDblClick)
        SelectWordAt(index);
    else
        Select(event.type() == QEvent::MouseMove ? m_anchor : index, index);
    return true;
}

bool TextSelection::TakeKey(const QKeyEvent& event)
{
    if (event.matches(QKeySequence::Copy))
        Copy();
    else if (event.matches(QKeySequence::SelectAll))
        SelectAll();
    else
        return false;
    return true;
}

void TextSelection::SelectAll()
{
    Select(0, int(m_text.Text().size()));
}

void TextSelection::SelectWordAt(int index)
{
    const QString& text = m_text.Text();
    const auto isInside = [&](int at) { return text[at].isLetterOrNumber() || text[at] == '-' || text[at] == '_'; };
    // `index` may be the text's length; neither loop reads past the end. In "id AB-12 x", index 5
    // gives 3 to 8, "AB-12".
    int start = index, end = index;
    while (start > 0 && isInside(start - 1))
        start--;
    while (end < text.size() && isInside(end))
        end++;
    Select(start, end);
}

void TextSelection::Copy() const
{
    // Taken from the whole text, so characters hidden behind an ellipsis are copied too. An empty
    // selection leaves the clipboard alone.
    if (Start() < End())
        QGuiApplication::clipboard()->setText(m_text.Text().mid(Start(), End() - Start()));
}

void TextSelection::ShowMenu(const QPoint& at)
{
    auto* menu = new QMenu(&m_text);
    // `popup` returns at once, so the menu has to delete itself when it closes.
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->addAction(QStringLiteral("复制"), this, &TextSelection::Copy)->setEnabled(Start() < End());
    menu->addAction(QStringLiteral("全选"), this, &TextSelection::SelectAll);
    menu->popup(at);
}

}
