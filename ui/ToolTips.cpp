/*
 * Replaces Qt's tool tips with the program's own, by filtering the events of the whole
 * application. A tool tip event looks for the nearest element that can make content, wraps that in
 * a border and places it near the mouse. At most one tip is held at a time; it goes when its time
 * is up, when the mouse leaves its element, or on a key, click, wheel turn or loss of activation.
 */
#include "ui/ToolTips.h"

#include "ui/Border.h"
#include "ui/Theme.h"

#include <QApplication>
#include <QHelpEvent>
#include <QMouseEvent>
#include <QScreen>

namespace Quillmere {

namespace {

constexpr int ShownMilliseconds = 10'000;

// In an area that ends at 1079, a tip 40 high for a mouse at 1050 would reach 1110, so it goes
// above, to 1002. The inner `max` keeps the bounds of `clamp` in order when the tip is wider than
// the area.
QPoint Within(const QRect& area, QPoint at, QSize size)
{
    const int below = at.y() + 20;
    return {std::clamp(at.x(), area.left(), std::max(area.left(), area.right() - size.width())),
            below + size.height() <= area.bottom() ? below : at.y() - size.height() - 8};
}

}

ToolTips::ToolTips(QObject* owner) : QObject(owner)
{
    m_end.setSingleShot(true);
    m_end.setInterval(ShownMilliseconds);
    connect(&m_end, &QTimer::timeout, this, &ToolTips::Hide);
    qApp->installEventFilter(this);
}

bool ToolTips::eventFilter(QObject* object, QEvent* event)
{
    switch (event->type()) {
    case QEvent::ToolTip:
        return object->isWidgetType() &&
               ShowFor(static_cast<QWidget*>(object), static_cast<QHelpEvent*>(event)->globalPos());
    case QEvent::MouseMove:
        if (m_tip && (!m_source || !m_source->rect().contains(m_source->mapFromGlobal(
                                       static_cast<QMouseEvent*>(event)->globalPosition().toPoint()))))
            Hide();
        return false;
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
    case QEvent::Wheel:
    case QEvent::WindowDeactivate:
        if (m_tip)
            Hide();
        return false;
    default: return false;
    }
}

bool ToolTips::ShowFor(QWidget* widget, const QPoint& at)
{
    Element* source = nullptr;
    Element* content = nullptr;
    // `source` stays at the element that made the content, although `widget` has already moved on.
    // The search ends at the window, so a dialog never shows a tip of its owner.
    for (; widget && !content; widget = widget->isWindow() ? nullptr : widget->parentWidget()) {
        source = dynamic_cast<Element*>(widget);
        content = source ? source->CreateToolTip() : nullptr;
    }
    if (!content)
        return false;
    // The same tip stays without flicker, and its time isn't started anew. The new content has no
    // parent yet and must be deleted here.
    if (m_tip && m_source == source && m_tip->Content()->ShownText() == content->ShownText()) {
        delete content;
        return true;
    }
    Hide();
    auto* tip = new Border({.Background = Colors::White, .Border = Rgb(0xCBD5E1), .Padding = {9, 6}}, content);
    tip->setParent(source->window(), Qt::ToolTip);
    tip->setAttribute(Qt::WA_TransparentForMouseEvents);
    const QSize size = tip->Measure({Unlimited, Unlimited});
    tip->setGeometry(QRect(Within(source->screen()->availableGeometry(), at, size), size));
    tip->show();
    m_tip = tip;
    m_source = source;
    m_end.start();
    return true;
}

void ToolTips::Hide()
{
    m_end.stop();
    if (m_tip)
        m_tip->Discard();
    m_tip = nullptr;
}

}
