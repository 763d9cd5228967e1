/*
 * Lets a caller paint an element through a function instead of a derived class. The background and
 * border are painted first, then the function gets an antialiased painter and the room inside the
 * insets.
 */
#pragma once

#include "ui/Element.h"

#include <QPainter>

#include <functional>

namespace Quillmere {

/// An element that a window draws itself. `update()` draws it anew.
class Drawing : public Element
{
public:
    using Draw = std::function<void(QPainter& painter, const QRect& room)>;

    explicit Drawing(Draw draw, const Properties& properties = {})
        : Element(ElementKind::Custom, properties), m_draw(std::move(draw))
    {
    }

protected:
    // Asks for no room, so the size has to come from the properties or from the slot.
    QSize MeasureContent(QSize) override { return {0, 0}; }
    void paintEvent(QPaintEvent* event) override
    {
        Element::paintEvent(event);
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        m_draw(painter, ContentRoom());
    }

private:
    const Draw m_draw;
};

}
