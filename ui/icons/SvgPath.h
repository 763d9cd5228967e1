#pragma once

#include <QPainterPath>

namespace Quillmere {

// The shape that SVG path data ("M4 6H20…") describes. Fails for data that holds no shape.
QPainterPath ReadSvgPath(const QString& data);

}
