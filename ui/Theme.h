#pragma once

#include "ui/Style.h"

namespace Quillmere {

constexpr QColor Rgb(unsigned rgb)
{
    return QColor(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF);
}

/// The one light theme's colours.
namespace Colors {
inline constexpr QColor Text = Rgb(0x182331);
inline constexpr QColor Secondary = Rgb(0x64748B);
inline constexpr QColor DisabledText = Rgb(0x98A2B3);
inline constexpr QColor Accent = Rgb(0x2563EB);
inline constexpr QColor Success = Rgb(0x15803D);
inline constexpr QColor SuccessBack = Rgb(0xEFF8F3);
inline constexpr QColor Warning = Rgb(0xB45309);
inline constexpr QColor WarningBack = Rgb(0xFFF8EB);
inline constexpr QColor Error = Rgb(0xB42318);
inline constexpr QColor ErrorBack = Rgb(0xFFF3F2);
inline constexpr QColor White = Rgb(0xFFFFFF);
inline constexpr QColor Transparent = QColor(255, 255, 255, 0);
inline constexpr QColor Surface = Rgb(0xF4F7FB);
inline constexpr QColor Panel = Rgb(0xF8FAFD);
inline constexpr QColor Border = Rgb(0xE4EAF1);
inline constexpr QColor MarkBorder = Rgb(0x98A2B3);
inline constexpr QColor Hover = Rgb(0xF2F6FC);
inline constexpr QColor SelectedBack = Rgb(0xE8F1FF);
inline constexpr QColor SelectedFocusedBack = Rgb(0xE1ECFF);
inline constexpr QColor DisabledBack = Rgb(0xF2F4F7);
inline constexpr QColor InputFocusedBack = Rgb(0xF1F6FF);
inline constexpr QColor InputFocusedBorder = Rgb(0xBFD0E8);
}

/// The styles that elements name: `{.Style = "primary"}`. One table serves every window.
class ThemeTokens
{
public:
    static constexpr int ComboItemHeight = 28;
    static constexpr int ComboMaxHeight = 226;

    /// The style of this name or, without one, the default of this kind of element. Null where it has none.
    static const Style* Find(ElementKind kind, const QString& name);

    static Style ActionStyle(QColor background, QColor foreground, QColor hover, QColor pressed, int borderThickness);
    static Style InputStyle(ElementKind kind);
    static Style SelectionStyle();
};

}
