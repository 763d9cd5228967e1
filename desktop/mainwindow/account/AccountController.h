#pragma once

#include "desktop/mainwindow/account/LoginSession.h"
#include "desktop/mainwindow/account/UserAvatar.h"
#include "desktop/panels/account/LoginDialog.h"
#include "desktop/shell/Account.h"
#include "ui/Tasks.h"

namespace Quillmere {

class AccountCenter;
class AccountEntry;
class EmailAccountDialog;
struct MainWindowState;

/// How users sign in.
struct SignInOptions
{
    const LoginTexts* BaiduTexts = &LoginTexts::Baidu;
    /// Waits between the questions whether the phone has confirmed.
    const Clock* BaiduPace = &SystemClock;
    bool KeepsSession = true; // for the next start
    bool OffersBaidu = true;  // to those who have an account without an address
};

/// The main window's account area: signs users in and out, keeps their session for the next start, and shows in the
/// navigation who is signed in. Its window, the account center, tells more.
class AccountController : public QObject
{
public:
    explicit AccountController(MainWindowState& state, const SignInOptions& options = {});

    /// For the foot of the navigation.
    AccountEntry* Entry() const { return m_entry; }

    /// Signs in with the session that was kept, unless the user is known already. It stays when the service can't be
    /// reached, so that this can be tried again. Of one that has expired, the user stays known.
    void Restore();

    /// The account center or, for who isn't signed in, the sign-in.
    void Open();
    /// Sign-in, authorisation of the Baidu drive or account center: the one that is open. Null when none is.
    const Window* OpenWindow() const;

    /// The user wants to see coupons and membership.
    Event<> EntitlementsWanted;

private:
    void Render();
    void TakeSession();
    void ForgetCookies() const;
    Task<> KeepSession();

    Task<> SignInAgain(KeptLogin kept);
    Task<> ReadMembership();
    void TakeMembership(std::optional<double> end);
    Task<> AskToSignIn();
    Task<> AskForBaidu();
    /// It may have changed though nobody was told.
    Task<> ReadUser();
    Task<> ShowCenter();
    /// Gives a transfer time to return its coupon.
    Task<> EndWork();
    /// Returns what to tell the user when they can't.
    Task<QString> SignOut();

    MainWindowState& m_state;
    const SignInOptions m_options;
    const LoginSession m_session;
    AccountEntry* const m_entry;
    UserAvatar m_avatar{m_state};
    QPointer<EmailAccountDialog> m_dialog;
    QPointer<LoginDialog> m_baidu;
    QPointer<AccountCenter> m_center;
    std::optional<double> m_membershipEnd; // in seconds since 1970, 0 without one; absent until it is known
    bool m_isSigningOut = false;
};

}
