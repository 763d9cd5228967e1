#include "sampleservice/Accounts.h"

#include "base/Text.h"
#include "sampleservice/Routes.h"
#include "sampleservice/Times.h"

using namespace std::chrono_literals;

namespace Quillmere::Sample {

void BeginDay(Account& account, const DateTime& now)
{
    const QString today = DayText(now.ToUtc() + 8h);
    if (account.QuotaDate != today)
        account.DownloadsToday = 0;
    account.QuotaDate = today;
}

bool IsMember(const Account& account, const DateTime& now)
{
    return account.MembershipEnd > UnixSeconds(now);
}

int DownloadLimit(const Account& account, const DateTime& now)
{
    return IsMember(account, now) ? 50 : 5;
}

AccountUser Describe(const Account& account)
{
    return {.Id = account.Id,
            .Username = account.Username,
            .BaiduName = account.BaiduName,
            .Email = account.Email,
            .EmailVerified = true,
            .BaiduBound = !account.BaiduName.isEmpty()};
}

void SignIn(State& state, const QString& email, const QByteArray& token)
{
    const auto [account, isNew] = state.Accounts.try_emplace(email);
    if (isNew)
        account->second = {.Id = GuidText(QUuid::createUuid()), .Email = email, .Username = email.section('@', 0, 0)};
    state.Sessions[SessionKey(token)] = email;
}

QByteArray NewToken()
{
    return QUuid::createUuid().toRfc4122().toHex() + QUuid::createUuid().toRfc4122().toHex();
}

}
