#include "desktop/shell/Account.h"

#include "core/service/LibraryException.h"

namespace Quillmere {

namespace {

constexpr char Module[] = "account";

}

std::function<void()> Account::TellerOf(const QString& drive)
{
    return [this, drive, left = Stop()] {
        if (left.stop_requested())
            return;
        DriveUnbound.Guarded(Module, drive);
        DriveChanged.Guarded(Module, drive);
    };
}

void Account::SignIn(const QString& token, const AccountUser& user)
{
    if (m_user && m_user->Id != user.Id)
        Leave();
    m_user = user;
    m_token->Set(token);
    Changed.Guarded(Module);
}

void Account::SignOut()
{
    if (!m_user)
        return;
    Leave();
    Changed.Guarded(Module);
}

void Account::Leave()
{
    m_user.reset();
    std::exchange(m_token, std::make_shared<SharedToken>())->Set({});
    m_wishes.clear();
    std::exchange(m_stay, std::stop_source()).request_stop();
    Left.Guarded(Module);
}

void Account::Expire(const AccountUser& user)
{
    m_user = user;
    m_token->Set({});
    Changed.Guarded(Module);
}

void Account::Update(const AccountUser& user)
{
    m_user = user;
    Updated.Guarded(Module);
}

bool Account::EndIfRefused(const std::exception_ptr& error, const QString& token)
{
    if (!IsUnauthorized(error))
        return false;
    if (IsSignedIn() && token == Token())
        Expire(*m_user);
    return true;
}

void Account::AskToSignIn(Wish wish, std::function<void()> action, const QUuid& about)
{
    m_wishes[{wish, about}] = std::move(action);
    SignInWanted();
}

void Account::AskForBaidu(Wish wish, std::function<void()> action, const QUuid& about)
{
    m_wishes[{wish, about}] = std::move(action);
    BaiduWanted();
}

void Account::GrantWishes()
{
    Event<> granted;
    for (auto& [wish, action] : std::exchange(m_wishes, {}))
        granted += std::move(action);
    if (IsSignedIn())
        granted.Guarded(Module);
}

QString RefusalCode(const std::exception_ptr& error)
{
    try {
        std::rethrow_exception(error);
    } catch (const LibraryException& refusal) {
        return refusal.Code;
    } catch (...) {
        return {};
    }
}

bool IsUnauthorized(const std::exception_ptr& error)
{
    return LibraryException::IsUnauthorized(RefusalCode(error));
}

bool LacksBaidu(const std::exception_ptr& error)
{
    return RefusalCode(error) == "BAIDU_NOT_BOUND";
}

bool NeedsBaidu(const std::exception_ptr& error)
{
    return RefusalCode(error) == "BAIDU_REAUTH_REQUIRED" || LacksBaidu(error);
}

bool NeedsQuark(const std::exception_ptr& error)
{
    return RefusalCode(error) == "QUARK_REAUTH_REQUIRED";
}

}
