#pragma once

#include <QPainterPath>

class QColor;
class QPainter;

namespace Quillmere {

/// Scales a shape from the icon grid to a square of `size` device pixels and moves its level and upright strokes onto
/// whole pixels: small icons come out as sharp as large ones. What is symmetric stays so.
QPainterPath FitToPixels(const QPainterPath& shape, int size);

/// Strokes the fitted shape with the icons' pen, and fills it on demand.
void DrawShape(QPainter& painter, const QPainterPath& shape, int size, const QColor& color, bool filled = false);

}
