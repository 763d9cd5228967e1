#include "ui/StrayClicks.h"

#include "ui/OneClickButton.h"

#include <QApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWindow>

namespace Quillmere {

namespace {

constexpr quint64 SecondThought = 1000; // ms

bool TakesClicks(const QWidget* widget)
{
    const auto* element = dynamic_cast<const Element*>(widget);
    return element && (element->Kind() == ElementKind::GridRow || dynamic_cast<const ClickElement*>(element));
}

const QWidget* TakerOf(const QWidget* widget)
{
    while (!widget->isWindow() && !TakesClicks(widget))
        widget = widget->parentWidget();
    return widget;
}

}

bool StrayClicks::eventFilter(QObject* object, QEvent* event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::KeyPress || type == QEvent::Wheel)
        m_last.reset();
    if ((type != QEvent::MouseButtonPress && type != QEvent::MouseButtonDblClick) || !object->isWindowType())
        return false; // each press comes to the window first, before Qt gives the focus to what lies below
    if (type == QEvent::MouseButtonPress) { // a double-click follows its second press
        const QWidget* window = QWidget::find(static_cast<QWindow*>(object)->winId());
        m_isStray = window && !Takes(*window, *static_cast<QMouseEvent*>(event));
    }
    return m_isStray;
}

void StrayClicks::ExpectClicks()
{
    for (QObject* part : qApp->children()) {
        if (auto* clicks = dynamic_cast<StrayClicks*>(part); clicks && clicks->m_last)
            clicks->m_last->IsOutdated = true;
    }
}

bool StrayClicks::Takes(const QWidget& window, const QMouseEvent& mouse)
{
    const QWidget* const popup = QApplication::activePopupWidget();
    const QWidget& shown = popup ? *popup : window;
    const QPoint point = shown.mapFromGlobal(mouse.globalPosition()).toPoint();
    const QWidget* const child = shown.childAt(point);
    const QWidget* const taker = TakerOf(child ? child : &shown);
    const auto* const element = dynamic_cast<const Element*>(taker);
    const auto* const button = dynamic_cast<const OneClickButton*>(taker);
    Press press{.Taker = taker,
                .Meaning = element ? element->Meaning() : 0,
                .Text = button ? button->Text() : QString(),
                .Place = mouse.globalPosition(),
                .Time = mouse.timestamp()};
    if (IsStray(press)) {
        m_last->Time = press.Time; // until the user has paused
        return false;
    }
    if (popup && !popup->rect().contains(point)) {
        m_last.reset(); // it only closes that
        return true;
    }
    if (m_last && mouse.flags() & Qt::MouseEventCreatedDoubleClick)
        press.Time = m_last->Time;
    m_last = press;
    return true;
}

bool StrayClicks::IsStray(const Press& press) const
{
    const QStyleHints* hints = QGuiApplication::styleHints();
    if (!m_last || (press.Place - m_last->Place).manhattanLength() > hints->mouseDoubleClickDistance())
        return false;
    const bool isOneClick = dynamic_cast<const OneClickButton*>(press.Taker.data());
    const bool isSame = m_last->IsOutdated || (press.Taker == m_last->Taker && press.Meaning == m_last->Meaning &&
                                               press.Text == m_last->Text);
    const quint64 since = press.Time - m_last->Time;
    const bool isDoubleClick = since < quint64(hints->mouseDoubleClickInterval());
    return isSame ? isOneClick && isDoubleClick : isDoubleClick || (isOneClick && since < SecondThought);
}

}
