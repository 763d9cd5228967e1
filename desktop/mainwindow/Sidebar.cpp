#include "desktop/mainwindow/Sidebar.h"

#include "desktop/panels/NavigationPane.h"
#include "ui/Icon.h"
#include "ui/ScrollViewer.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

Element* Divider(const Thickness& margin)
{
    return new Border({.Height = 1, .Background = Colors::Border, .Margin = margin});
}

}

Sidebar::Sidebar(std::function<void()> toggle)
    : Border({.Background = Colors::Surface, .Radius = 8}),
      m_caption(
          new TextBlock("导航", {.FontSize = 12, .Foreground = Colors::Secondary, .Margin = {8, 0}, .V = Center})),
      m_toggle(new Button(NavigationPane::CollapseIcon(), std::move(toggle),
                          {.Style = "flat", .MinWidth = 0, .Padding = 0, .Width = 32, .Height = 32, .H = Center})),
      m_header(new Columns("*,32", {.Height = 32, .Margin = {4, 0}}, {m_caption, m_toggle})),
      m_divider(Divider({12, 6})),
      m_personalCaption(AppShell::Group("我的文件"))
{
    m_personalCaption->Set({.Margin = {12, 2, 0, 0}});
    m_divider->Show(false);
    m_personalCaption->Show(false);
    auto* entries = new VStack(4, {m_header, m_library, m_divider, m_personalCaption, m_personal});
    SetContent(new Rows("*,auto", {new ScrollViewer(entries), m_foot}));
}

void Sidebar::AddPersonalEntry(NavigationItem* entry)
{
    m_divider->Show(true);
    AddEntry(m_personal, entry);
}

void Sidebar::AddEntry(Panel* group, NavigationItem* entry)
{
    m_entries.push_back(group->Add(entry));
}

void Sidebar::Apply(bool isNarrow, const QString& selected)
{
    Set({.Width = isNarrow ? NarrowWidth : WideWidth, .Padding = {0, isNarrow ? 8 : 4}});
    m_caption->Show(!isNarrow);
    m_toggle->Set({.Column = isNarrow ? 0 : 1, .ToolTip = isNarrow ? "展开导航" : "收起导航"});
    m_header->SetColumns(isNarrow ? "*" : "*,32");
    m_personalCaption->Show(!isNarrow && !m_personal->Children().empty());
    for (NavigationItem* entry : m_entries)
        entry->Apply(isNarrow, entry->Title() == selected);
}

}
