#pragma once

#include "ui/Button.h"

namespace Quillmere {

class Grid;
class Icon;
struct NavigationEntry;
class TextBlock;

/// An entry of the main window's navigation: icon and label, or the icon alone.
class NavigationItem : public Button
{
public:
    /// What the navigation consists of, from top to bottom.
    enum Group { Library, Personal, Utility };

    /// The title names the entry and chooses its icon and its place.
    NavigationItem(const QString& title, std::function<void()> click);

    QString Title() const;
    Group Part() const;
    /// Whether this entry stands above another one of the same group.
    bool IsAbove(const NavigationItem& other) const { return &m_entry < &other.m_entry; }
    /// Holds the icon and the label.
    Grid* Cells() const { return m_cells; }
    Icon* Picture() const { return m_icon; }

    void Apply(bool isCollapsed, bool isSelected);
    /// Shows another label for a while; the entry stays what it is.
    void SetLabel(const QString& label);

private:
    const NavigationEntry& m_entry;
    Grid* const m_cells;
    Icon* const m_icon;
    TextBlock* const m_label;
};

/// Icons like those of the entries, for other buttons.
namespace NavigationPane {

Icon* CollapseIcon();
Icon* RefreshIcon();

}
}
