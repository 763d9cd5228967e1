/*
 * Turns live widgets into plain values that reviews can write and compare. `UiReviewProbe::Of`
 * sorts what `ListVisible` lets through into texts and buttons. Positions come from `BoxOf`, which
 * `ShownBoxOf` and `FullyVisible` build on, so they share one coordinate system, that of the main
 * window.
 */
#include "desktop/review/UiReviewProbe.h"

#include "desktop/panels/ListPlaceholder.h"
#include "ui/Button.h"
#include "ui/ShownList.h"

#include <QGuiApplication>
#include <QWindow>

#include <set>

namespace Quillmere {

namespace {

// Elements of other kinds are listed themselves, but not what is in them: a text block inside a
// button doesn't appear among the texts.
bool IsEntered(ElementKind kind)
{
    return kind == ElementKind::Border || kind == ElementKind::ScrollViewer || kind == ElementKind::Grid ||
           kind == ElementKind::StackPanel;
}

// Passes over plain widgets in between. Null at the top of the tree.
const Element* ParentOf(const Element* element)
{
    const QWidget* parent = element->parentWidget();
    while (parent && !dynamic_cast<const Element*>(parent))
        parent = parent->parentWidget();
    return static_cast<const Element*>(parent);
}

/// What an element belongs to. For a `ListPlaceholder` right in a list, that is what is around the list.
const Element* ContainerOf(const Element* element)
{
    const Element* parent = ParentOf(element);
    return dynamic_cast<const ListPlaceholder*>(element) ? ParentOf(parent) : parent;
}

std::vector<ShownElement> ListVisible(const Element* root)
{
    if (!root->IsShown())
        return {};
    std::vector<ShownElement> visible;
    std::set<const Element*> entered;
    for (const ShownElement& shown : ListShown(root)) {
        // One pass is enough only while `ListShown` names a container before its content: a child
        // that came first would be dropped. The root needs no container.
        if (shown.Source != root && !entered.contains(ContainerOf(shown.Source)))
            continue;
        visible.push_back(shown);
        if (IsEntered(shown.Kind))
            entered.insert(shown.Source);
    }
    return visible;
}

ProbedButton Describe(const ShownElement& button)
{
    const QRectF box = BoxOf(button.Source);
    return {.Text = button.Text,
            .Style = button.Style.isEmpty() ? QString() : button.Style,
            .Enabled = button.Source->IsEnabledItself(),
            .X = box.center().x(),
            .Y = box.center().y(),
            .Left = box.left(),
            .Right = box.right(),
            .Bottom = box.bottom()};
}

}

UiReviewProbe UiReviewProbe::Of(const Element* root)
{
    std::vector<QString> texts;
    std::vector<ProbedButton> buttons;
    for (const ShownElement& shown : ListVisible(root)) {
        if (shown.Kind == ElementKind::TextBlock)
            texts.push_back(shown.Text);
        else if (shown.Kind == ElementKind::Button)
            buttons.push_back(Describe(shown));
    }
    return {std::move(texts), std::move(buttons)};
}

QRectF BoxOf(const Element* element)
{
    if (!element)
        return {};
    const QWidget* window = element->window();
    // A popup is a window of its own, so this climbs to the one it was opened from, also through
    // nested popups.
    while (window->windowType() == Qt::Popup && window->parentWidget())
        window = window->parentWidget()->window();
    return QRectF(window->mapFromGlobal(element->mapToGlobal(QPointF())), QSizeF(element->size()));
}

QRectF ShownBoxOf(const Element* element)
{
    return element && element->isVisible() ? BoxOf(element) : QRectF();
}

bool FullyVisible(const Element* element, const Element* viewport)
{
    const QRectF box = ShownBoxOf(element);
    const auto holds = [&](const QRectF& room) {
        // Forgives rounding: in a room from 0 to 100, a box that ends at 100.4 still fits, one
        // that ends at 100.6 doesn't.
        constexpr double tolerance = 0.5;
        return !room.isEmpty() && room.adjusted(-tolerance, -tolerance, tolerance, tolerance).contains(box);
    };
    // The test for an empty box comes first, as it also stops a null element before `window()` is
    // called on it.
    return !box.isEmpty() && holds(ShownBoxOf(viewport)) && holds(QRectF(element->window()->rect()));
}

const Element* FindElement(const QWidget& in, const char* name)
{
    return dynamic_cast<const Element*>(in.findChild<QWidget*>(name));
}

qint64 HandleOf(const QWidget* window)
{
    // `winId` would create a native window where there is none, so the handle is asked for first.
    return window && window->windowHandle() && QGuiApplication::platformName() == "xcb" ? qint64(window->winId()) : 0;
}

int DpiOf(const QWidget& window)
{
    // A scale of 1.25 gives 120.
    return qRound(96 * window.devicePixelRatio());
}

}
