#pragma once

#include "base/RequestGate.h"
#include "desktop/panels/account/AccountPresentation.h"
#include "ui/Window.h"

namespace Quillmere {

class AccountPanel;
struct MainWindowState;
struct QuarkServices;
class UserAvatar;

struct AccountCenterActions
{
    /// Signs the user out. Returns what to tell them when that can't be done.
    std::function<Task<QString>()> SignOut;
    /// These open something over the main window; the account center closes first.
    std::function<void()> SignIn;
    std::function<void()> ConnectBaidu;
    std::function<void()> ShowEntitlements;
    /// Receives the end of the membership each time it is read.
    std::function<void(std::optional<double> end)> TakeMembership;
};

/// The window "账户中心". It reads the account when it opens and whenever that has changed.
class AccountCenter : public Window
{
public:
    AccountCenter(MainWindowState& state, UserAvatar& avatar, const AccountCenterActions& actions);

    /// Does what the user left the account center for. To be called after it has closed.
    void GoOn() const { m_next(); }

    const AccountPanel& Panel() const { return *m_panel; }
    /// What the panel shows.
    const AccountPresentation& Shown() const { return m_shown; }

private:
    void Listen();
    void Leave(const std::function<void()>& next);
    void Render();

    void Read();
    void TakeUser(const AccountUser& user, const StillMine& mine);
    void ReadParts(const AccountUser& user, const StillMine& mine);
    /// Asks the service for one part of the account; several such calls run at once. `take` gets the answer or, without
    /// one, the failure. It isn't called when meanwhile `Read` has begun anew, the user signs out or leaves, or the
    /// session has turned out to be over.
    template <class Function, class Take>
    void Ask(const StillMine& mine, Function function, Take take);

    void OpenEmail();
    /// Opens a dialog, which closes when its user leaves.
    void Open(Window* dialog);
    QuarkServices Quark();
    void ShowStatus(const QString& warning);
    Task<> SignOut();

    MainWindowState& m_state;
    UserAvatar& m_avatar;
    const AccountCenterActions m_actions;
    AccountPanel* const m_panel;
    AccountPresentation m_shown;
    RequestGate m_reads;
    int m_waiting = 0; // for answers
    bool m_hasRead = false;
    std::function<void()> m_next = [] {};
};

}
