#pragma once

#include "core/service/AccountRecords.h"
#include "desktop/shell/UserSession.h"
#include "ui/Event.h"

#include <map>
#include <stop_token>

namespace Quillmere {

/// Who is signed in, for all areas of the main window. They subscribe to its changes and ask it for a sign-in; signing
/// in itself is the account area's work.
///
/// An account is its user, not its token. A session expires, and the same user gets another one by signing in again,
/// with a new password or with a drive that was authorised anew. Then nothing of theirs stops, closes or is forgotten,
/// and what is asked next takes the new token. Only when the user has `Left` does all that end.
class Account
{
public:
    /// What a user wanted to do without being signed in, in the order in which it goes on afterwards.
    enum class Wish { ShareSetup, Favorite, Share, Download, Upload, Coupons };

    ~Account() { m_stay.request_stop(); } // some writes outlast the window, and tell of their end

    bool IsSignedIn() const { return !Token().isEmpty(); }
    /// Empty when nobody is signed in.
    QString Token() const { return m_token->Get(); }
    /// The user, also while their session has expired.
    const std::optional<AccountUser>& User() const { return m_user; }

    /// The session for a long call, which may outlive the current token.
    UserSession Session() const { return UserSession(m_token); }
    /// Fires before `Left`: the condition "same account" for `StillMine`.
    std::stop_token Stop() const { return m_stay.get_token(); }
    /// Returns what tells that the user has unbound the drive, unless they have left meanwhile. For a write that
    /// outlasts its window.
    std::function<void()> TellerOf(const QString& drive);

    void SignIn(const QString& token, const AccountUser& user);
    /// Signs the user out at their own request.
    void SignOut();
    /// Notes that this user's session has expired: they have to sign in again.
    void Expire(const AccountUser& user);
    /// Takes in fresh data of the same user.
    void Update(const AccountUser& user);

    /// Whether the service no longer accepts the session that a request carried. If that is still the current one, it
    /// has expired now; a late refusal of an older one changes nothing.
    bool EndIfRefused(const std::exception_ptr& error, const QString& token);

    /// Opens the sign-in. `action` runs when the user has signed in there, and is forgotten when not, or when another
    /// user has. A newer wish of the same kind, about the same thing, replaces it.
    void AskToSignIn(Wish wish, std::function<void()> action, const QUuid& about = {});
    /// The same when the service needs a newer authorisation of the user's Baidu drive: opens that.
    void AskForBaidu(Wish wish, std::function<void()> action, const QUuid& about = {});
    /// Runs all these actions if the user is signed in, and forgets them in any case. To be called when the sign-in has
    /// closed, or when the user has authorised their Baidu drive.
    void GrantWishes();
    void ForgetWishes() { m_wishes.clear(); }

    // Handlers run in the order in which the areas were made. A failure in one costs no other its turn.

    /// The user has signed out, or another one signs in. Close and forget what was theirs.
    Event<> Left;
    /// A session has begun or ended, whoever's it is.
    Event<> Changed;
    /// Fires after `Update`.
    Event<> Updated;
    /// Coupons, quotas or the membership may be others than before: what shows them reads them again.
    Event<> EntitlementsChanged;
    /// The user has bound or unbound that cloud drive, "baidu" or "quark": what was read from it may be another's.
    /// Fired by the dialogs for it, also when they can't tell whether it is so.
    Event<const QString&> DriveChanged;
    /// Fires before `DriveChanged` when the user has unbound the drive, or may have: the next one may be another's.
    Event<const QString&> DriveUnbound;
    Event<> SignInWanted;
    Event<> BaiduWanted;

private:
    void Leave();

    std::optional<AccountUser> m_user;
    std::shared_ptr<SharedToken> m_token = std::make_shared<SharedToken>(); // another one for each user
    std::stop_source m_stay;
    std::map<std::pair<Wish, QUuid>, std::function<void()>> m_wishes;
};

/// Why the service refused a request; empty for failures that are no refusal.
QString RefusalCode(const std::exception_ptr& error);

/// Whether the service refused a request because its session isn't valid any more.
bool IsUnauthorized(const std::exception_ptr& error);

/// Whether it refused one because the user has no Baidu drive there.
bool LacksBaidu(const std::exception_ptr& error);

// Whether it refused one because the user's drive must be authorised, for the first time or again.

bool NeedsBaidu(const std::exception_ptr& error);
bool NeedsQuark(const std::exception_ptr& error);

}
