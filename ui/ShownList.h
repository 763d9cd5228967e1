#pragma once

#include "ui/Element.h"

namespace Quillmere {

/// One element as the user sees it. The box is in window coordinates; a popup's elements count from the popup.
struct ShownElement
{
    ElementKind Kind;
    QString Text;
    QString Style;
    unsigned States;
    QRect Box;
    Element* Source;
};

/// Everything that a window or element shows, popups included, parents before their children.
std::vector<ShownElement> ListShown(const QWidget* root);

/// One line an element, for tests and reviews to read.
QString Describe(const std::vector<ShownElement>& elements);

const char* NameOf(ElementKind kind);

}
