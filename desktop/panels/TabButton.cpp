/*
 * A flat button with a label above a line two units high. Select colours both and sets IsOpen, so
 * that the choice shows in the button's state too.
 */
#include "desktop/panels/TabButton.h"

#include "ui/OverflowText.h"
#include "ui/Panels.h"
#include "ui/Theme.h"

namespace Quillmere {

TabButton::TabButton(const QString& text, std::function<void()> click, const Properties& properties)
    : Button(new Rows("*,2"), std::move(click),
             {.Height = 32, .MinHeight = 32, .Padding = {8, 0}, .Radius = 0, .Style = "flat"}),
      m_label(new OverflowText(text, {.FontSize = 13, .V = Center})),
      m_underline(new Border({.Height = 2}))
{
    Set(properties);
    // The base class is built before the label and the underline exist, so they join its rows only
    // here.
    auto* rows = static_cast<Rows*>(Content());
    rows->Add(m_label);
    rows->Add(m_underline);
    Select(false);
}

void TabButton::SetLabel(const QString& text)
{
    m_label->SetText(text);
}

QString TabButton::ShownText() const
{
    return m_label->Text();
}

void TabButton::Select(bool isSelected)
{
    Set({.IsOpen = isSelected});
    m_label->Set({.Foreground = isSelected ? Colors::Accent : Colors::Secondary});
    m_underline->Set({.Background = isSelected ? Colors::Accent : Colors::Transparent});
}

}
