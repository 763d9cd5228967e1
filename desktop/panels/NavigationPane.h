#pragma once

#include "ui/Button.h"

namespace Quillmere {

class Grid;
class Icon;
class TextBlock;

/// An entry of the main window's navigation: icon and label, or the icon alone.
class NavigationItem : public Button
{
public:
    /// The title names the entry and chooses its icon.
    NavigationItem(const QString& title, std::function<void()> click);

    const QString& Title() const { return m_title; }
    /// Holds the icon and the label.
    Grid* Cells() const { return m_cells; }
    Icon* Picture() const { return m_icon; }

    void Apply(bool isCollapsed, bool isSelected);
    /// Tells something else for a while; the entry stays what it is.
    void SetLabel(const QString& label);

private:
    const QString m_title;
    Grid* const m_cells;
    Icon* const m_icon;
    TextBlock* const m_label;
};

/// For the buttons above the entries.
namespace NavigationPane {

Icon* CollapseIcon();
Icon* RefreshIcon();

}
}
