/*
 * Keeps a percentage and paints it as a filled part of a rounded track.
 */
#include "ui/ProgressBar.h"

#include "ui/Theme.h"

#include <algorithm>

namespace Quillmere {

void ProgressBar::SetValue(double value)
{
    // What isn't a number counts as nothing done.
    const double within = value > 0 ? std::min(value, 100.0) : 0;
    // The same value again causes no repaint, so it may be reported often.
    if (within == m_value)
        return;
    m_value = within;
    update();
}

QString ProgressBar::ShownText() const
{
    return QString::number(m_value, 'f', 0) + '%';
}

QSize ProgressBar::MeasureContent(QSize available)
{
    return {std::min(available.width(), 120), 4};
}

void ProgressBar::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QRectF track = ContentRoom();
    const double radius = std::min(4.0, track.height() / 2);
    DrawBox(painter, track, Colors::Border, {}, 0, radius);
    if (m_value > 0) {
        // The filled part is at least as wide as it is high, so that the smallest progress shows
        // as a dot: on a track of 120 by 4, 1 percent would be 1.2 and becomes 4.
        const double width = std::max(track.height(), track.width() * m_value / 100);
        DrawBox(painter, {track.topLeft(), QSizeF(width, track.height())}, Colors::Accent, {}, 0, radius);
    }
}

}
