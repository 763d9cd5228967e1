#include "ui/Icon.h"

namespace Quillmere {

Icon::Icon(const QPainterPath& path, int size, const QColor& color, const Properties& properties)
    : Element(ElementKind::Icon, properties), m_path(&path), m_size(size)
{
    Set({.Foreground = color, .HitTest = false});
}

void Icon::SetPath(const QPainterPath& path, bool isFilled)
{
    if (m_path == &path && m_isFilled == isFilled)
        return;
    m_path = &path;
    m_isFilled = isFilled;
    m_picture = {};
    update();
}

QSize Icon::MeasureContent(QSize)
{
    return {m_size, m_size};
}

void Icon::paintEvent(QPaintEvent* event)
{
    Element::paintEvent(event);
    const QColor color = Foreground();
    const double scale = devicePixelRatioF();
    if (m_picture.isNull() || m_pictureColor != color || m_picture.devicePixelRatio() != scale) {
        m_pictureColor = color;
        m_picture = QPixmap(QSize(m_size, m_size) * scale);
        m_picture.setDevicePixelRatio(scale);
        m_picture.fill(Qt::transparent);
        QPainter painter(&m_picture);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.scale(m_size / 24.0, m_size / 24.0);
        painter.setPen(QPen(color, LineWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        painter.setBrush(m_isFilled ? QBrush(color) : Qt::NoBrush);
        painter.drawPath(*m_path);
    }
    const QRect room = ContentRoom();
    QPainter(this).drawPixmap(room.center() - QPoint((m_size - 1) / 2, (m_size - 1) / 2), m_picture);
}

}
