#include "desktop/mainwindow/Sidebar.h"

#include "desktop/panels/NavigationPane.h"
#include "ui/Icon.h"
#include "ui/ScrollViewer.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"
#include "ui/WorkspaceVisuals.h"

#include <algorithm>

namespace Quillmere {

using enum NavigationItem::Group;

namespace {

Element* Divider()
{
    return new Border({.Height = 1, .Background = Colors::Border, .Margin = {12, 6}, .Visible = false});
}

}

Sidebar::Sidebar(std::function<void()> toggle, const QStringList& closedPlaces)
    : Border({.Background = Colors::Surface, .Radius = 8}),
      m_closedPlaces(closedPlaces),
      m_caption(
          new TextBlock("导航", {.FontSize = 12, .Foreground = Colors::Secondary, .Margin = {8, 0}, .V = Center})),
      m_toggle(new Button(NavigationPane::CollapseIcon(), std::move(toggle),
                          {.Style = "flat", .MinWidth = 0, .Padding = 0, .Width = 32, .Height = 32, .H = Center})),
      m_header(new Columns("*,32", {.Height = 32, .Margin = {4, 0}}, {m_caption, m_toggle})),
      m_personalCaption(AppShell::Group("我的文件")),
      m_groups{{nullptr}, {Divider()}, {Divider()}},
      m_viewer(new ScrollViewer(nullptr)),
      m_foot(new VStack(0, {m_groups[Utility].Divider, m_groups[Utility].Entries}))
{
    setObjectName("sidebar");
    m_toggle->setObjectName("collapse");
    m_personalCaption->Set({.Margin = {12, 2, 0, 0}, .Visible = false});
    const Group& personal = m_groups[Personal];
    auto* entries =
        new VStack(4, {m_header, m_groups[Library].Entries, personal.Divider, m_personalCaption, personal.Entries});
    m_viewer->SetContent(entries);
    SetContent(new Rows("*,auto", {m_viewer, m_foot}));
}

void Sidebar::Add(NavigationItem* entry)
{
    if (m_closedPlaces.contains(entry->Title()))
        entry->Enable(false);
    const Group& group = m_groups[entry->Part()];
    const auto above = std::ranges::count_if(group.Entries->Children(), [&](const Element* other) {
        return static_cast<const NavigationItem*>(other)->IsAbove(*entry);
    });
    group.Entries->Insert(int(above), entry);
    if (group.Divider)
        group.Divider->Show(true);
}

void Sidebar::Apply(bool isNarrow, const QString& selected)
{
    Set({.Width = isNarrow ? NarrowWidth : WideWidth, .Padding = {0, isNarrow ? 8 : 4}});
    m_viewer->FloatBar(isNarrow); // or it would cut the icons
    m_caption->Show(!isNarrow);
    m_toggle->Set({.Column = isNarrow ? 0 : 1, .ToolTip = isNarrow ? "展开导航" : "收起导航"});
    m_header->SetColumns(isNarrow ? "*" : "*,32");
    m_personalCaption->Show(!isNarrow && !m_groups[Personal].Entries->Children().empty());
    for (const Group& group : m_groups) {
        for (Element* child : group.Entries->Children()) {
            auto* entry = static_cast<NavigationItem*>(child);
            entry->Apply(isNarrow, entry->Title() == selected);
        }
    }
}

}
