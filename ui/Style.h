#pragma once

#include "ui/Properties.h"

#include <vector>

namespace Quillmere {

enum class ElementKind {
    Border,
    Button,
    CheckBox,
    ComboBox,
    Custom,
    Grid,
    GridRow,
    GridView,
    Icon,
    Image,
    PasswordBox,
    Popup,
    ProgressBar,
    RadioButton,
    ScrollViewer,
    StackPanel,
    TextBlock,
    TextBox,
};

/// What an element is going through; flags.
struct State
{
    enum Flag : unsigned {
        PointerOver = 1,
        Focused = 2,
        Pressed = 4,
        Checked = 8,
        DropDownOpen = 16,
        Selected = 32,
        Invalid = 64,
        Disabled = 128,
    };
};

/// The colours of an element. An invalid one leaves what stood there.
struct Look
{
    QColor Background;
    QColor Foreground;
    QColor Border;
    /// A ring around what has the keyboard's focus.
    QColor FocusRing = {};

    void Take(const Look& other);
};

/// How elements are drawn that name this style. A look applies while all its states hold; later ones win.
struct Style
{
    struct StateLook
    {
        unsigned When;
        Look Colors;
    };

    Look Normal;
    int BorderThickness = 0;
    int Radius = 0;
    Thickness Padding = 0;
    int MinHeight = 0;
    std::vector<StateLook> States;
};

}
