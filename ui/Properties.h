#pragma once

#include <QColor>
#include <QSize>
#include <QString>

#include <climits>
#include <optional>

namespace Quillmere {

/// All sizes are device-independent pixels.
inline constexpr int Unset = INT_MIN;
inline constexpr int Auto = -1;
inline constexpr int Unlimited = (1 << 24) - 1;

/// Left, top, right, bottom; or horizontal, vertical; or one for all sides.
struct Thickness
{
    constexpr Thickness() = default;
    constexpr Thickness(int all) : Thickness(all, all) {}
    constexpr Thickness(int horizontal, int vertical) : Thickness(horizontal, vertical, horizontal, vertical) {}
    constexpr Thickness(int left, int top, int right, int bottom) : Left(left), Top(top), Right(right), Bottom(bottom)
    {
    }

    constexpr int Width() const { return Left + Right; }
    constexpr int Height() const { return Top + Bottom; }
    bool operator==(const Thickness&) const = default;

    int Left = Unset;
    int Top = Unset;
    int Right = Unset;
    int Bottom = Unset;
};

/// An element that neither stretches nor names its place stands at the left, in the middle of the height.
enum class Align { Natural, Stretch, Left, Center, Right, Top = Left, Bottom = Right };
using enum Align;

/// What a window's description says about an element. Members that aren't named stay as they are, so the same record
/// builds elements and changes them: `new Button("保存", {.Style = "primary", .Column = 1})`, `button->Set({.Width =
/// 80})`. Order doesn't matter.
struct Properties
{
    /// Place in a `Grid`. Children of `Columns` and `Rows` that name no place follow one another.
    int Row = Quillmere::Unset;
    int Column = Quillmere::Unset;
    int RowSpan = Quillmere::Unset;
    int ColumnSpan = Quillmere::Unset;

    /// `Auto` takes a size back.
    int Width = Quillmere::Unset;
    int Height = Quillmere::Unset;
    /// Width and height at once.
    QSize Size;
    int MinWidth = Quillmere::Unset;
    int MinHeight = Quillmere::Unset;
    int MaxWidth = Quillmere::Unset;
    int MaxHeight = Quillmere::Unset;
    Thickness Margin;
    Thickness Padding;
    Align H = Align::Natural;
    Align V = Align::Natural;

    /// The room between the children of a panel.
    int Spacing = Quillmere::Unset;
    int RowSpacing = Quillmere::Unset;

    /// For texts. Size, weight and colour pass on to the elements inside.
    int FontSize = Quillmere::Unset;
    int Weight = Quillmere::Unset;
    QColor Foreground;
    std::optional<bool> Wrap;
    Align TextAlign = Align::Natural;
    /// People can select and copy it.
    std::optional<bool> Selectable;

    /// For fields.
    QString Placeholder;
    int MaxLength = Quillmere::Unset;
    std::optional<bool> ReadOnly;
    /// Takes Latin letters and digits as they are typed, whatever input method is on.
    std::optional<bool> Latin;

    /// For buttons that each open one of several places or views: tells screen readers whether it is this one that is
    /// open.
    std::optional<bool> IsOpen;

    QColor Background;
    QColor Border;
    int BorderThickness = Quillmere::Unset;
    int Radius = Quillmere::Unset;

    /// An empty text takes the style or the tool tip back.
    QString Style;
    QString ToolTip;
    /// What screen readers say where it isn't the element's text.
    QString Name;

    std::optional<bool> Visible;
    std::optional<bool> Enabled;
    std::optional<bool> HitTest;
};

}
