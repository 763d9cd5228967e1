#include "desktop/mainwindow/account/AccountCenter.h"

#include "core/commerce/ProductRecords.h"
#include "core/quark/QuarkAccountRecords.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/account/UserAvatar.h"
#include "desktop/panels/AccountVisuals.h"
#include "desktop/panels/account/AccountPanel.h"
#include "desktop/panels/account/BaiduUnbindingDialog.h"
#include "desktop/panels/account/ConnectionRow.h"
#include "desktop/panels/account/EmailAccountDialog.h"
#include "desktop/panels/account/QuarkAccount.h"

namespace Quillmere {

namespace {

using Phase = AccountPresentation::Phase;
using DrivePhase = DriveConnection::Phase;

DriveConnection BaiduOf(const AccountUser& user)
{
    return {.State = user.BaiduBound ? DrivePhase::Bound : DrivePhase::Unbound,
            .Account = user.BaiduBound ? user.BaiduName : "",
            .IsBound = user.BaiduBound,
            .CanUnbind = user.BaiduBound && !user.Email.isEmpty(), // else nobody could sign in any more
            .IsReadingStorage = user.BaiduBound};
}

DriveConnection QuarkOf(const QuarkAccount& account)
{
    if (account.Status == "unbound")
        return {.State = DrivePhase::Unbound};
    const bool isBound = account.Status == "bound";
    if (!isBound && account.Status != "reauthorize")
        return {.State = DrivePhase::Unavailable};
    return {.State = isBound ? DrivePhase::Bound : DrivePhase::Expired,
            .Account = account.Nickname,
            .IsBound = isBound,
            .CanUnbind = isBound,
            .IsReadingStorage = isBound};
}

struct Entitlements
{
    CouponAccount Wallet;
    std::optional<double> MembershipEnd;
};

Entitlements ReadEntitlements(const std::shared_ptr<LibraryClient>& client, const QString& session,
                              std::stop_token stop)
{
    const CouponAccount wallet = client->Coupons(session, stop);
    return {wallet, wallet.HasMembershipSnapshot() ? wallet.MembershipExpiresAt
                                                   : client->MembershipPlans(session, stop).ExpiresAt};
}

}

AccountCenter::AccountCenter(MainWindowState& state, UserAvatar& avatar, const AccountCenterActions& actions)
    : Window({.Title = "账户中心",
              .Size = AccountPanel::UsualSize,
              .MinSize = AccountPanel::SmallestSize,
              .Owner = &state.Frame}),
      m_state(state),
      m_avatar(avatar),
      m_actions(actions),
      m_panel(new AccountPanel)
{
    SetContent(m_panel);
    Listen();
    m_panel->Avatar->SetPicture(avatar.Picture());
    Read();
}

void AccountCenter::Listen()
{
    m_avatar.Changed.Add(this, [this] { m_panel->Avatar->SetPicture(m_avatar.Picture()); });
    m_state.User.Changed.Add(this, [this] { Read(); });
    m_state.User.EntitlementsChanged.Add(this, [this] { Read(); });
    m_state.User.DriveChanged.Add(this, [this](const QString&) { Read(); });

    m_panel->Refresh->Click += [this] { Read(); };
    m_panel->SignIn->Click += [this] { Leave(m_actions.SignIn); };
    m_panel->Email->Click += [this] { OpenEmail(); };
    m_panel->Entitlements->Click += [this] { Leave(m_actions.ShowEntitlements); };
    m_panel->SignOut->Click += [this] { Spawn(this, SignOut()); };
    m_panel->Close->Click += [this] { Close(); };
    m_panel->Baidu->Connect->Click += [this] { Leave(m_actions.ConnectBaidu); };
    m_panel->Baidu->Unbind->Click +=
        [this] { Open(new BaiduUnbindingDialog(this, m_state.AccountClient, m_state.User)); };
    m_panel->Quark->Connect->Click += [this] { Spawn(this, BindQuark(this, Quark())); };
    m_panel->Quark->Unbind->Click += [this] { Spawn(this, QuarkAccountDialog(this, Quark())); };
}

void AccountCenter::Leave(const std::function<void()>& next)
{
    m_next = next;
    Close();
}

void AccountCenter::Render()
{
    m_shown.IsReading = m_waiting > 0;
    m_panel->Render(m_shown);
    if (m_shown.IsReading || std::exchange(m_hasRead, true) || focusWidget() != m_panel->Close)
        return;
    Button* const first = m_panel->SignIn->IsShown()                   ? m_panel->SignIn
                          : m_shown.Baidu.State == DrivePhase::Expired ? m_panel->Baidu->Connect
                                                                       : m_panel->Refresh;
    first->FocusVisibly();
}

void AccountCenter::Read()
{
    const Account& account = m_state.User;
    const StillMine mine(this, {account.Stop(), m_reads.Begin().Stop});
    const std::optional<AccountUser>& user = account.User();
    m_waiting = 0;
    if (account.IsSignedIn()) {
        if (!m_shown.User || m_shown.User->Id != user->Id)
            m_shown = {.User = user, .Baidu = BaiduOf(*user)};
        m_shown.State = Phase::Reading;
        m_shown.IsWalletUnavailable = false;
        m_shown.Status = "";
        Ask(mine, &LibraryClient::Me, [=, this](const std::optional<AccountUser>& fresh, const auto& failure) {
            if (fresh)
                TakeUser(*fresh, mine);
            else
                m_shown = {.State = Phase::Ready,
                           .User = user,
                           .IsWalletUnavailable = true,
                           .Baidu = {.State = NeedsBaidu(failure) ? DrivePhase::Expired : DrivePhase::Unavailable},
                           .Quark = {.State = DrivePhase::Unavailable},
                           // What was told meanwhile matters more, such as a sign-out that has failed.
                           .Status = m_shown.Status.isEmpty() ? "账户信息暂不可用，请刷新。" : m_shown.Status,
                           .IsStatusWarning = true};
        });
    } else {
        m_shown = {.State = Phase::Ready,
                   .Status = user ? "登录已过期，请重新登录。" : "已退出登录。",
                   .IsStatusWarning = user.has_value()};
    }
    Render();
}

void AccountCenter::TakeUser(const AccountUser& user, const StillMine& mine)
{
    if (user.Id != m_shown.User->Id)
        return m_state.User.Expire(*m_shown.User);
    m_state.User.Update(user);
    m_shown.State = Phase::Ready;
    m_shown.User = user;
    if (!m_shown.Baidu.IsBound || !user.BaiduBound) // else its capacity stays while it is read again
        m_shown.Baidu = BaiduOf(user);
    ReadParts(user, mine);
}

void AccountCenter::ReadParts(const AccountUser& user, const StillMine& mine)
{
    Ask(mine, &ReadEntitlements, [this](const std::optional<Entitlements>& read, const std::exception_ptr&) {
        m_shown.IsWalletUnavailable = !read;
        m_shown.Wallet = read ? std::optional(read->Wallet) : std::nullopt;
        if (read)
            m_actions.TakeMembership(m_shown.MembershipEnd = read->MembershipEnd);
    });
    const auto takeStorage = [this](DriveConnection AccountPresentation::* drive) {
        return [=, this](const std::optional<AccountStorage>& storage, const std::exception_ptr& failure) {
            DriveConnection& connection = m_shown.*drive;
            connection.IsReadingStorage = false;
            connection.Storage = storage;
            connection.State = storage || !NeedsBaidu(failure) ? DrivePhase::Bound : DrivePhase::Expired;
            if (!storage && NeedsQuark(failure))
                connection = QuarkOf({.Status = "reauthorize"});
        };
    };
    if (user.BaiduBound)
        Ask(mine, &LibraryClient::Storage, takeStorage(&AccountPresentation::Baidu));
    Ask(mine, &LibraryClient::GetQuarkAccount,
        [=, this](const std::optional<QuarkAccount>& account, const std::exception_ptr&) {
            m_shown.Quark = account ? QuarkOf(*account) : DriveConnection{.State = DrivePhase::Unavailable};
            if (m_shown.Quark.IsReadingStorage)
                Ask(mine, &LibraryClient::GetQuarkStorage, takeStorage(&AccountPresentation::Quark));
        });
}

template <class Function, class Take>
void AccountCenter::Ask(const StillMine& mine, Function function, Take take)
{
    m_waiting++;
    Spawn(this, [=, this]() -> Task<> {
        Account& account = m_state.User;
        const QString token = account.Token();
        std::optional<
            std::decay_t<std::invoke_result_t<Function, std::shared_ptr<LibraryClient>, QString, std::stop_token>>>
            answer;
        std::exception_ptr failure;
        try {
            answer = co_await OnWorker(this, function, m_state.AccountClient, token, mine.Stop());
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
        if (!mine || (failure && account.EndIfRefused(failure, token)))
            co_return;
        take(answer, failure);
        m_waiting--;
        Render();
    });
}

void AccountCenter::OpenEmail()
{
    Account& account = m_state.User;
    const auto signIn = [&account, asked = account.Token()](const QString& token, const AccountUser& user) {
        if (account.Token() == asked)
            account.SignIn(token, user);
    };
    const auto fail = [&account, asked = account.Token()](const std::exception_ptr& error) {
        account.EndIfRefused(error, asked);
    };
    const bool hasEmail = !account.User()->Email.isEmpty();
    const EmailAccountOptions options{.Client = m_state.AccountClient,
                                      .Mode = hasEmail ? EmailAccountMode::Change : EmailAccountMode::Migrate,
                                      .Session = account.Token(),
                                      .Failed = fail,
                                      .SignedIn = signIn};
    Open(new EmailAccountDialog(this, options));
}

void AccountCenter::Open(Window* dialog)
{
    m_state.User.Left.Add(dialog, [=] { dialog->Close(); });
    Spawn(this, dialog->ShowModal());
}

QuarkServices AccountCenter::Quark()
{
    return {.Client = m_state.AccountClient,
            .User = m_state.User,
            .Writes = m_state.Writes,
            .Notify = [this](const QString& text) { ShowStatus(text); }};
}

void AccountCenter::ShowStatus(const QString& warning)
{
    m_shown.Status = warning;
    m_shown.IsStatusWarning = true;
    Render();
}

Task<> AccountCenter::SignOut()
{
    m_reads.Begin();
    m_shown.State = Phase::SigningOut;
    m_shown.Status = "正在退出登录…";
    m_shown.IsStatusWarning = false;
    Render();
    const QString trouble = co_await For(this, m_actions.SignOut());
    if (trouble.isEmpty()) // the account has told of its end
        co_return;
    Read();
    ShowStatus(trouble);
}

}
