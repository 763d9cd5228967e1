/*
 * Looks through the shown elements of a window and describes each fault in a line of text. Texts
 * are checked for being cut, buttons for being clipped by a parent and for overlapping a button
 * met earlier. The helpers climb from an element through its parents and stop at the window, whose
 * own properties therefore do not count.
 */
#include "tests/desktop/review/Inspection.h"

#include "ui/Button.h"
#include "ui/ShownList.h"
#include "ui/TextBlock.h"
#include "ui/Window.h"

namespace Quillmere {

namespace {

// Takes the shown text, else the element's own name, else the object name joined with the tool
// tip, so that a button with just an icon can still be told apart.
QString NameOf(const Element& element)
{
    const QString text = element.ShownText().isEmpty() ? element.Own().Name : element.ShownText();
    return text.isEmpty() ? element.objectName() + element.ToolTipText() : text;
}

/// Whether the user can learn what an element says, there or from something around it.
bool HasToolTip(const QWidget* widget)
{
    for (; widget && !widget->isWindow(); widget = widget->parentWidget()) {
        const auto* element = dynamic_cast<const Element*>(widget);
        if (element && !element->ToolTipText().isEmpty())
            return true;
    }
    return false;
}

/// What scrolls may hide a part of itself, and what was opened above the rest may cover that.
bool IsLoose(const QWidget* widget)
{
    for (; widget && !widget->isWindow(); widget = widget->parentWidget()) {
        const auto* element = dynamic_cast<const Element*>(widget);
        if (!element)
            continue;
        if (element->Kind() == ElementKind::ScrollViewer || element->Kind() == ElementKind::GridView ||
            element->Kind() == ElementKind::Popup || element->objectName() == "downloadPanel")
            return true;
    }
    return false;
}

bool IsCutOff(const Element& button)
{
    // The box starts in the button's own coordinates, and each turn moves it into those of the
    // next parent. A box from 158 to 257 in a parent 200 wide is cut off; one pixel beyond an edge
    // is tolerated, so 200 would still pass.
    QRect box(QPoint(), button.size());
    for (const QWidget* widget = &button; !widget->isWindow(); widget = widget->parentWidget()) {
        box.translate(widget->pos());
        if (!QRect(QPoint(-1, -1), widget->parentWidget()->size() + QSize(2, 2)).contains(box))
            return true;
    }
    return false;
}

}

QStringList FaultsOf(const Window& window)
{
    QStringList faults;
    std::vector<const Element*> buttons;
    for (const ShownElement& shown : ListShown(&window)) {
        const Element& element = *shown.Source;
        if (element.visibleRegion().isEmpty())
            continue;
        const auto* text = dynamic_cast<const TextBlock*>(&element);
        if (text && text->IsCut() && !HasToolTip(&element))
            faults += "cut without a tool tip: " + NameOf(element);
        if (shown.Kind != ElementKind::Button || IsLoose(&element))
            continue;
        if (IsCutOff(element))
            faults += "partly out of sight: " + NameOf(element);
        // Comparing with earlier buttons alone reports a pair once, under the later one's name
        // first. A button inside another is no fault. Loose buttons never get into this list, so
        // they count on neither side.
        for (const Element* other : buttons) {
            if (other->BoxInWindow().intersects(element.BoxInWindow()) && !other->isAncestorOf(&element))
                faults += "over another button: " + NameOf(element) + " and " + NameOf(*other);
        }
        buttons.push_back(&element);
    }
    return faults;
}

}
