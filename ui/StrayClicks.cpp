#include "ui/StrayClicks.h"

#include "ui/OneClickButton.h"

#include <QApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWindow>

namespace Quillmere {

namespace {

constexpr quint64 SecondThought = 1000; // ms

quint64 DoubleClick()
{
    return quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
}

bool TakesClicks(const QWidget* widget)
{
    const auto* element = dynamic_cast<const Element*>(widget);
    return element && (element->Kind() == ElementKind::GridRow || dynamic_cast<const ClickElement*>(element));
}

/// What gets the click. An open popup takes those beside it, too. Null in a window of the desktop's, such as the tray.
const QWidget* TakerAt(QPointF place, const QWidget* window)
{
    if (const QWidget* popup = QApplication::activePopupWidget())
        window = popup;
    const QWidget* taker = window ? window->childAt(window->mapFromGlobal(place).toPoint()) : nullptr;
    while (taker && !taker->isWindow() && !TakesClicks(taker))
        taker = taker->parentWidget();
    return taker ? taker : window;
}

/// Whether a press only closes a menu: the next one is then the first for what lies there. A `Popup` doesn't count: it
/// passes the press on, but not to its anchor, where a double-click is to close it and no more.
bool ClosesMenu(QPointF place)
{
    const QWidget* const menu = QApplication::activePopupWidget();
    return menu && !dynamic_cast<const Element*>(menu) && !menu->geometry().contains(place.toPoint());
}

}

/// Each event comes to the window first, before Qt gives the focus to what lies there.
bool StrayClicks::eventFilter(QObject* object, QEvent* event)
{
    if (!object->isWindowType())
        return false;
    switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::Wheel: m_last = {}; return false;
    case QEvent::MouseButtonPress:
        if (!event->spontaneous())
            m_last = {}; // it has been taken, but by a popup, which has closed and passes it on
        m_isStray = !Take(Read(static_cast<QWindow&>(*object), static_cast<QMouseEvent&>(*event)));
        return m_isStray;
    case QEvent::MouseButtonDblClick: // follows its second press
    case QEvent::MouseButtonRelease: return m_isStray;
    default: return false;
    }
}

void StrayClicks::ExpectClicks()
{
    for (QObject* part : qApp->children()) {
        if (auto* clicks = dynamic_cast<StrayClicks*>(part))
            clicks->m_last.IsOutdated = true;
    }
}

StrayClicks::Press StrayClicks::Read(const QWindow& window, const QMouseEvent& mouse)
{
    const QWidget* const taker = TakerAt(mouse.globalPosition(), QWidget::find(window.winId()));
    const auto* const element = dynamic_cast<const Element*>(taker);
    const auto* const button = dynamic_cast<const OneClickButton*>(taker);
    return {.Taker = taker,
            .Meaning = element ? element->Meaning() : 0,
            .Text = button ? button->Text() : QString(),
            .Place = mouse.globalPosition(),
            .Time = mouse.timestamp(),
            .IsSecond = bool(mouse.flags() & Qt::MouseEventCreatedDoubleClick)};
}

bool StrayClicks::Take(const Press& press)
{
    if (!IsStray(press)) {
        m_last = ClosesMenu(press.Place) && !IsOnLast(press.Place) ? Press() : press;
        return true;
    }
    if (IsSoon(press))
        m_last.Time = press.Time; // until the user has paused
    return false;
}

/// Whether the place is on the button pressed last. If that has opened a menu, a double-click there only closes it.
bool StrayClicks::IsOnLast(QPointF place) const
{
    const auto* const button = dynamic_cast<const ClickElement*>(m_last.Taker.data());
    return button && button->rect().contains(button->mapFromGlobal(place).toPoint());
}

bool StrayClicks::IsSoon(const Press& press) const
{
    return press.Time - m_last.Time < DoubleClick();
}

bool StrayClicks::IsStray(const Press& press) const
{
    if ((press.Place - m_last.Place).manhattanLength() > QGuiApplication::styleHints()->mouseDoubleClickDistance())
        return false;
    const bool isOneClick = dynamic_cast<const OneClickButton*>(press.Taker.data());
    const bool isSame = press.Taker == m_last.Taker && press.Meaning == m_last.Meaning && press.Text == m_last.Text;
    if (isSame || m_last.IsOutdated)
        return isOneClick && IsSoon(press);
    // Users who go down the folders begin the next double-click sooner than they would end one.
    const quint64 pause = isOneClick ? SecondThought : m_last.IsSecond ? DoubleClick() / 2 : DoubleClick();
    return press.Time - m_last.Time < pause;
}

}
