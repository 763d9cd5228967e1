#pragma once

#include "core/service/AccountRecords.h"
#include "core/service/LibraryException.h"
#include "ui/Event.h"

#include <map>
#include <stop_token>

namespace Quillmere {

/// Who is signed in, for all areas of the main window. They subscribe to its changes and ask it for a sign-in; signing
/// in itself is the account area's work.
class Account
{
public:
    struct Change
    {
        bool IsOtherUser = false;  // a different user was signed in before
        bool IsOtherToken = false; // so was another session, maybe of the same user
    };

    /// What a user wanted to do without being signed in, in the order in which it goes on afterwards.
    enum class Wish { ShareSetup, Favorite, Download, Upload, Coupons };

    bool IsSignedIn() const { return !m_token.isEmpty(); }
    /// Empty when nobody is signed in.
    const QString& Token() const { return m_token; }
    const std::optional<AccountUser>& User() const { return m_user; }

    /// Fires at the next sign-in or sign-out: the condition "same account" for `StillMine`.
    std::stop_token Stop() const { return m_session.get_token(); }

    void SignIn(const QString& token, const AccountUser& user);
    void SignOut();
    /// Fresh data of the same user.
    void Update(const AccountUser& user);

    /// Whether the service no longer accepts the session that a request carried. If that is still the current one, the
    /// user is signed out now; a late refusal of an older one changes nothing.
    bool EndIfRefused(const std::exception_ptr& error, const QString& token);

    /// Opens the sign-in. `action` runs when the user has signed in there, and is forgotten when not. A newer wish of
    /// the same kind replaces it.
    void AskToSignIn(Wish wish, std::function<void()> action);
    /// Called when the sign-in's window has closed.
    void GrantWishes();

    // Handlers run in the order in which the areas were made. A failure in one costs no other its turn.

    /// Before another session begins or this one ends: stop what belongs to it. `Token` and `User` are still the old
    /// ones.
    Event<const Change&> Changing;
    /// After a sign-in.
    Event<const Change&> Changed;
    /// After a sign-out.
    Event<> Cleared;
    /// After `Update`.
    Event<> Updated;
    Event<> SignInWanted;

private:
    void Switch(const QString& token, const std::optional<AccountUser>& user);

    QString m_token;
    std::optional<AccountUser> m_user;
    std::stop_source m_session;
    std::map<Wish, std::function<void()>> m_wishes;
};

/// Whether the service refused a request because its session isn't valid any more.
bool IsUnauthorized(const LibraryException& error);

}
