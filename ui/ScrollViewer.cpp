/*
 * Lays one element out at its full height behind a viewport widget that clips it, and shifts it up
 * by the value of a vertical scroll bar. That value is the only record of the offset: scrolling by
 * code, keys, wheel or focus moves the bar, whose valueChanged signal places the content again and
 * then raises Scrolled. Layout decides whether the bar is needed and sets its range before it
 * places the content.
 */
#include "ui/ScrollViewer.h"

#include "ui/FocusOrder.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScrollBar>
#include <QWheelEvent>

namespace Quillmere {

ScrollViewer::ScrollViewer(Element* content, const Properties& properties)
    : Element(ElementKind::ScrollViewer, properties),
      m_viewport(new QWidget(this)),
      m_bar(new QScrollBar(Qt::Vertical, this))
{
    m_bar->setSingleStep(24);
    m_bar->hide();
    setFocusProxy(m_bar);
    connect(m_bar, &QScrollBar::valueChanged, this, [this] {
        PlaceContent();
        Scrolled();
    });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* focused) {
        if (!focused || focused == window() || focused->window() != window())
            return;
        // Not under a pressed pointer, nor when the focus only comes back, as with its window: the click would miss.
        const bool isBack = std::exchange(m_focused, focused) == focused;
        if (!isBack && !QApplication::mouseButtons() && m_content && m_content->isAncestorOf(focused))
            BringIntoView(focused, 8, 24);
    });
    SetContent(content);
}

void ScrollViewer::SetContent(Element* content)
{
    Replace(m_content, content, m_viewport);
}

int ScrollViewer::Offset() const
{
    return m_bar->value();
}

void ScrollViewer::ScrollTo(int offset)
{
    // The range comes from the layout, and the bar clamps a value to its range, so a pending
    // layout has to run first.
    LayoutNow();
    m_bar->setValue(offset);
}

void ScrollViewer::BringIntoView(const QWidget* element, int margin, int caption)
{
    const int place = element->mapTo(m_viewport, QPoint()).y() + Offset(); // the content may have a margin, too
    const int top = place - caption - margin;
    const int bottom = place + element->height() + margin;
    // With a viewport 100 high at offset 0, an element 30 high at 150 with a margin of 8 ends at
    // 188, so the bar goes to min(142, 88) = 88. For an element higher than the viewport, the
    // minimum picks its top.
    if (top < Offset())
        m_bar->setValue(top);
    else if (bottom > Offset() + m_viewport->height())
        m_bar->setValue(std::min(top, bottom - m_viewport->height()));
}

void ScrollViewer::FloatBar(bool floats)
{
    if (std::exchange(m_floatsBar, floats) != floats)
        InvalidateLayout();
}

QSize ScrollViewer::MeasureContent(QSize available)
{
    return m_content ? m_content->Measure({available.width(), Unlimited}) : QSize(0, 0);
}

void ScrollViewer::ArrangeContent(const QRect& room)
{
    // Measured at the full width first, to learn whether a bar is needed. A bar that takes room
    // makes the viewport narrower, which can wrap texts higher, so the range below comes from a
    // second measurement.
    const bool isHigher = m_content && m_content->Measure({room.width(), Unlimited}).height() > room.height();
    const int barWidth = isHigher ? m_bar->sizeHint().width() : 0;
    const QSize viewport(std::max(0, room.width() - (m_floatsBar ? 0 : barWidth)), room.height());
    m_viewport->setGeometry(QRect(room.topLeft(), viewport));
    m_bar->setGeometry(room.x() + room.width() - barWidth, room.y(), barWidth, room.height());
    m_bar->setVisible(isHigher);
    const int height = m_content ? m_content->Measure({viewport.width(), Unlimited}).height() : 0;
    m_bar->setPageStep(viewport.height());
    m_bar->setRange(0, std::max(0, height - viewport.height()));
    // The bar signals only when its value changes; a new width or height at the same offset needs
    // this call.
    PlaceContent();
    // A popup's keys belong to what opened it.
    const bool isTextAlone = isHigher && !NextTabStop(m_content, true) && window()->windowType() != Qt::Popup;
    m_bar->setFocusPolicy(isTextAlone ? Qt::StrongFocus : Qt::NoFocus);
    setFocusPolicy(m_bar->focusPolicy());
}

void ScrollViewer::PlaceContent()
{
    if (!m_content)
        return;
    const int width = m_viewport->width();
    const int height = std::max(m_viewport->height(), m_content->Measure({width, Unlimited}).height());
    m_content->Arrange({0, -Offset(), width, height});
}

void ScrollViewer::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_PageDown)
        m_bar->triggerAction(QScrollBar::SliderPageStepAdd);
    else if (event->key() == Qt::Key_PageUp)
        m_bar->triggerAction(QScrollBar::SliderPageStepSub);
    else
        Element::keyPressEvent(event);
}

void ScrollViewer::wheelEvent(QWheelEvent* event)
{
    if (m_bar->isHidden())
        event->ignore();
    else
        QCoreApplication::sendEvent(m_bar, event);
}

}
