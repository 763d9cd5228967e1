/*
 * Makes the entries of the navigation from one fixed table. An item finds its row by title when it
 * is created and refers to it from then on, so title, group and place never change. Apply sets the
 * look for a collapsed or selected entry, and SetLabel replaces only what the user reads.
 */
#include "desktop/panels/NavigationPane.h"

#include "ui/Icon.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <algorithm>

namespace Quillmere {

using enum NavigationItem::Group;

// One row of the table. IsAbove compares the addresses of rows, so moving a row also changes the
// order that items report.
struct NavigationEntry
{
    const char* Title; // by which the code knows it
    NavigationItem::Group Part;
    AppIconKind Icon;
    const char* Label = nullptr; // what users read, where it isn't the title
};

namespace {

/// All entries, in the navigation's order.
constexpr NavigationEntry Entries[] = {
    {"全部资料", Library, AppIconKind::Library, "资料库"},
    {"我的收藏", Library, AppIconKind::Star},
    {"用户分享", Library, AppIconKind::Link},
    {"本地文件", Personal, AppIconKind::Folder},
    {"我的网盘", Personal, AppIconKind::Cloud},
    {"最近打开", Personal, AppIconKind::History},
    {"已下载文件", Personal, AppIconKind::Downloaded},
    {"下载任务", Personal, AppIconKind::Download},
    {"我的投稿", Utility, AppIconKind::Upload},
    {"设置", Utility, AppIconKind::Settings},
};

// Looks for the title, not the label: "全部资料" is found, "资料库" is not. An unknown title ends the
// program. The reference stays valid because the table lives as long as the program.
const NavigationEntry& Find(const QString& title)
{
    const auto* entry = std::ranges::find_if(Entries, [&](const NavigationEntry& one) { return title == one.Title; });
    if (entry == std::end(Entries))
        qFatal("%s isn't in the navigation", qPrintable(title));
    return *entry;
}

Icon* MakeIcon(AppIconKind icon)
{
    return new Icon(icon, 22, Colors::Secondary, {.H = Center, .V = Center});
}

}

// The base class receives the grid as its content, and m_cells fetches it back. The cast holds
// only while a Grid is passed there.
NavigationItem::NavigationItem(const QString& title, std::function<void()> click)
    : Button(new Grid("24,*", "*"), std::move(click), {.Height = 34, .MinWidth = 0, .Margin = {4, 0}}),
      m_entry(Find(title)),
      m_cells(static_cast<Grid*>(Content())),
      m_icon(m_cells->Add(MakeIcon(m_entry.Icon))),
      m_label(m_cells->Add(
          new TextBlock(m_entry.Label ? m_entry.Label : m_entry.Title, {.FontSize = 14, .Column = 1, .V = Center})))
{
    Set({.Name = m_label->Text()});
    Apply(false, false);
}

QString NavigationItem::Title() const
{
    return m_entry.Title;
}

NavigationItem::Group NavigationItem::Part() const
{
    return m_entry.Part;
}

void NavigationItem::Apply(bool isCollapsed, bool isSelected)
{
    // The hidden label gives up its column, so the icon can stand in the middle of the narrow
    // entry.
    m_cells->SetColumns(isCollapsed ? "*" : "24,*");
    m_cells->Set({.Spacing = isCollapsed ? 0 : 8});
    m_label->Show(!isCollapsed);
    m_label->Set({.Foreground = isSelected ? Colors::Accent : Colors::Text});
    m_icon->Apply(m_icon->Picture(), isSelected ? Colors::Accent : Colors::Secondary);
    // The tool tip takes over for the hidden label. It uses the current text, so a label from
    // SetLabel outlasts collapsing.
    Set({.Padding = isCollapsed ? Thickness(6, 0) : Thickness(8, 0, 4, 0),
         .Style = isSelected ? "navigation-selected" : "navigation",
         .ToolTip = isCollapsed ? m_label->Text() : "",
         .IsOpen = isSelected});
}

void NavigationItem::SetLabel(const QString& label)
{
    m_label->SetText(label);
    // Whether the label is shown tells if the entry is collapsed; only then does the new label
    // become the tool tip.
    Set({.ToolTip = m_label->IsShown() ? "" : label, .Name = label});
}

Icon* NavigationPane::CollapseIcon()
{
    return MakeIcon(AppIconKind::Sidebar);
}

Icon* NavigationPane::RefreshIcon()
{
    return MakeIcon(AppIconKind::Refresh);
}

}
