/*
 * Turns widgets into the small records that the states of several windows share: sizes, edges,
 * places to click and names of rows. Geometry is copied as it is at the time of the call.
 */
#include "desktop/review/windows/Places.h"

#include "desktop/review/UiReviewProbe.h"
#include "ui/Panels.h"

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

std::vector<QString> NamesOfRows(const Element* list)
{
    std::vector<QString> names;
    const auto* panel = dynamic_cast<const Panel*>(list);
    // A null pointer or an element that is no panel gives no names.
    for (const Element* row : panel ? panel->Children() : std::vector<Element*>()) {
        // Rows without a name are left out, so the result can be shorter than the list.
        if (!row->objectName().isEmpty())
            names.push_back(row->objectName());
    }
    return names;
}

PlacedButton PlacedButton::Of(const Element* button)
{
    const QPointF middle = BoxOf(button).center();
    return {ElementEdges::Of(button), middle.x(), middle.y(), button->IsEnabledItself()};
}

}
