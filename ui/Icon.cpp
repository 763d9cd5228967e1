/*
 * Draws one icon in a square of fixed size, centred in its room.
 */
#include "ui/Icon.h"

#include "ui/Theme.h"

namespace Quillmere {

Icon::Icon(AppIconKind icon, int size, const QColor& color, const Properties& properties)
    : Element(ElementKind::Icon, properties), m_icon(icon), m_color(color), m_size(size)
{
    // Comes after the caller's properties and so overrides their `HitTest`.
    Set({.HitTest = false});
}

void Icon::Apply(AppIconKind icon, const QColor& color)
{
    m_icon = icon;
    m_color = color;
    // Repainting is enough: `m_size` is constant, so no change here can alter the layout.
    update();
}

QSize Icon::MeasureContent(QSize)
{
    return {m_size, m_size};
}

void Icon::paintEvent(QPaintEvent* event)
{
    Element::paintEvent(event);
    QPainter painter(this);
    const QRect room = ContentRoom();
    const QPointF corner(room.x() + (room.width() - m_size) / 2.0, room.y() + (room.height() - m_size) / 2.0);
    AppIcons::Draw(painter, corner, m_size, m_icon, isEnabled() ? m_color : Colors::DisabledText);
}

}
