#pragma once

#include "base/Records.h"
#include "ui/Element.h"

namespace Quillmere {

// What the files of standalone windows tell in the same words. All in device-independent pixels.

struct WindowSize
{
    int Width = 0;
    int Height = 0;
    int Dpi = 0;

    RECORD(WindowSize, Width, Height, Dpi)

    static WindowSize Of(const QWidget& window);
};

struct ElementEdges
{
    double Left = 0;
    double Top = 0;
    double Right = 0;
    double Bottom = 0;

    RECORD(ElementEdges, Left, Top, Right, Bottom)

    static ElementEdges Of(const Element* element);
};

/// The rows of a history have the names of what they show. Empty for what isn't a list.
std::vector<QString> NamesOfRows(const Element* list);

/// Something to click: its middle is where.
struct PlacedButton
{
    std::optional<ElementEdges> Edges;
    double X = 0;
    double Y = 0;
    bool Enabled = false;

    RECORD(PlacedButton, Inline(Edges), X, Y, Enabled)

    static PlacedButton Of(const Element* button);
};

}
