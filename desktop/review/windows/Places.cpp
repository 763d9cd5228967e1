#include "desktop/review/windows/Places.h"

#include "desktop/review/UiReviewProbe.h"

namespace Quillmere {

WindowSize WindowSize::Of(const QWidget& window)
{
    return {window.width(), window.height(), DpiOf(window)};
}

ElementEdges ElementEdges::Of(const Element* element)
{
    const QRectF box = BoxOf(element);
    return {box.left(), box.top(), box.right(), box.bottom()};
}

PlacedButton PlacedButton::Of(const Element* button)
{
    const QPointF middle = BoxOf(button).center();
    return {ElementEdges::Of(button), middle.x(), middle.y(), button->IsEnabledItself()};
}

}
