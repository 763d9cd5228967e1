#include "ui/icons/PixelFit.h"

#include "ui/icons/AppIcons.h"

#include <QPainter>

#include <cmath>
#include <map>

namespace Quillmere {
namespace {

// Where the straight strokes lie, across one axis.
using Stems = std::map<double, double>; // place → fitted place

struct Axes
{
    Stems X;
    Stems Y;
};

Axes FindStems(const QPainterPath& shape, double scale)
{
    Axes stems;
    for (int i = 1; i < shape.elementCount(); ++i) {
        const QPointF from = shape.elementAt(i - 1);
        const QPointF to = shape.elementAt(i);
        if (!shape.elementAt(i).isLineTo())
            continue;
        if (std::abs(from.x() - to.x()) < 0.01 && std::abs(from.y() - to.y()) >= 1)
            stems.X[to.x() * scale];
        if (std::abs(from.y() - to.y()) < 0.01 && std::abs(from.x() - to.x()) >= 1)
            stems.Y[to.y() * scale];
    }
    return stems;
}

bool HasMiddle(const Stems& stems, double middle)
{
    const auto near = stems.lower_bound(middle - 0.01);
    return near != stems.end() && near->first < middle + 0.01;
}

// Steps from the middle, so that both sides come out alike. Halves go inwards.
void Fit(Stems& stems, double middle, double shift, double firstStep)
{
    for (auto& [place, fitted] : stems) {
        const double distance = std::abs(place - middle);
        const double steps = std::max(0.0, std::ceil(distance - firstStep - 0.5));
        fitted = middle + shift + std::copysign(firstStep + steps, place - middle);
    }
}

double Move(const Stems& stems, double place, double shift)
{
    if (stems.empty())
        return place + shift;
    const auto next = stems.lower_bound(place);
    if (next == stems.begin())
        return place + next->second - next->first;
    const auto previous = std::prev(next);
    if (next == stems.end())
        return place + previous->second - previous->first;
    const double share = (place - previous->first) / (next->first - previous->first);
    return previous->second + share * (next->second - previous->second);
}

}

QPainterPath FitToPixels(const QPainterPath& shape, int size)
{
    const double scale = size / AppIcons::GridSize;
    const double middle = size / 2.0;
    Axes stems = FindStems(shape, scale);
    // A stroke of an odd width is sharp around the middle of a pixel, one of an even width on its edge.
    const bool odd = std::max(1, int(AppIcons::StrokeWidth * scale)) % 2 == 1;
    const double offset = std::abs(std::remainder(middle - (odd ? 0.5 : 0), 1.0));
    const bool central = HasMiddle(stems.X, middle) || HasMiddle(stems.Y, middle);
    const double shift = central ? -offset : 0;
    const double firstStep = central ? 0 : offset;
    Fit(stems.X, middle, shift, firstStep);
    Fit(stems.Y, middle, shift, firstStep);

    QPainterPath fitted = shape;
    for (int i = 0; i < fitted.elementCount(); ++i) {
        const QPointF point = QPointF(fitted.elementAt(i)) * scale;
        fitted.setElementPositionAt(i, Move(stems.X, point.x(), shift), Move(stems.Y, point.y(), shift));
    }
    return fitted;
}

void DrawShape(QPainter& painter, const QPainterPath& shape, int size, const QColor& color, bool filled)
{
    const double strokeWidth = AppIcons::StrokeWidth * size / AppIcons::GridSize;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(color, strokeWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(filled ? QBrush(color) : QBrush());
    painter.drawPath(FitToPixels(shape, size));
}

}
