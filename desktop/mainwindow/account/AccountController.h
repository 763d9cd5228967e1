#pragma once

#include "desktop/mainwindow/account/LoginSession.h"
#include "desktop/shell/Account.h"
#include "ui/Tasks.h"

namespace Quillmere {

class AccountEntry;
class EmailAccountDialog;
struct MainWindowState;

/// The main window's account area: signs users in and out, keeps their session for the next start, and shows in the
/// navigation who is signed in.
class AccountController : public QObject
{
public:
    explicit AccountController(MainWindowState& state);

    /// For the foot of the navigation.
    AccountEntry* Entry() const { return m_entry; }

    /// Signs in with the session that was kept, unless somebody is signed in. It stays when the service can't be
    /// reached, so that this can be tried again. Of one that has expired, the user stays known.
    void Restore();

private:
    void Render();
    void TakeSession();
    void KeepSession();

    Task<> SignInAgain(KeptLogin kept);
    Task<> ReadMembership();
    Task<> AskToSignIn();
    Task<> ShowMenuOfUser();
    Task<> SignOut();

    MainWindowState& m_state;
    const LoginSession m_session;
    AccountEntry* const m_entry;
    QPointer<EmailAccountDialog> m_dialog;
    std::optional<double> m_membershipEnd; // in seconds since 1970, 0 without one; absent until it is known
    bool m_isSigningOut = false;
};

}
