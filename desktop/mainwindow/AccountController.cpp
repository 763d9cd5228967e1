/*
 * Keeps the signed-in account, the token stored on this machine and the account entry in step. A
 * sign-in from the dialog and one from the stored token both go through `m_state.User`; its
 * `Changed` event leads to BeginSession, which saves the token and asks for the membership, and
 * `Cleared` leads to EndSession, which undoes both. Replies arrive after a wait in which the user
 * may have changed the account, so the requests check that before they touch shared state.
 */
#include "desktop/mainwindow/AccountController.h"

#include "base/ErrorSink.h"
#include "core/commerce/Membership.h"
#include "desktop/mainwindow/AccountEntry.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/panels/EmailAccountDialog.h"
#include "ui/Prompts.h"

namespace Quillmere {

AccountController::AccountController(MainWindowState& state)
    : m_state(state),
      m_session(state.DataFolder),
      m_entry(new AccountEntry([this] { Spawn(this, m_state.User.IsSignedIn() ? ShowMenuOfUser() : AskToSignIn()); }))
{
    state.User.Changed.Add(this, [this](const Account::Change& change) { BeginSession(change); });
    state.User.Cleared.Add(this, [this] { EndSession(); });
    state.User.Updated.Add(this, [this] { Render(); });
    state.User.SignInWanted.Add(this, [this] { Spawn(this, AskToSignIn()); });
    state.IsNavigationNarrow.Changed.Add(this, [this] { Render(); });
    Render();
}

void AccountController::Render()
{
    std::optional<bool> isMember;
    // Unset means that the end isn't known yet, which the entry can tell from a membership that
    // has run out.
    if (m_membershipEnd)
        isMember = Membership::IsInForce(m_membershipEnd, SystemClock.Now());
    m_entry->Apply({.User = m_state.User.User(), .IsMember = isMember, .IsSigningOut = m_isSigningOut},
                   m_state.IsNavigationNarrow);
}

void AccountController::BeginSession(const Account::Change& change)
{
    // A new token for the same user keeps the known end, so the badge doesn't vanish while
    // ReadMembership asks again.
    if (change.IsOtherUser)
        m_membershipEnd.reset();
    Render();
    Spawn(this, ReadMembership());
    KeepSession();
    if (m_dialog && !m_dialog->IsBusy()) // the kept session was faster than the user
        m_dialog->Close();
}

void AccountController::KeepSession()
{
    try {
        m_session.Save(m_state.User.Token());
    } catch (const Exception&) {
        // The sign-in itself stands. Only a later start of the program will find no token.
        ReportError(std::current_exception(), "account", false);
        m_state.Status = "登录成功；本机无法保存登录状态";
    }
}

void AccountController::EndSession()
{
    m_session.Clear();
    m_membershipEnd.reset();
    Render();
}

// Can be called again and again: it ends at once when somebody is signed in or nothing is stored.
// After a failed network request the token is still there for the next call.
void AccountController::Restore()
{
    if (m_state.User.IsSignedIn())
        return;
    if (const QString token = m_session.Load(); !token.isEmpty())
        Spawn(this, SignInAgain(token));
}

Task<> AccountController::SignInAgain(QString token)
{
    const StillMine mine(this, {m_state.User.Stop()});
    try {
        const AccountUser user = co_await OnWorker(this, &LibraryClient::Me, m_state.AccountClient, token, mine.Stop());
        // This raises `Changed`, so BeginSession follows as after a sign-in in the dialog.
        if (mine)
            m_state.User.SignIn(token, user);
    } catch (const LibraryException& refusal) {
        // Just this refusal proves the token useless. Other errors of the service keep it, like a
        // lost network.
        if (mine && IsUnauthorized(refusal))
            m_session.Clear();
    } catch (const std::exception&) { // the session may still be good
    }
}

Task<> AccountController::ReadMembership()
{
    const StillMine mine(this, {m_state.User.Stop()});
    try {
        const MembershipPlanPage page = co_await OnWorker(this, &LibraryClient::MembershipPlans, m_state.AccountClient,
                                                          m_state.User.Token(), mine.Stop());
        if (!mine)
            co_return;
        // A reply without an end becomes 0, which counts as known: Render then passes a definite
        // answer instead of none.
        m_membershipEnd = page.ExpiresAt.value_or(0);
        Render();
    } catch (const std::exception&) { // the badge stays as it is
    }
}

Task<> AccountController::AskToSignIn()
{
    // One dialog at a time: a further request shows the open one again.
    if (m_dialog && !m_dialog->IsClosed()) {
        m_dialog->Show();
        co_return;
    }
    m_dialog = new EmailAccountDialog(
        &m_state.Frame,
        {.Client = m_state.AccountClient,
         .SignedIn = [this](const QString& token, const AccountUser& user) { m_state.User.SignIn(token, user); }});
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
    // Asked before anything changes, so a refusal leaves the session and the entry as they were.
    if (const Activity* activity = m_state.Work.RefusingSignOut()) {
        activity->Show();
        m_state.Notify(activity->SignOutRefusal);
        co_return;
    }
    // Kept to recognise the session after the wait.
    const QString token = m_state.User.Token();
    m_isSigningOut = true;
    Render();
    std::exception_ptr failure;
    try {
        co_await For(this, ToItsEnd(&LibraryClient::LogOut, m_state.AccountClient, token));
    } catch (const std::exception&) {
        // Kept for later, so that the entry is reset in the same way after success and failure.
        failure = std::current_exception();
    }
    m_isSigningOut = false;
    Render();
    // Another session may have begun during the request. The answer concerns the old token and
    // mustn't end the new session.
    if (token != m_state.User.Token())
        co_return;
    // The local session ends when the service has agreed, or when EndIfRefused ends it. After
    // other failures the user stays signed in and can try again.
    if (!failure)
        m_state.User.SignOut();
    else if (!m_state.User.EndIfRefused(failure, token))
        m_state.Notify("退出失败，请检查网络后重试。");
}

}
