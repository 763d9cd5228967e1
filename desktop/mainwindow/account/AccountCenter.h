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
    /// Returns what to tell the user when that can't be done.
    std::function<Task<QString>()> SignOut;
    /// What opens over the main window; the account center closes first.
    std::function<void()> SignIn;
    std::function<void()> ConnectBaidu;
    std::function<void()> ShowEntitlements;
    /// Its end, as it was read last.
    std::function<void(std::optional<double> end)> TakeMembership;
};

/// The window "账户中心". It reads the account when it opens and whenever that has changed.
class AccountCenter : public Window
{
public:
    AccountCenter(MainWindowState& state, UserAvatar& avatar, const AccountCenterActions& actions);

    /// After it has closed: does what the user left it for.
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
    /// Asks the service, as one of several readings at once. `take` gets its answer or, without one, the failure. Not
    /// when another reading has begun meanwhile, or the session has turned out to be over.
    template <class Function, class Take>
    void Ask(const StillMine& mine, Function function, Take take);

    void OpenEmail();
    /// It closes when its user leaves.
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
