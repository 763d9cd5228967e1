#include "desktop/mainwindow/account/AccountEntry.h"

#include "desktop/panels/AccountVisuals.h"
#include "ui/Icon.h"
#include "ui/OverflowText.h"
#include "ui/Panels.h"
#include "ui/Theme.h"

namespace Quillmere {

namespace {

constexpr QColor SuperAdmin = Rgb(0x584A93), SuperAdminBack = Rgb(0xEDE8FB);
constexpr QColor Member = Rgb(0x8C5B1B), MemberBack = Rgb(0xFFF1D8);

/// A badge on the avatar's edge.
Border* Badge(Icon* icon, const QColor& background)
{
    return new Border({.Size = {16, 16},
                       .Radius = 8,
                       .Background = background,
                       .Border = Colors::White,
                       .H = Align::Right,
                       .V = Align::Bottom,
                       .Visible = false},
                      icon);
}

}

QString AccountSummary::Name() const
{
    return User ? User->Username : "未登录";
}

QString AccountSummary::State() const
{
    if (!User)
        return "登录账户";
    return IsSigningOut ? "正在退出登录…" : IsMember ? "普通用户" : "已登录";
}

QString AccountSummary::ToolTip(bool isNarrow) const
{
    if (!User)
        return isNarrow ? "登录Tarvane" : "";
    QStringList parts;
    if (const QString role = AccountVisuals::Role(User->Badge); !role.isEmpty())
        parts += role;
    if (IsMember.value_or(false))
        parts += "Tarvane会员";
    if (isNarrow)
        parts += "账户中心";
    return parts.isEmpty() ? "" : parts.join(" · ");
}

AccountEntry::AccountEntry(std::function<void()> click)
    : Button(new Grid("32,*", "*"), std::move(click), {.Style = "flat", .MinWidth = 0}),
      m_avatar(new AccountAvatarView(28)),
      m_roleIcon(new Icon(AppIconKind::Shield, 13)),
      m_role(Badge(m_roleIcon, SuperAdminBack)),
      m_member(Badge(new Icon(AppIconKind::Gem, 13, Member), MemberBack)),
      m_name(new OverflowText({}, {.FontSize = 13, .Foreground = Colors::Text})),
      m_state(new TextBlock({}, {.FontSize = 10, .Foreground = Colors::Secondary})),
      m_stateBox(new Border({.Radius = 4, .Padding = {6, 1}, .H = Align::Left}, m_state)),
      m_texts(new VStack({.Spacing = 3, .Column = 1, .V = Center}, {m_name, m_stateBox})),
      m_cells(static_cast<Grid*>(Content()))
{
    setObjectName("accountEntry");
    m_name->setObjectName("accountName");
    m_avatar->Set({.H = Align::Left, .V = Align::Top});
    m_cells->Add(new Grid("*", "*", {.Size = {32, 32}, .H = Center, .V = Center}, {m_avatar, m_role, m_member}));
    m_cells->Add(m_texts);
    Apply({}, false);
}

void AccountEntry::ShowAvatar(const QImage& picture)
{
    m_avatar->SetPicture(picture);
}

void AccountEntry::Apply(const AccountSummary& account, bool isNarrow)
{
    const QString badge = account.User ? account.User->Badge : "";
    const bool hasRole = !AccountVisuals::Role(badge).isEmpty();
    const bool isMember = account.IsMember.value_or(false);
    const bool isSuperAdmin = badge == "super_admin";
    m_roleIcon->Apply(isSuperAdmin ? AppIconKind::Crown : AppIconKind::Shield,
                      isSuperAdmin ? SuperAdmin : Colors::Accent);
    m_role->Set({.Background = isSuperAdmin ? SuperAdminBack : Colors::SelectedBack,
                 .V = isMember ? Align::Top : Align::Bottom, // beside the other badge
                 .Visible = hasRole});
    m_member->Show(isMember);

    m_name->SetText(account.Name());
    m_state->SetText(account.State());
    m_stateBox->Set({.Background = account.User ? Colors::Panel : Colors::Transparent,
                     .Padding = {account.User ? 6 : 0, 1},
                     .Visible = account.IsSigningOut || (!hasRole && !isMember)});

    m_texts->Show(!isNarrow);
    m_cells->SetColumns(isNarrow ? "*" : "32,*");
    m_cells->Set({.Spacing = isNarrow ? 0 : 6});
    Set({.Height = isNarrow ? 54 : 48,
         .Padding = {isNarrow ? 4 : 6, 4},
         .ToolTip = account.ToolTip(isNarrow),
         .Name = account.User ? account.Name() : account.State()});
}

}
