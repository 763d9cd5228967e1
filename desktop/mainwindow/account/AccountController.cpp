#include "desktop/mainwindow/account/AccountController.h"

#include "base/ErrorSink.h"
#include "core/baidu/BaiduLoginFlow.h"
#include "core/commerce/Membership.h"
#include "core/commerce/ProductRecords.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/account/AccountCenter.h"
#include "desktop/mainwindow/account/AccountEntry.h"
#include "desktop/panels/account/EmailAccountDialog.h"

using namespace std::chrono_literals;

namespace Quillmere {

AccountController::AccountController(MainWindowState& state, const SignInOptions& options)
    : m_state(state), m_options(options), m_session(state.DataFolder), m_entry(new AccountEntry([this] { Open(); }))
{
    state.User.Left.Add(this, [this] {
        m_membershipEnd.reset();
        m_state.Notices.Clear(Notification().Key); // what it tells is about the former user's work
    });
    state.User.Changed.Add(this, [this] { TakeSession(); });
    state.User.Updated.Add(this, [this] { Render(); });
    state.User.EntitlementsChanged.Add(this, [this] {
        if (m_state.User.IsSignedIn())
            Spawn(this, ReadMembership());
    });
    state.User.SignInWanted.Add(this, [this] { Spawn(this, AskToSignIn()); });
    state.User.BaiduWanted.Add(this, [this] { Spawn(this, AskForBaidu()); });
    m_avatar.Changed += [this] { m_entry->ShowAvatar(m_avatar.Picture()); };
    state.IsNavigationNarrow.Changed.Add(this, [this] { Render(); });
    m_entry->Enable(state.May.SignIn);
    Render();
}

void AccountController::Open()
{
    Spawn(this, m_state.User.IsSignedIn() ? ShowCenter() : AskToSignIn());
}

const Window* AccountController::OpenWindow() const
{
    for (const Window* window : std::initializer_list<const Window*>{m_center, m_baidu, m_dialog}) {
        if (window && !window->IsClosed())
            return window;
    }
    return nullptr;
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
    if (m_options.KeepsSession)
        Spawn(this, KeepSession());
    if (!m_state.User.IsSignedIn())
        return ForgetCookies();
    Spawn(this, ReadMembership());
    if (m_dialog && !m_dialog->IsInUse()) // the kept session was faster than the user
        m_dialog->Close();
}

/// Drops all cookies as soon as nobody is signed in. After the next sign-in it would be too late: that brings its own.
void AccountController::ForgetCookies() const
{
    for (const auto& client : {m_state.AccountClient, m_state.Client}) {
        if (client)
            client->ForgetCookies();
    }
}

Task<> AccountController::KeepSession()
{
    const Account& account = m_state.User;
    m_session.Keep(account.User() ? std::optional(KeptLogin{account.Token(), account.User()}) : std::nullopt);
    try {
        co_await OnWorker(this, &LoginSession::Write, m_session);
    } catch (const Exception&) {
        ReportError(std::current_exception(), "account", false);
        if (account.IsSignedIn())
            m_state.Status = "登录成功；本机无法保存登录状态";
    }
}

void AccountController::Restore()
{
    if (m_state.User.User())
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
        TakeMembership(page.ExpiresAt);
    } catch (const std::exception&) { // the badge stays as it is
    }
}

void AccountController::TakeMembership(std::optional<double> end)
{
    m_membershipEnd = end.value_or(0);
    Render();
}

Task<> AccountController::AskToSignIn()
{
    if (!m_state.May.SignIn || m_isSigningOut) // what asks during a sign-out doesn't know of it yet
        co_return m_state.User.ForgetWishes();
    if (m_dialog && !m_dialog->IsClosed()) {
        m_dialog->Show();
        co_return;
    }
    const auto signIn = [this](const QString& token, const AccountUser& user) { m_state.User.SignIn(token, user); };
    EmailAccountOptions options{.Client = m_state.AccountClient, .SignedIn = signIn};
    bool isBaiduWanted = false;
    if (m_options.OffersBaidu)
        options.BaiduWanted = [&] { isBaiduWanted = true; };
    if (const auto& expired = m_state.User.User()) {
        options.Notice = "登录已过期，请重新登录。";
        options.Email = expired->Email;
    }
    m_dialog = new EmailAccountDialog(&m_state.Frame, options);
    co_await For(this, m_dialog->ShowModal());
    if (isBaiduWanted)
        co_await For(this, SignInWithBaidu(&m_state.Frame, m_state.AccountClient, signIn));
    m_state.User.GrantWishes();
}

Task<> AccountController::AskForBaidu()
{
    Account& account = m_state.User;
    if (!account.IsSignedIn())
        co_return co_await AskToSignIn();
    if (m_baidu && !m_baidu->IsClosed())
        co_return m_baidu->Show();
    const auto flow = std::make_shared<BaiduLoginFlow>(m_state.AccountClient, account.Session(), *m_options.BaiduPace);
    bool isAuthorized = false;
    const auto take = [&] {
        isAuthorized = true;
        account.SignIn(flow->Result().SessionToken, *flow->Result().User);
        account.DriveChanged("baidu");
    };
    m_baidu = new LoginDialog(
        &m_state.Frame, {.Texts = *m_options.BaiduTexts, .Flow = flow, .Left = account.Stop(), .Authorized = take});
    co_await For(this, m_baidu->ShowModal());
    if (isAuthorized)
        co_return account.GrantWishes();
    account.ForgetWishes();
    co_await ReadUser();
}

Task<> AccountController::ReadUser()
{
    Account& account = m_state.User;
    const StillMine mine(this, {account.Stop()});
    const QString token = account.Token();
    std::exception_ptr failure;
    try {
        const AccountUser user = co_await OnWorker(this, &LibraryClient::Me, m_state.AccountClient, token, mine.Stop());
        if (mine)
            account.Update(user);
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (mine && failure)
        account.EndIfRefused(failure, token);
}

Task<> AccountController::ShowCenter()
{
    if (m_center && !m_center->IsClosed()) {
        m_center->Show();
        co_return;
    }
    m_center = new AccountCenter(m_state, m_avatar,
                                 {.SignOut = [this] { return SignOut(); },
                                  .SignIn = [this] { m_state.User.SignInWanted(); },
                                  .ConnectBaidu = [this] { m_state.User.BaiduWanted(); },
                                  .ShowEntitlements = [this] { EntitlementsWanted(); },
                                  .TakeMembership = [this](std::optional<double> end) { TakeMembership(end); }});
    co_await For(this, m_center->ShowModal());
    m_center->GoOn();
}

Task<> AccountController::EndWork()
{
    for (auto waited = 0ms; m_state.Work.EndBeforeSignOut() && waited < 2s; waited += 50ms)
        co_await Delay(this, 50ms);
}

Task<QString> AccountController::SignOut()
{
    if (const Activity* activity = m_state.Work.RefusingSignOut())
        co_return activity->SignOutRefusal;
    if (std::exchange(m_isSigningOut, true))
        co_return "正在退出登录…";
    const QString token = m_state.User.Token();
    Render();
    co_await EndWork();
    std::exception_ptr failure;
    try {
        co_await For(this, ToItsEnd(&LibraryClient::LogOut, m_state.AccountClient, token));
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    m_isSigningOut = false;
    Render();
    if (m_state.User.IsSignedIn() && token != m_state.User.Token())
        co_return "";
    if (!failure || IsUnauthorized(failure)) {
        m_state.User.SignOut();
        co_return "";
    }
    const QString trouble = AccountPresentation::SignOutFailed;
    if (!m_center || m_center->IsClosed())
        m_state.NotifyFailure(trouble);
    co_return trouble;
}

}
