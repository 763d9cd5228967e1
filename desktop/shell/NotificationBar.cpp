/*
 * Draws the host's current notice as a strip with an icon, a text, up to two actions and a close
 * button. The bar holds no notice itself: its buttons call the host, the host raises Changed, and
 * Render then reads the notice anew.
 */
#include "desktop/shell/NotificationBar.h"

#include "desktop/shell/NotificationHost.h"
#include "ui/Accessibility.h"
#include "ui/Button.h"
#include "ui/Icon.h"
#include "ui/OverflowText.h"
#include "ui/Panels.h"
#include "ui/Theme.h"

namespace Quillmere {

namespace {

constexpr int LongestText = 68; // four lines

struct KindLook
{
    QColor Background;
    QColor Icon;
    QColor Text;
};

/// The looks of notices, in the order of their kinds.
constexpr KindLook Looks[] = {
    {Colors::SelectedBack, Colors::Secondary, Colors::Text},
    {Colors::SuccessBack, Colors::Success, Colors::Text},
    {Colors::WarningBack, Colors::Warning, Colors::Text},
    {Colors::ErrorBack, Colors::Error, Colors::Error},
};

}

// Both action buttons start without a caption. They stay the same objects for the bar's whole
// life, and Render gives them the caption and visibility that suit the notice.
NotificationBar::NotificationBar(NotificationHost& host)
    : Border({.Radius = 8, .MaxWidth = 760, .H = Align::Right, .Margin = {16, 8, 16, 0}, .Padding = {12, 4}}),
      m_host(host),
      m_icon(new Icon(AppIconKind::History, 20, {}, {.V = Center})),
      m_text(new OverflowText(
          {}, {.FontSize = 12, .Wrap = true, .MaxHeight = LongestText, .Selectable = true, .V = Center})),
      m_action(
          new Button("", [this] { m_host.Act(); },
                     {.Style = "flat", .FontSize = 12, .Foreground = Colors::Accent, .Height = 30, .MinWidth = 64})),
      m_secondary(new Button("", [this] { m_host.ActSecondary(); },
                             {.Style = "flat", .FontSize = 12, .Foreground = Colors::Accent, .Height = 30}))
{
    // Clear without a key takes down the notice whoever has shown it.
    auto* close = new Button(new Icon(AppIconKind::Close, 14, Colors::Secondary), [this] { m_host.Clear(); },
                             {.Style = "flat", .Width = 28, .Height = 28, .Padding = 0, .ToolTip = "关闭提示"});
    setObjectName("notice");
    m_action->setObjectName("undo");
    close->setObjectName("dismiss");
    SetContent(new Columns("20,*,auto,auto,28", {.Spacing = 8}, {m_icon, m_text, m_action, m_secondary, close}));
    host.Changed.Add(this, [this] { Render(); });
    // Changed tells just of later changes, so a notice that the host already has is drawn here.
    Render();
}

void NotificationBar::Render()
{
    const Notification& notice = m_host.Current();
    // The kind is the index: Warning is 2 and picks the third row. A new kind needs a row at the
    // same position.
    const KindLook& look = Looks[int(notice.Kind)];
    Set({.Background = look.Background, .Visible = m_host.IsShown()});
    // The second flag relies on the order of the kinds, in which Warning and Error come last.
    // Information sets neither flag.
    m_icon->Apply(
        AppIcons::ForStatus(notice.Kind == NotificationKind::Success, notice.Kind >= NotificationKind::Warning),
        look.Icon);
    m_text->SetText(notice.Text);
    Announce(this, notice.Text);
    m_text->Set({.Foreground = look.Text});
    m_action->SetText(notice.ActionText);
    // The callback decides, not the caption, because ActionText has a default even in notices
    // without an action.
    m_action->Show(bool(notice.Action));
    m_secondary->SetText(notice.SecondaryText);
    m_secondary->Show(bool(notice.SecondaryAction));
}

}
