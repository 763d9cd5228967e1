/*
 * Puts the main window's account on a fixture and turns function keys into what happens there.
 * Adapt hands the fixture to the window's setup, Follow listens to the finished window, and
 * TakeKey sends a key either to the account center or to a sign-in scenario. Without a fixture no
 * key is taken, but session changes are still counted.
 */
#include "desktop/review/library/AccountReview.h"

#include "core/LibraryClient.h"
#include "desktop/mainwindow/account/AccountCenter.h"
#include "desktop/review/Standalone.h"
#include "desktop/review/account/LoginProbe.h"
#include "sampleservice/Times.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

struct Role
{
    const char* Name;
    const char* Badge;
    int MembershipDays; // that are left; 0 without a membership
};

constexpr Role Roles[] = {
    {"user", "user", 0},
    {"admin", "admin", 0},
    {"member", "user", 24},
    {"super_admin", "super_admin", 0},
    {"admin_member", "admin", 24},
    {"expired_member", "user", -1},
    {"super_admin_member", "super_admin", 24},
};

/// The scenarios for a sign-in, by function key from F1 on.
constexpr const char* Logins[] = {"late-poll",  "poll-network",  "poll-service",  "waiting",
                                  "authorized", "waiting",       "authorized",    "denied",
                                  "expired",    "start-network", "start-service", "late-start"};
/// More of them, by function key from Ctrl+Shift+F7 on.
constexpr const char* LateLogins[] = {"poll-network-expire", "poll-service-expire", "poll-late-error-expire",
                                      "poll-late-error"};

using Scenarios = AccountFixture::Scenarios;

/// What a key changes while the account center is open: scenarios, or the user.
struct CenterKey
{
    const char* Profile = nullptr;
    const char* Logout = nullptr;
    const AccountFixture::SignedIn& (*User)() = nullptr;
};

/// What the function keys change in the account center, from F1 on.
constexpr CenterKey CenterKeys[] = {{"normal", "normal"},
                                    {"zero"},
                                    {"invalid"},
                                    {"failure"},
                                    {"reauth"},
                                    {"expired"},
                                    {"slow"},
                                    {.User = AccountFixture::UserB},
                                    {.Logout = "failure"},
                                    {.Logout = "slow"},
                                    {.User = AccountFixture::UserA},
                                    {"profile-error"}};

/// The scenario that a key stands for. Empty for a key that has none.
QString LoginFor(const KeyPress& key)
{
    // Ctrl picks the late list, which also needs Shift; the plain list takes neither Shift nor
    // Alt. F3 is number 2, `poll-service`. Ctrl+Shift+F8 is number 1, `poll-service-expire`.
    // Ctrl+Shift+F11 is number 4, past the end, and gives an empty text.
    const bool isLate = key.Modifiers & Qt::ControlModifier;
    const std::span<const char* const> logins = isLate ? std::span<const char* const>(LateLogins) : Logins;
    const int number = key.Key - (isLate ? Qt::Key_F7 : Qt::Key_F1);
    const bool isShift = key.Modifiers & Qt::ShiftModifier, isAlt = key.Modifiers & Qt::AltModifier;
    const bool isTaken = isLate ? isShift : !isShift && !isAlt;
    return isTaken && number >= 0 && number < int(logins.size()) ? logins[size_t(number)] : "";
}

void SignIn(Account& account, const AccountFixture::SignedIn& user)
{
    account.SignIn(user.Session, user.User);
}

}

// Service is declared before m_arguments and so is initialised first. That is why it reads the
// parameter and not the member.
AccountReview::AccountReview(const QStringList& arguments, bool isUiTest, const Clock& clock)
    : Service(isUiTest && arguments.contains("--ui-test-account")
                  ? std::make_shared<AccountFixture>(arguments.contains("--ui-account-performance"), clock)
                  : nullptr),
      m_arguments(arguments),
      m_measures(arguments.contains("--ui-account-performance"))
{
}

void AccountReview::Adapt(LibraryWindow::Setup& setup)
{
    // This holds without a fixture too, so it comes before the check.
    setup.SignIn.KeepsSession = false;
    if (!Service)
        return;
    if (!setup.AccountClient) // that of imports comes first
        setup.AccountClient = Service->Connect();
    setup.SignIn.BaiduTexts = &ReviewTexts::Baidu();
    // This points into the fixture, which Service keeps alive.
    setup.SignIn.BaiduPace = &Service->LoginPace;
}

void AccountReview::Follow(LibraryWindow& window)
{
    Account& user = window.State().User;
    user.Changed.Add(this, [this, &window] { TakeSession(window); });
    if (!Service)
        return;
    Service->Answered.Add(this, [this] { Changed(); }); // it may outlive this
    // Only what precedes the first `=` counts: `admin=1` gives `admin`.
    const QString role = SwitchValue(m_arguments, "--ui-test-badge").section('=', 0, 0);
    window.Loaded += [=, this, &user] { Preview(role, user); };
}

void AccountReview::TakeSession(LibraryWindow& window)
{
    m_version++;
    // What was found out about the drive belonged to the session before.
    m_needsBaidu = false;
    const Window* open = window.Accounts().OpenWindow();
    // Counts a session change only while a window other than the account center is open, as it is
    // during a sign-in.
    if (Service && open && !dynamic_cast<const AccountCenter*>(open))
        Service->CompletedCallbacks++;
}

bool AccountReview::NeedsBaidu(const AccountCenter* center)
{
    // The last finding stays while the center is closed or shows neither case. Expired gives true,
    // and closing the center keeps it; storage, an unbound drive or a new session brings back
    // false.
    if (center) {
        const DriveConnection& drive = center->Shown().Baidu;
        if (drive.State == DriveConnection::Phase::Expired)
            m_needsBaidu = true;
        else if (drive.Storage || drive.State == DriveConnection::Phase::Unbound)
            m_needsBaidu = false;
    }
    return m_needsBaidu;
}

void AccountReview::Preview(const QString& role, Account& user)
{
    const auto* found = std::ranges::find_if(Roles, [&](const Role& each) { return role == each.Name; });
    if (found == std::end(Roles))
        return;
    // For `member`, 24 days become now plus 576 hours; for `expired_member`, -1 becomes a day ago.
    // 0 stays 0, which means no membership.
    Service->SetMembership(
        found->MembershipDays != 0 ? Sample::UnixSeconds(SystemClock.Now() + 24h * found->MembershipDays) : 0);
    AccountFixture::SignedIn shown = AccountFixture::UserA();
    shown.User.Username = "示例用户";
    shown.User.Badge = found->Badge;
    SignIn(user, shown);
}

bool AccountReview::TakeKey(LibraryWindow& window, const KeyPress& key)
{
    const QString login = LoginFor(key);
    // This check also keeps keys outside F1 to F12 from TakeCenterKey, which uses them as an
    // index.
    if (!Service || login.isEmpty())
        return false;
    Account& user = window.State().User;
    const Window* open = window.Accounts().OpenWindow();
    if (dynamic_cast<const AccountCenter*>(open))
        return TakeCenterKey(key, user);
    // While measuring, F9 opens the center for user A instead of playing `expired`.
    if (m_measures && !open && key.Is(Qt::NoModifier, Qt::Key_F9)) {
        SignIn(user, AccountFixture::UserA());
        window.Accounts().Open();
    } else {
        Play(window, login);
    }
    return true;
}

bool AccountReview::TakeCenterKey(const KeyPress& key, Account& user)
{
    if (key.Modifiers & Qt::ControlModifier)
        return false;
    // Without Ctrl, LoginFor has let only F1 to F12 through, so CenterKeys must have an entry for
    // each of them. F8 is index 7 and signs in user B.
    const CenterKey& change = CenterKeys[key.Key - Qt::Key_F1];
    if (change.Profile)
        Service->Play(&Scenarios::Profile, change.Profile);
    if (change.Logout)
        Service->Play(&Scenarios::Logout, change.Logout);
    if (change.User)
        SignIn(user, change.User());
    return true;
}

void AccountReview::Play(LibraryWindow& window, const QString& login)
{
    // The scenario is set first, so that a sign-in begun below meets it.
    Service->Play(&Scenarios::Login, login);
    if (!window.Accounts().OpenWindow())
        window.State().User.BaiduWanted(); // whoever isn't signed in gets there by the sign-in
}

}
