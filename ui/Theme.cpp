/*
 * Builds the looks that elements take by name or by kind. A table of colour sets is run through
 * one builder to fill a hash of named styles, while text inputs, check marks and grid rows have
 * builders of their own. A lookup tries the name first and falls back on the default of the
 * element's kind. Everything handed out is a pointer to a constant static, made on first use and
 * then shared, so a change to a table row or builder reaches every element that uses it.
 */
#include "ui/Theme.h"

#include <QHash>

namespace Quillmere {

namespace {

// The rows below fill these fields by position, so their order must match. Plain constants keep
// the table `constexpr`; the name only becomes a `QString` in `NamedStyles`.
struct NamedAction
{
    const char* Name;
    QColor Background;
    QColor Foreground;
    QColor Hover;
    QColor Pressed;
    int BorderThickness;
};

constexpr NamedAction Actions[] = {
    {"primary", Colors::Accent, Colors::White, Rgb(0x1D4ED8), Rgb(0x1E40AF), 1},
    {"secondary", Colors::Panel, Colors::Text, Colors::Hover, Colors::SelectedBack, 1},
    {"ghost", Colors::Transparent, Colors::Secondary, Colors::Hover, Colors::SelectedBack, 0},
    {"flat", Colors::Transparent, Colors::Secondary, Colors::Hover, Colors::SelectedBack, 0},
    {"favorite-action", Colors::White, Colors::Text, Colors::Hover, Colors::SelectedBack, 0},
    {"danger", Colors::Error, Colors::White, Rgb(0x991B1B), Rgb(0x7F1D1D), 1},
    {"directory-row", Colors::White, Colors::Text, Colors::Hover, Colors::SelectedBack, 1},
    {"settings-selected", Colors::SelectedBack, Colors::Accent, Colors::SelectedFocusedBack,
     Colors::SelectedFocusedBack, 0},
    {"navigation", Colors::Surface, Colors::Text, Colors::Hover, Colors::SelectedBack, 0},
    {"navigation-selected", Colors::SelectedBack, Colors::Accent, Colors::SelectedFocusedBack,
     Colors::SelectedFocusedBack, 0},
};

// Inserting a name twice would replace the earlier style without notice, so the names in the table
// have to stay unique.
QHash<QString, Style> NamedStyles()
{
    QHash<QString, Style> styles;
    for (const NamedAction& action : Actions) {
        styles.insert(QString::fromLatin1(action.Name),
                      ThemeTokens::ActionStyle(action.Background, action.Foreground, action.Hover, action.Pressed,
                                               action.BorderThickness));
    }
    return styles;
}

// Focus alone has no entry here: a focused row gets its own background only when it is selected
// too.
Style GridRowStyle()
{
    return {.Normal = {.Background = Colors::White},
            .States = {{State::PointerOver, {.Background = Colors::Hover}},
                       {State::Selected, {.Background = Colors::SelectedBack}},
                       {State::Selected | State::Focused, {.Background = Colors::SelectedFocusedBack}}}};
}

// The statics are all built on the first call, whatever the kind, and their addresses stay valid
// afterwards. Kinds that aren't listed give null, which callers have to expect.
const Style* DefaultStyle(ElementKind kind)
{
    // These are the values of the "secondary" row, so a button without a style name looks like one
    // with that name.
    static const Style button =
        ThemeTokens::ActionStyle(Colors::Panel, Colors::Text, Colors::Hover, Colors::SelectedBack, 1);
    static const Style input = ThemeTokens::InputStyle(ElementKind::TextBox);
    static const Style comboBox = ThemeTokens::InputStyle(ElementKind::ComboBox);
    static const Style selection = ThemeTokens::SelectionStyle();
    static const Style gridRow = GridRowStyle();
    switch (kind) {
    case ElementKind::Button: return &button;
    case ElementKind::TextBox:
    case ElementKind::PasswordBox: return &input;
    case ElementKind::ComboBox: return &comboBox;
    case ElementKind::CheckBox:
    case ElementKind::RadioButton: return &selection;
    case ElementKind::GridRow: return &gridRow;
    default: return nullptr;
    }
}

}

const Style* ThemeTokens::Find(ElementKind kind, const QString& name)
{
    // The pointer returned below leads into this hash. It is constant because a later insertion
    // could move its values and leave elements with dangling pointers.
    static const QHash<QString, Style> named = NamedStyles();
    const auto style = name.isEmpty() ? named.end() : named.find(name);
    // A misspelt name stops a debug build here. Where assertions are compiled out, it gets the
    // default of the kind instead.
    Q_ASSERT_X(name.isEmpty() || style != named.end(), "style", qPrintable(name));
    return style == named.end() ? DefaultStyle(kind) : &*style;
}

Style ThemeTokens::ActionStyle(QColor background, QColor foreground, QColor hover, QColor pressed, int borderThickness)
{
    // The thickness decides more than the line. "ghost" passes 0 and gets a transparent border
    // and, when disabled, a transparent background; "primary" passes 1 and gets `Border` and
    // `DisabledBack`.
    const bool hasBorder = borderThickness != 0;
    const QColor border = hasBorder ? Colors::Border : Colors::Transparent;
    return {.Normal = {background, foreground, border},
            .BorderThickness = borderThickness,
            .Radius = 8,
            .Padding = {12, 0},
            .MinHeight = 34,
            .States = {{State::Focused, {.FocusRing = Colors::Accent}},
                       {State::PointerOver, {.Background = hover, .Border = border}},
                       {State::Pressed, {.Background = pressed, .Border = border}},
                       {State::Disabled,
                        {hasBorder ? Colors::DisabledBack : Colors::Transparent, Colors::DisabledText, border}}}};
}

Style ThemeTokens::InputStyle(ElementKind kind)
{
    // Only a combo box is told apart, with a minimum height of 30 instead of 34. Any other kind
    // gets the measures of a text box.
    const bool isCombo = kind == ElementKind::ComboBox;
    // Shared by the focused and the open state, so a combo box keeps its background and border
    // while its list is open. The empty braces set no text colour.
    const Look active{Colors::InputFocusedBack, {}, Colors::InputFocusedBorder};
    return {.Normal = {Colors::Panel, Colors::Text, Colors::Border},
            .BorderThickness = 1,
            .Radius = 8,
            .Padding = isCombo ? Thickness(8, 0, 6, 0) : Thickness(10, 0),
            .MinHeight = isCombo ? 30 : 34,
            .States = {{State::PointerOver, {.Border = Colors::InputFocusedBorder}},
                       {State::Focused, {active.Background, {}, active.Border, Colors::Accent}},
                       {State::DropDownOpen, active},
                       {State::Invalid, {.Background = Colors::ErrorBack, .Border = Colors::Error}},
                       {State::Invalid | State::Focused, {.FocusRing = Colors::Error}},
                       {State::Disabled, {Colors::DisabledBack, Colors::DisabledText, Colors::Border}}}};
}

Style ThemeTokens::SelectionStyle()
{
    return {.Normal = {Colors::Transparent, Colors::Text, Colors::MarkBorder},
            .BorderThickness = 1,
            .Padding = {0, 2}, // for the ring around the text
            .States = {{State::PointerOver, {.Background = Colors::Hover, .Border = Colors::Secondary}},
                       {State::Checked, {.Foreground = Colors::Accent, .Border = Colors::Accent}},
                       {State::Focused, {.Background = Colors::SelectedFocusedBack, .FocusRing = Colors::Accent}},
                       {State::Disabled, {Colors::DisabledBack, Colors::DisabledText, Colors::Border}}}};
}

}
