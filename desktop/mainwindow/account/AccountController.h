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
    /// The clock by which the program waits before it asks again whether the phone has confirmed.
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

    /// The entry for the foot of the navigation.
    AccountEntry* Entry() const { return m_entry; }

    /// Signs in with the session that was kept, unless the user is known already. When the service can't be reached,
    /// the session stays, so that this can be tried again. When it has expired, the user is known all the same.
    void Restore();

    /// Opens the account center or, for users who aren't signed in, the sign-in.
    void Open();
    /// The window that is open: sign-in by e-mail, authorisation of the Baidu drive, or account center. Null when none
    /// of them is.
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
    /// Reads the user's account, which may have changed though nobody was told.
    Task<> ReadUser();
    Task<> ShowCenter();
    /// Ends what can't just break off, and gives it two seconds: a transfer still has to return its coupon.
    Task<> EndWork();
    /// Signs the user out. Returns what to tell them when that can't be done.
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
