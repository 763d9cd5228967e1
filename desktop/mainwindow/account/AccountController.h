#pragma once

#include "desktop/mainwindow/account/LoginSession.h"
#include "desktop/mainwindow/account/UserAvatar.h"
#include "desktop/shell/Account.h"
#include "ui/Tasks.h"

namespace Quillmere {

class AccountCenter;
class AccountEntry;
class EmailAccountDialog;
class LoginDialog;
struct MainWindowState;

/// The main window's account area: signs users in and out, keeps their session for the next start, and shows in the
/// navigation who is signed in. Its window, the account center, tells more.
class AccountController : public QObject
{
public:
    explicit AccountController(MainWindowState& state);

    /// For the foot of the navigation.
    AccountEntry* Entry() const { return m_entry; }

    /// Signs in with the session that was kept, unless somebody is signed in. It stays when the service can't be
    /// reached, so that this can be tried again. Of one that has expired, the user stays known.
    void Restore();

    /// The user wants to see coupons and membership.
    Event<> EntitlementsWanted;

private:
    void Render();
    void TakeSession();
    void KeepSession();

    Task<> SignInAgain(KeptLogin kept);
    Task<> ReadMembership();
    void TakeMembership(std::optional<double> end);
    Task<> AskToSignIn();
    Task<> AskForBaidu();
    /// It may have changed though nobody was told.
    Task<> ReadUser();
    Task<> ShowCenter();
    /// Returns what to tell the user when they can't.
    Task<QString> SignOut();

    MainWindowState& m_state;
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
