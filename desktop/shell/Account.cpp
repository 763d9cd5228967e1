#include "desktop/shell/Account.h"

namespace Quillmere {

namespace {

constexpr char Module[] = "account";

}

void Account::SignIn(const QString& token, const AccountUser& user)
{
    const Change change{.IsOtherUser = m_user && m_user->Id != user.Id,
                        .IsOtherToken = IsSignedIn() && m_token != token};
    Changing.Guarded(Module, change);
    Switch(token, user);
    Changed.Guarded(Module, change);
}

void Account::SignOut()
{
    if (!IsSignedIn())
        return;
    Changing.Guarded(Module, {.IsOtherUser = true, .IsOtherToken = true});
    Switch({}, {});
    Cleared.Guarded(Module);
}

void Account::Switch(const QString& token, const std::optional<AccountUser>& user)
{
    std::stop_source ended = std::exchange(m_session, std::stop_source());
    m_token = token;
    m_user = user;
    ended.request_stop();
}

void Account::Update(const AccountUser& user)
{
    m_user = user;
    Updated.Guarded(Module);
}

bool Account::EndIfRefused(const std::exception_ptr& error, const QString& token)
{
    try {
        std::rethrow_exception(error);
    } catch (const LibraryException& refusal) {
        if (!IsUnauthorized(refusal))
            return false;
    } catch (...) {
        return false;
    }
    if (token == m_token)
        SignOut();
    return true;
}

void Account::AskToSignIn(Wish wish, std::function<void()> action)
{
    m_wishes[wish] = std::move(action);
    SignInWanted();
}

void Account::GrantWishes()
{
    Event<> granted;
    for (auto& [wish, action] : std::exchange(m_wishes, {}))
        granted += std::move(action);
    if (IsSignedIn())
        granted.Guarded(Module);
}

bool IsUnauthorized(const LibraryException& error)
{
    return error.Code == "UNAUTHORIZED" || error.Code == "HTTP_401";
}

}
