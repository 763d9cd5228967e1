#include "desktop/panels/NavigationPane.h"

#include "ui/Icon.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <algorithm>

namespace Quillmere {

namespace {

struct Entry
{
    const char* Title;
    AppIconKind Icon;
    const char* Label = nullptr; ///< where it isn't the title
};

constexpr Entry Entries[] = {
    {"全部资料", AppIconKind::Library, "资料库"},
    {"本地文件", AppIconKind::Folder},
    {"我的收藏", AppIconKind::Star},
    {"用户分享", AppIconKind::Link},
    {"我的网盘", AppIconKind::Cloud},
    {"最近打开", AppIconKind::History},
    {"已下载文件", AppIconKind::Downloaded},
    {"下载任务", AppIconKind::Download},
    {"我的投稿", AppIconKind::Upload},
    {"设置", AppIconKind::Settings},
    {"最近更新", AppIconKind::Recent},
    {"热门资料", AppIconKind::Trending},
};

const Entry& Find(const QString& title)
{
    const auto* entry = std::ranges::find_if(Entries, [&](const Entry& one) { return title == one.Title; });
    Q_ASSERT_X(entry != std::end(Entries), "navigation", qPrintable(title));
    return *entry;
}

Icon* MakeIcon(AppIconKind icon)
{
    return new Icon(icon, 22, Colors::Secondary, {.H = Center, .V = Center});
}

}

NavigationItem::NavigationItem(const QString& title, std::function<void()> click)
    : Button(new Grid("24,*", "*"), std::move(click), {.Height = 34, .MinWidth = 0, .Margin = {4, 0}}),
      m_title(title),
      m_cells(static_cast<Grid*>(Content())),
      m_icon(m_cells->Add(MakeIcon(Find(title).Icon))),
      m_label(m_cells->Add(
          new TextBlock(Find(title).Label ? Find(title).Label : title, {.FontSize = 14, .Column = 1, .V = Center})))
{
    Set({.Name = m_label->Text()});
    Apply(false, false);
}

void NavigationItem::Apply(bool isCollapsed, bool isSelected)
{
    m_cells->SetColumns(isCollapsed ? "*" : "24,*");
    m_cells->Set({.Spacing = isCollapsed ? 0 : 8});
    m_label->Show(!isCollapsed);
    m_label->Set({.Foreground = isSelected ? Colors::Accent : Colors::Text});
    m_icon->Apply(m_icon->Picture(), isSelected ? Colors::Accent : Colors::Secondary);
    Set({.Padding = isCollapsed ? Thickness(6, 0) : Thickness(8, 0, 4, 0),
         .Style = isSelected ? "navigation-selected" : "navigation",
         .ToolTip = isCollapsed ? m_label->Text() : "",
         .IsOpen = isSelected});
}

void NavigationItem::SetLabel(const QString& label)
{
    m_label->SetText(label);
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
