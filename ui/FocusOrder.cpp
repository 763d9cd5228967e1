/*
 * Collects the widgets that Tab can reach, depth first in the order of `children()`, and steps
 * through them in a circle. The list is made anew for each call, so it needs no upkeep when
 * widgets come, go or are disabled.
 */
#include "ui/FocusOrder.h"

#include <QWidget>

#include <algorithm>
#include <vector>

namespace Quillmere {

namespace {

void CollectStops(const QWidget* parent, std::vector<QWidget*>& stops)
{
    for (QObject* child : parent->children()) {
        auto* widget = qobject_cast<QWidget*>(child);
        if (!widget || widget->isHidden() || widget->isWindow() || !widget->isEnabled())
            continue;
        if (widget->focusPolicy() & Qt::TabFocus && !widget->focusProxy())
            stops.push_back(widget);
        CollectStops(widget, stops);
    }
}

}

QWidget* NextTabStop(const QWidget* window, bool next)
{
    std::vector<QWidget*> stops;
    CollectStops(window, stops);
    if (stops.empty())
        return nullptr;
    const auto focused = std::find(stops.begin(), stops.end(), window->focusWidget());
    const size_t count = stops.size();
    // Without a focused stop, Tab starts at the first and Shift+Tab at the last. Stepping back
    // adds `count - 1`, as unsigned 0 - 1 would wrap: of 3 stops, 0 leads to 2.
    const size_t from = focused == stops.end() ? (next ? count - 1 : 0) : size_t(focused - stops.begin());
    return stops[(from + (next ? 1 : count - 1)) % count];
}

bool MoveFocus(const QWidget* window, bool next)
{
    QWidget* const stop = NextTabStop(window, next);
    if (stop)
        stop->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return stop;
}

}
