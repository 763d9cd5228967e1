#include "ui/StrayClicks.h"

#include "ui/OneClickButton.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>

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
    if (event->type() == QEvent::KeyPress)
        m_last = {};
    const bool isSecond = event->type() == QEvent::MouseButtonDblClick;
    if ((event->type() != QEvent::MouseButtonPress && !isSecond) || !object->isWidgetType())
        return false;
    const auto& mouse = *static_cast<QMouseEvent*>(event);
    const QWidget* taker = TakerOf(static_cast<QWidget*>(object));
    if (mouse.timestamp() == m_last.Time && taker != m_last.Taker && taker->isAncestorOf(m_last.Taker))
        return false; // the same press, left to those around
    const auto* element = dynamic_cast<const Element*>(taker);
    const Press press{taker,
                      element ? element->Meaning() : 0,
                      element ? element->ShownText() : QString(),
                      mouse.globalPosition(),
                      mouse.timestamp(),
                      isSecond};
    if (IsStray(press)) {
        m_last.Time = press.Time; // until the user has paused
        return true;
    }
    m_last = press;
    return false;
}

void StrayClicks::ExpectClicks()
{
    for (QObject* part : qApp->children()) {
        if (auto* clicks = dynamic_cast<StrayClicks*>(part))
            clicks->m_last.IsOutdated = true;
    }
}

bool StrayClicks::IsStray(const Press& press) const
{
    const QStyleHints* hints = QGuiApplication::styleHints();
    const quint64 since = press.Time - m_last.Time;
    const bool isAgain = since == 0 && !press.IsSecond; // it has closed a menu, and goes to what lies below
    if (isAgain || (press.Place - m_last.Place).manhattanLength() > hints->mouseDoubleClickDistance())
        return false;
    const bool isDoubleClick = press.IsSecond || since < quint64(hints->mouseDoubleClickInterval());
    const bool isOneClick = dynamic_cast<const OneClickButton*>(press.Taker.data());
    if (m_last.IsOutdated)
        return press.IsSecond && isOneClick;
    const bool isSame = press.Taker == m_last.Taker && press.Meaning == m_last.Meaning;
    if (!isOneClick)
        return isDoubleClick && !isSame;
    return isDoubleClick || (since < SecondThought && !(isSame && press.Text == m_last.Text));
}

}
