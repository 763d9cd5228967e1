#pragma once

#include "ui/GridView.h"
#include "ui/OverflowText.h"

namespace Quillmere {

template <class T>
struct LineLook
{
    std::function<QColor(const T&)> Color = [](const T&) { return Colors::Text; };
    /// What the tool tip tells. Empty: the text, while it is cut.
    std::function<QString(const T&)> ToolTip = [](const T&) { return QStringLiteral(""); };
    Align TextAlign = Align::Left;
};

/// A cell for one line of text that others wrote: line breaks become spaces.
template <class T>
std::function<ListCell(Bound<T>)> LineCell(std::function<QString(const T&)> text, const LineLook<T>& look = {})
{
    return [=](Bound<T> item) {
        auto* line = new OverflowText({}, {.Margin = {8, 0}, .FontSize = 13, .V = Center, .TextAlign = look.TextAlign});
        return ListCell{line, [=] {
                            line->SetText(text(*item).simplified());
                            line->Set({.Foreground = look.Color(*item), .ToolTip = look.ToolTip(*item)});
                        }};
    };
}

}
