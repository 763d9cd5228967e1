#pragma once

#include "base/Records.h"

#include <QRectF>
#include <QWidget>

namespace Quillmere {

class Element;

/// A button as reviews check it. Middle and edges are in the device-independent pixels of its main window.
struct ProbedButton
{
    QString Text;  // absent when it shows none
    QString Style; // absent when it has none
    bool Enabled = false;
    double X = 0;
    double Y = 0;
    double Left = 0;
    double Right = 0;
    double Bottom = 0;

    RECORD(ProbedButton, Text, Style, Enabled, X, Y, Left, Right, Bottom)
};

/// The texts and buttons that a user sees in a part of a window.
struct UiReviewProbe
{
    List<QString> Texts;
    List<ProbedButton> Buttons;

    RECORD(UiReviewProbe, Texts, Buttons)

    /// Looks into borders, scroll viewers, grids and stacks, not into lists, popups and other elements.
    static UiReviewProbe Of(const Element* root);
};

/// The element of this name in a window or another element, also a hidden one. Null when there is none.
const Element* FindElement(const QWidget& in, const char* name);
/// All elements of a class, in their order.
template <class T>
std::vector<const T*> FindAll(const QWidget& in)
{
    std::vector<const T*> found;
    for (const QWidget* widget : in.findChildren<QWidget*>()) {
        if (const auto* element = dynamic_cast<const T*>(widget))
            found.push_back(element);
    }
    return found;
}

/// The text for a key that always has one: an absent text would be null.
inline QString Present(const QString& text)
{
    return text.isNull() ? QString("") : text;
}

/// Where an element lies in its window. A popup's elements count from the window to which it belongs: there a test
/// driver clicks. Empty without one.
QRectF BoxOf(const Element* element);
/// The same, but also empty for what isn't shown: that may never have had a place.
QRectF ShownBoxOf(const Element* element);

/// Whether the whole element can be seen in the part of the window that scrolls it.
bool FullyVisible(const Element* element, const Element* viewport);

/// The number by which X11 knows the window; 0 without one, and on other desktops.
qint64 HandleOf(const QWidget* window);
/// 96 times the scale.
int DpiOf(const QWidget& window);

}
