#include "desktop/mainwindow/TopBar.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/shell/Workspace.h"
#include "ui/Kit.h"
#include "ui/OverflowText.h"
#include "ui/icons/AppBrand.h"

#include <algorithm>

namespace Quillmere {

namespace {

constexpr int LogoSize = 32;

}

TopBar::TopBar(MainWindowState& state, Actions actions, const QString& remark)
    : Border({.Background = Colors::Surface, .Padding = 4}),
      m_state(state),
      m_brand(new TextBlock("Tarvane", {.FontSize = 16, .Weight = 700, .V = Center})),
      m_title(new TextBlock({}, {.FontSize = 16, .Weight = 700, .V = Center})),
      m_status(new OverflowText({}, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center})),
      m_reconnect(new Button(
          "重试", actions.Reconnect,
          {.Style = "flat", .FontSize = 12, .Foreground = Colors::Accent, .MinHeight = 0, .Height = 28, .V = Center})),
      m_search(new TextBox(state.SearchText, {.Height = 32, .MinHeight = 32, .Padding = {30, 0, 78, 0}})),
      m_clear(new Button(new Icon(AppIconKind::Close, 14, Colors::Secondary),
                         [this, actions] {
                             m_state.SearchText = QString();
                             actions.Search();
                             m_search->Focus();
                         },
                         {.Style = "flat", .Padding = 0, .Width = 28, .Height = 30, .ToolTip = "清空搜索"})),
      m_searchArea(MakeSearchBox(actions)),
      m_columns(new Columns("136,*,auto", {.Spacing = 4}))
{
    m_status->setObjectName("connectionStatus");
    m_reconnect->setObjectName("reconnect");
    m_search->setObjectName("search");
    m_clear->setObjectName("clearSearch");
    m_searchArea->setObjectName("searchArea");
    auto* logo = new Image(AppBrand::Logo(LogoSize * 4).toImage(), {.Width = LogoSize, .Height = LogoSize});
    m_columns->Add(new HStack({.Spacing = 6, .H = Center, .V = Center}, {logo, m_brand}));
    m_columns->Add(
        new Columns("auto,*,auto", {.Spacing = 12},
                    {m_title, new Columns("auto,auto", {.Spacing = 4}, {m_status, m_reconnect}), m_searchArea}));
    m_columns->Add(new TextBlock(
        remark, {.FontSize = 11, .Foreground = Colors::Secondary, .V = Center, .Visible = !remark.isEmpty()}));
    SetContent(m_columns);
    state.Status.Changed.Add(this, [this] { ShowStatus(); });
    state.OffersReconnect.Changed.Add(this, [this] { ShowStatus(); });
    state.SearchText.Changed.Add(this, [this] { m_clear->Show(!m_state.SearchText.Get().isEmpty()); });
    m_clear->Show(false);
    ShowStatus();
}

Element* TopBar::MakeSearchBox(const Actions& actions)
{
    auto* box = new Columns(
        "*,46,28",
        {new Icon(AppIconKind::Search, 16, Colors::Secondary,
                  {.Column = 0, .Margin = {8, 0}, .H = Align::Left, .V = Center, .HitTest = false}),
         new TextBlock("Ctrl+F",
                       {.FontSize = 10, .Foreground = Colors::Secondary, .Column = 1, .V = Center, .HitTest = false})});
    m_search->Set({.Column = 0, .ColumnSpan = 3});
    m_clear->Set({.Column = 2, .V = Center});
    box->Insert(0, m_search);
    box->Add(m_clear);
    return new Columns("*,64", {.Spacing = 8, .V = Center},
                       {box, new Button("搜索", actions.Search, {.Style = "primary", .MinHeight = 32, .Height = 32})});
}

void TopBar::ShowStatus()
{
    m_status->SetText(m_ownStatus.value_or(m_state.Status));
    m_reconnect->Show(m_state.OffersReconnect && !m_ownStatus);
}

void TopBar::ShowWorkspace(const Workspace& workspace)
{
    m_title->SetText(workspace.Title());
    m_search->Set({.Placeholder = workspace.SearchHint()});
    m_searchArea->Show(!workspace.SearchHint().isEmpty());
    m_ownStatus = workspace.Status();
    ShowStatus();
}

void TopBar::ShowCover(const QString& title)
{
    m_title->SetText(title);
    m_searchArea->Show(false);
    m_ownStatus = "";
    ShowStatus();
}

void TopBar::Resize(int windowWidth, int sidebarWidth, bool isNarrow)
{
    m_brand->Show(!isNarrow);
    m_columns->SetColumns(QString::number(sidebarWidth) + ",*,auto");
    m_searchArea->Set({.Width = std::clamp(windowWidth - 360, 290, 680)});
}

bool TopBar::FocusSearch()
{
    if (!m_searchArea->IsShown())
        return false;
    m_search->Focus();
    m_search->SelectAll();
    return true;
}

bool TopBar::IsSearchFocused() const
{
    return m_search->HasFocus();
}

}
