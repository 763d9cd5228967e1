#include "desktop/mainwindow/account/AccountController.h"

#include "base/ErrorSink.h"
#include "core/commerce/Membership.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/account/AccountEntry.h"
#include "desktop/panels/account/EmailAccountDialog.h"
#include "ui/Prompts.h"

namespace Quillmere {

AccountController::AccountController(MainWindowState& state)
    : m_state(state),
      m_session(state.DataFolder),
      m_entry(new AccountEntry([this] { Spawn(this, m_state.User.IsSignedIn() ? ShowMenuOfUser() : AskToSignIn()); }))
{
    state.User.Left.Add(this, [this] { m_membershipEnd.reset(); });
    state.User.Changed.Add(this, [this] { TakeSession(); });
    state.User.Updated.Add(this, [this] { Render(); });
    state.User.EntitlementsChanged.Add(this, [this] {
        if (m_state.User.IsSignedIn())
            Spawn(this, ReadMembership());
    });
    state.User.SignInWanted.Add(this, [this] { Spawn(this, AskToSignIn()); });
    state.IsNavigationNarrow.Changed.Add(this, [this] { Render(); });
    Render();
}

void AccountController::Render()
{
    AccountSummary account{.IsSigningOut = m_isSigningOut};
    if (m_state.User.IsSignedIn()) {
        account.User = m_state.User.User();
        if (m_membershipEnd)
            account.IsMember = Membership::IsInForce(m_membershipEnd, SystemClock.Now());
    }
    m_entry->Apply(account, m_state.IsNavigationNarrow);
}

void AccountController::TakeSession()
{
    Render();
    KeepSession();
    if (!m_state.User.IsSignedIn())
        return;
    Spawn(this, ReadMembership());
    if (m_dialog && !m_dialog->IsBusy()) // the kept session was faster than the user
        m_dialog->Close();
}

void AccountController::KeepSession()
{
    const Account& account = m_state.User;
    if (!account.User())
        return m_session.Clear();
    try {
        m_session.Save({account.Token(), account.User()});
    } catch (const Exception&) {
        ReportError(std::current_exception(), "account", false);
        if (account.IsSignedIn())
            m_state.Status = "登录成功；本机无法保存登录状态";
    }
}

void AccountController::Restore()
{
    if (m_state.User.IsSignedIn())
        return;
    const std::optional<KeptLogin> kept = m_session.Load();
    if (!kept || !kept->User)
        return;
    if (kept->Token.isEmpty())
        m_state.User.Expire(*kept->User);
    else
        Spawn(this, SignInAgain(*kept));
}

Task<> AccountController::SignInAgain(KeptLogin kept)
{
    Account& account = m_state.User;
    const StillMine mine(this, {account.Stop()});
    std::exception_ptr failure;
    try {
        const AccountUser user =
            co_await OnWorker(this, &LibraryClient::Me, m_state.AccountClient, kept.Token, mine.Stop());
        if (mine && !account.IsSignedIn())
            account.SignIn(kept.Token, user);
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (failure && mine && !account.IsSignedIn() && IsUnauthorized(failure)) // otherwise it may still be good
        account.Expire(*kept.User);
}

Task<> AccountController::ReadMembership()
{
    const StillMine mine(this, {m_state.User.Stop()});
    try {
        const MembershipPlanPage page = co_await OnWorker(this, &LibraryClient::MembershipPlans, m_state.AccountClient,
                                                          m_state.User.Token(), mine.Stop());
        if (!mine)
            co_return;
        m_membershipEnd = page.ExpiresAt.value_or(0);
        Render();
    } catch (const std::exception&) { // the badge stays as it is
    }
}

Task<> AccountController::AskToSignIn()
{
    if (m_dialog && !m_dialog->IsClosed()) {
        m_dialog->Show();
        co_return;
    }
    EmailAccountOptions options{
        .Client = m_state.AccountClient,
        .SignedIn = [this](const QString& token, const AccountUser& user) { m_state.User.SignIn(token, user); }};
    if (const auto& expired = m_state.User.User()) {
        options.Notice = "登录已过期，请重新登录。";
        options.Email = expired->Email;
    }
    m_dialog = new EmailAccountDialog(&m_state.Frame, options);
    co_await For(this, m_dialog->ShowModal());
    m_state.User.GrantWishes();
}

Task<> AccountController::ShowMenuOfUser()
{
    constexpr int signOut = 1;
    const QPoint place = m_entry->BoxInWindow().topRight();
    if (co_await For(this, ShowMenu(&m_state.Frame, {{signOut, "退出登录"}}, place)) == signOut)
        co_await SignOut();
}

Task<> AccountController::SignOut()
{
    if (m_isSigningOut || !m_state.User.IsSignedIn())
        co_return;
    if (const Activity* activity = m_state.Work.RefusingSignOut()) {
        activity->Show();
        m_state.Notify(activity->SignOutRefusal);
        co_return;
    }
    const QString token = m_state.User.Token();
    m_isSigningOut = true;
    Render();
    std::exception_ptr failure;
    try {
        co_await For(this, ToItsEnd(&LibraryClient::LogOut, m_state.AccountClient, token));
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    m_isSigningOut = false;
    Render();
    if (m_state.User.IsSignedIn() && token != m_state.User.Token())
        co_return;
    if (!failure || IsUnauthorized(failure))
        m_state.User.SignOut();
    else
        m_state.Notify("退出失败，请检查网络后重试。");
}

}
