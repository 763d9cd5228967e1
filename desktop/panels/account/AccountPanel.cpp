/*
 * Lays out the account window once and then fills it from an AccountPresentation. Render is the
 * single entry for new data: it sets which sections and buttons are shown and enabled, and leaves
 * the user's card and the entitlements to RenderUser and RenderEntitlements. The buttons are
 * public members, and only the two Details clicks are handled here; they go to Toggle, which keeps
 * at most one connection open.
 */
#include "desktop/panels/account/AccountPanel.h"

#include "base/Clock.h"
#include "core/commerce/Membership.h"
#include "desktop/panels/AccountVisuals.h"
#include "desktop/panels/NavigationPane.h"
#include "desktop/panels/account/AccountPresentation.h"
#include "desktop/panels/account/ConnectionRow.h"
#include "desktop/panels/coupons/CouponTexts.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

namespace Quillmere {

namespace {

constexpr int ButtonHeight = 32;

TextBlock* Value(int size, const QColor& color = Colors::Text)
{
    return new TextBlock({}, {.FontSize = size, .Weight = 700, .Foreground = color});
}

// A small caption with its value below. The caller keeps the pointer to the value in order to fill
// it later.
Element* Metric(const QString& caption, TextBlock* value)
{
    return new VStack(2, {WorkspaceVisuals::Note(caption), value});
}

}

// The order of the members matters. m_viewer is declared last because the Make methods called for
// it place the texts and m_quotas, which must exist, and assign m_walletDetails, m_entitlements
// and others. Those start as null in the class, and a member declared after m_viewer would be set
// back to null.
AccountPanel::AccountPanel()
    : Border({.Padding = 12, .Background = Colors::White}),
      Avatar(new AccountAvatarView(36)),
      Refresh(new Button(
          NavigationPane::RefreshIcon(),
          {.Size = {34, ButtonHeight}, .Padding = 0, .V = Center, .Style = "secondary", .ToolTip = "刷新账户"})),
      SignIn(new Button("重新登录", {.Height = ButtonHeight, .V = Center, .Style = "primary"})),
      Email(new Button("", {.Height = ButtonHeight, .V = Center, .Style = "secondary"})),
      Entitlements(new Button("查看权益", {.Height = ButtonHeight, .V = Center, .Style = "primary"})),
      SignOut(new Button("退出登录", {.Height = ButtonHeight, .Style = "ghost"})),
      Close(new Button("关闭", {.Height = ButtonHeight, .MinWidth = 76, .Style = "secondary"})),
      Baidu(new ConnectionRow("百度网盘")),
      Quark(new ConnectionRow("夸克网盘")),
      m_name(new OverflowText({}, {.FontSize = 18, .Weight = 700, .Foreground = Colors::Text})),
      m_role(WorkspaceVisuals::Note({}, {.V = Center, .Wrap = false})),
      m_subtitle(new OverflowText({}, {.FontSize = 12, .Foreground = Colors::Secondary})),
      m_walletStatus(WorkspaceVisuals::Note({})),
      m_membership(Value(16)),
      m_membershipEnd(WorkspaceVisuals::Note({})),
      m_coupons(Value(16, Colors::Accent)),
      m_downloads(Value(13)),
      m_shares(Value(13)),
      m_transfers(Value(13)),
      m_quotas(new Columns("auto,*,*,*", {.Spacing = 12})),
      m_status(WorkspaceVisuals::Note({}, {.V = Center})),
      m_viewer(new ScrollViewer(
          new VStack({.Margin = {0, 0, 9, 0}, .Spacing = 7}, {MakeUser(), MakeEntitlements(), MakeConnections()})))
{
    SetContent(new Rows("auto,*,auto", {.RowSpacing = 8}, {MakeHeader(), m_viewer, MakeFoot()}));
    Refresh->setObjectName("refresh");
    m_name->setObjectName("name");
    m_viewer->setObjectName("content");
    Baidu->Details->Click += [this] { Toggle(Baidu, Quark); };
    Quark->Details->Click += [this] { Toggle(Quark, Baidu); };
    // An empty presentation has no user and is in the Reading phase, so the panel starts with its
    // sections and the sign-in button hidden.
    Render({});
}

Element* AccountPanel::MakeHeader()
{
    TextBlock* title = WorkspaceVisuals::Text("账户中心", true);
    title->Set({.V = Center, .Weight = 700});
    return new Columns("*,auto", {title, Refresh});
}

Element* AccountPanel::MakeUser()
{
    Element* card = WorkspaceVisuals::Card(new Columns(
        "36,*,auto", {.Spacing = 10},
        {Avatar,
         new VStack({.V = Center, .Spacing = 3}, {new Columns("*,auto", {.Spacing = 8}, {m_name, m_role}), m_subtitle}),
         new HStack(0, {Email, SignIn})}));
    card->Set({.Padding = {10, 8}});
    return card;
}

// The status and the details share one spot: RenderEntitlements shows the first without a wallet
// and the second with one. The two metrics are kept because they can be hidden singly.
Element* AccountPanel::MakeEntitlements()
{
    m_quotas->Add(WorkspaceVisuals::Note("今日剩余", {.V = Center}));
    m_quotas->Add(Metric("资料下载", m_downloads));
    m_sharesMetric = m_quotas->Add(Metric("分享链接", m_shares));
    m_transfersMetric = m_quotas->Add(Metric("网盘互传", m_transfers));
    m_walletDetails = new VStack(
        6, {new Columns("*,auto", {.Spacing = 12},
                        {new VStack(2, {m_membership, m_membershipEnd}), Metric("可用Tarvane券", m_coupons)}),
            m_quotas});
    return m_entitlements = new Border(
               {.Padding = {10, 8},
                .Background = Colors::InputFocusedBack,
                .Border = Colors::InputFocusedBorder,
                .Radius = 8},
               new Columns("*,auto", {.Spacing = 12},
                           {new VStack({.V = Center, .Spacing = 4}, {m_walletStatus, m_walletDetails}), Entitlements}));
}

Element* AccountPanel::MakeConnections()
{
    auto* heading = new Columns("18,*", {.Margin = {4, 1, 0, 0}, .Spacing = 7},
                                {new Icon(AppIconKind::Cloud, 17, Colors::Secondary, {.V = Center}),
                                 WorkspaceVisuals::Note("网盘连接", {.V = Center, .Weight = 700})});
    // Kept as one element, so that the heading and both rows are hidden together when nobody is
    // signed in.
    return m_connections = new VStack(3, {heading, Baidu, Quark});
}

Element* AccountPanel::MakeFoot()
{
    return new Columns("auto,*,auto", {.Spacing = 10}, {SignOut, m_status, Close});
}

void AccountPanel::Render(const AccountPresentation& account)
{
    const bool isSignedIn = account.User.has_value();
    const bool isEnabled = isSignedIn && !account.IsBusy();
    const QString user = isSignedIn ? account.User->Id : "";
    // Stores the new id and compares the old one with it. Another user, or signing out, closes the
    // details and scrolls to the top; a repeated Render for the same user leaves them as they are.
    if (std::exchange(m_user, user) != user) {
        Baidu->Expand(false);
        Quark->Expand(false);
        m_viewer->ScrollTo(0);
    }
    RenderUser(account);
    RenderEntitlements(account);
    // Refreshing also waits for a partial read, which leaves the other buttons usable.
    Refresh->Enable(isSignedIn && !account.IsBusy() && !account.IsReading);
    Entitlements->Enable(isEnabled);
    SignOut->Enable(isEnabled);
    SignOut->Show(isSignedIn);
    m_entitlements->Show(isSignedIn);
    m_connections->Show(isSignedIn);
    Baidu->Apply(account.Baidu, isEnabled && !account.Baidu.IsReadingStorage);
    Quark->Apply(account.Quark, isEnabled && !account.Quark.IsReadingStorage);

    // Compared before the text is replaced, so that a status is announced when it changes and not
    // on each Render.
    if (m_status->Text() != account.Status)
        Announce(window(), account.Status);
    m_status->SetText(account.Status);
    m_status->Set({.Foreground = account.IsStatusWarning ? Colors::Warning : Colors::Secondary,
                   .Visible = !account.Status.isEmpty()});
}

void AccountPanel::RenderUser(const AccountPresentation& account)
{
    const std::optional<AccountUser>& user = account.User;
    const QString role = user ? AccountVisuals::Role(user->Badge) : "";
    m_name->SetText(user ? user->Username : "未登录");
    m_role->SetText(role);
    m_role->Show(!role.isEmpty());
    m_subtitle->SetText(account.Subtitle());
    Email->SetText(user && !user->Email.isEmpty() ? "修改密码" : "设置登录邮箱");
    Email->Show(user.has_value());
    Email->Enable(!account.IsBusy());
    // During the first phase it isn't known yet whether somebody is signed in, so signing in isn't
    // offered.
    SignIn->Show(!user && account.State != AccountPresentation::Phase::Reading);
}

void AccountPanel::RenderEntitlements(const AccountPresentation& account)
{
    m_walletStatus->SetText(account.WalletStatus());
    m_walletStatus->Set(
        {.Foreground = account.IsWalletUnavailable ? Colors::Warning : Colors::Secondary, .Visible = !account.Wallet});
    m_walletDetails->Show(account.Wallet.has_value());
    // The details are hidden by now, so their old texts can stay.
    if (!account.Wallet)
        return;
    const CouponAccount& wallet = *account.Wallet;
    const std::optional<double> end = Membership::ShownEnd(account.MembershipEnd);
    // The end is dereferenced only for a member, which relies on IsInForce being false when there
    // is no end.
    const bool isMember = Membership::IsInForce(end, SystemClock.Now());
    m_membership->SetText(isMember ? "Tarvane会员" : "普通用户");
    m_membership->Set({.Foreground = isMember ? Colors::Accent : Colors::Text});
    m_membershipEnd->SetText(isMember ? CouponCenter::MembershipEnd(*end) : "");
    m_membershipEnd->Show(isMember);
    m_coupons->SetText(QString::number(wallet.AvailableBalance) + " 张");
    m_downloads->SetText(AccountVisuals::RemainingQuota(wallet.DownloadRemaining, wallet.DownloadLimit, "份"));
    m_shares->SetText(AccountVisuals::RemainingQuota(wallet.ShareFree, wallet.ShareLimit, "次"));
    m_transfers->SetText(AccountVisuals::RemainingQuota(wallet.TransferFree, wallet.TransferLimit, "次"));

    // Without a limit there is nothing to tell.
    m_sharesMetric->Show(!wallet.ShareUnlimited);
    // Column 0 holds the caption and column 1 the downloads. If shares are unlimited, their metric
    // is hidden and the transfers move from column 3 to column 2, which leaves no gap.
    m_transfersMetric->Set({.Column = wallet.ShareUnlimited ? 2 : 3, .Visible = !wallet.TransferUnlimited});
    // One more star column for each limit that exists: "auto,*,*,*" with both, "auto,*,*" with one
    // and "auto,*" with none. The column set above must match this count.
    m_quotas->SetColumns("auto,*" + QString(",*").repeated(!wallet.ShareUnlimited + !wallet.TransferUnlimited));
}

// A second click on the same row closes it. The other row is closed in either case.
void AccountPanel::Toggle(ConnectionRow* row, ConnectionRow* other)
{
    row->Expand(!row->IsExpanded());
    other->Expand(false);
    // The opened row gets its new height only with the next layout, so scrolling to it has to wait
    // until then.
    if (row->IsExpanded())
        PostAfterLayout(this, [=, this] { m_viewer->BringIntoView(row, 4); });
}

}
