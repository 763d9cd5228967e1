/*
 * Lays out the coupon center and turns clicks into events, without reading or buying anything
 * itself. The constructor builds the header, the entries, the viewer and the status line. The
 * owner of the view listens to its events and answers through Select, ShowPage, ShowPosition,
 * ShowFailure, SetBusy and Tell. Which buttons can be pressed follows from two remembered values,
 * the busy flag and the position in a history, and UpdateButtons applies them together. Select has
 * to come before ShowPage and FocusTab, because both use the selected entry.
 */
#include "desktop/panels/coupons/CouponCenterView.h"

#include "desktop/panels/NavigationPane.h"
#include "desktop/panels/coupons/CouponVisuals.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

namespace Quillmere {

namespace {

using WorkspaceVisuals::Note;

// How a tab's entry looks and is found: the label is both its visible text and its accessible
// name, while Name becomes the object name.
struct TabLook
{
    AppIconKind Icon;
    const char* Label;
    const char* Name; // of the entry
};

TabLook LookOf(CouponTab tab)
{
    switch (tab) {
    case CouponTab::Overview: return {AppIconKind::User, "权益概览", "overview"};
    case CouponTab::Orders: return {AppIconKind::Order, "购买订单", "orders"};
    case CouponTab::Ledger: return {AppIconKind::Receipt, "交易记录", "ledger"};
    case CouponTab::Rewards: return {AppIconKind::Gift, "投稿奖励", "rewards"};
    case CouponTab::Plans: return {AppIconKind::Shield, "会员方案", "plans"};
    case CouponTab::Packages: return {AppIconKind::Coupon, "购买Tarvane券", "packages"};
    }
    // Reached only by a value outside the enumeration; the switch has no default, so that
    // compilers can warn when a new tab lacks a case.
    return {};
}

}

// Members are initialised in the order of their declaration, and m_turns takes m_place, m_previous
// and m_next, so those three must stay declared before it. The turning buttons start out hidden,
// until ShowPosition gets a position.
CouponCenterView::CouponCenterView(const QString& hint)
    : Border({.Padding = 16, .Background = Colors::Surface}),
      m_refresh(
          new Button(NavigationPane::RefreshIcon(), [this] { RefreshWanted(); },
                     {.Size = {36, 34}, .MinWidth = 0, .Padding = 0, .Style = "secondary", .ToolTip = "刷新账户"})),
      m_viewer(new ScrollViewer(WorkspaceVisuals::Empty("正在加载…"))),
      m_place(Note("", {.V = Center, .Visible = true})),
      m_previous(new Button("上一页", [this] { TurnWanted(Turn::Previous); }, {.Height = 32, .Style = "secondary"})),
      m_next(new Button("下一页", [this] { TurnWanted(Turn::Next); }, {.Height = 32, .Style = "secondary"})),
      m_turns(new Columns("*,auto,auto", {.Spacing = 8, .Visible = false}, {m_place, m_previous, m_next})),
      m_status(Note("正在加载…", {.V = Center}))
{
    m_refresh->setObjectName("refresh");
    m_viewer->setObjectName("page");
    m_turns->setObjectName("turns");
    m_previous->setObjectName("previous");
    m_next->setObjectName("next");
    m_status->setObjectName("status");
    auto* header =
        new Columns("*,auto", {.Spacing = 10},
                    {CouponVisuals::Bold("账户与权益", 20), new HStack(10, {Note(hint, {.V = Center}), m_refresh})});
    auto* page = new Rows("*,auto", {.RowSpacing = 8}, {m_viewer, m_turns});
    auto* close = new Button("关闭", [this] { CloseWanted(); }, {.MinWidth = 80, .Style = "secondary"});
    // MakeNavigation also fills m_entries, so Select works only from here on.
    SetContent(new Rows("auto,*,auto", {.RowSpacing = 10},
                        {header, new Columns("134,*", {.Spacing = 12}, {MakeNavigation(), page}),
                         new Columns("*,auto", {.Spacing = 12}, {m_status, close})}));
}

Element* CouponCenterView::MakeNavigation()
{
    return new Border(
        {.Padding = {0, 6}, .Background = Colors::Surface, .Radius = 8},
        new VStack(4, {MakeEntry(CouponTab::Overview), MakeEntry(CouponTab::Plans), MakeEntry(CouponTab::Packages),
                       Note("账单与奖励", {.Margin = {12, 6, 0, 0}}), MakeEntry(CouponTab::Orders),
                       MakeEntry(CouponTab::Ledger), MakeEntry(CouponTab::Rewards)}));
}

// Builds the entry and records it under its tab. A tab that isn't made in MakeNavigation can't be
// selected.
Button* CouponCenterView::MakeEntry(CouponTab tab)
{
    const TabLook look = LookOf(tab);
    auto* label = new TextBlock(look.Label, {.V = Center, .FontSize = 13});
    auto* content = new HStack({.H = Align::Left, .Spacing = 8},
                               {new Icon(look.Icon, 18, Colors::Secondary, {.V = Center}), label});
    auto* entry = new Button(content, [=, this] { TabChosen(tab); },
                             {.Height = 32, .MinWidth = 0, .Padding = {8, 0}, .Name = look.Label});
    entry->setObjectName(look.Name);
    return m_entries[tab] = entry;
}

void CouponCenterView::Select(CouponTab tab)
{
    // Throws std::out_of_range for a tab without an entry, rather than leaving a null selection
    // for FocusTab.
    m_selected = m_entries.at(tab);
    for (const auto& [each, entry] : m_entries)
        entry->Set(
            {.Style = entry == m_selected ? "navigation-selected" : "navigation", .IsOpen = entry == m_selected});
}

void CouponCenterView::ShowPage(Element* content)
{
    // Has to happen before SetContent, while the old content is still the viewer's.
    m_viewer->Content()->SetSuccessor(m_selected); // the keyboard's user goes on near the page
    m_viewer->SetContent(content);
    m_viewer->ScrollTo(0);
}

// Without a position the row is hidden and its old text stays unseen. Page 2 with 20 entries reads
// "第 2 页 · 20 条".
void CouponCenterView::ShowPosition(const std::optional<HistoryPosition>& position)
{
    m_position = position;
    m_turns->Show(position.has_value());
    if (position)
        m_place->SetText("第 " + QString::number(position->Page) + " 页 · " + QString::number(position->Count) + " 条");
    UpdateButtons();
}

// Leaves m_position alone, so the user can try the same turn again. If turning from page 2 to page
// 3 fails, the line still names page 2, and both buttons go by what page 2 has beside it.
void CouponCenterView::ShowFailure()
{
    Element* failure =
        WorkspaceVisuals::Empty("暂时无法加载", m_position ? "可重试翻页，或点击右上角刷新。" : "请点击右上角刷新。");
    failure->setObjectName("failure");
    ShowPage(failure);
    if (m_position)
        m_place->SetText("第 " + QString::number(m_position->Page) + " 页 · 加载失败，请重试");
}

void CouponCenterView::SetBusy(bool isBusy)
{
    m_isBusy = isBusy;
    UpdateButtons();
}

// Called whenever the busy flag or the position changes. Turning needs an idle view, a position
// and a neighbouring page on that side; refreshing needs only an idle view, so it also works on
// pages without a history.
void CouponCenterView::UpdateButtons()
{
    m_refresh->Enable(!m_isBusy);
    m_previous->Enable(!m_isBusy && m_position && m_position->HasPrevious);
    m_next->Enable(!m_isBusy && m_position && m_position->HasNext);
}

void CouponCenterView::Tell(const QString& text, const QColor& color)
{
    m_status->SetText(text);
    m_status->Set({.Foreground = color, .Visible = true});
    Announce(this, text);
}

}
