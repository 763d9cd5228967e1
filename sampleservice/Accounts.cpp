/*
 * Holds the rules for an account's daily allowances, membership, coupons and sign-in. The daily
 * counts fit the current day once BeginDay has run, and the functions that work out what is left
 * use them as they stand. Coupons are kept in a ledger whose last entry carries the balance. Those
 * that are set aside aren't entered there but subtracted when AvailableBalance is asked for.
 */
#include "sampleservice/Accounts.h"

#include "base/Digest.h"
#include "base/Text.h"
#include "sampleservice/Routes.h"
#include "sampleservice/Times.h"

using namespace std::chrono_literals;

namespace Quillmere::Sample {

void BeginDay(Account& account, const DateTime& now)
{
    // The day turns at midnight in UTC+8: 16:30 UTC on 1 May already counts as 2 May.
    const QString today = DayText(now.ToUtc() + 8h);
    if (account.QuotaDate != today)
        account.DownloadsToday = account.LinksToday = account.TransfersToday = 0;
    account.QuotaDate = today;
}

bool IsMember(const Account& account, const DateTime& now)
{
    return account.MembershipEnd > UnixSeconds(now);
}

int DownloadLimit(const Account& account, const DateTime& now)
{
    return IsMember(account, now) ? MemberDownloadLimit : BasicDownloadLimit;
}

/// How many free downloads are left today. A membership that ended today may have allowed more than are free now.
int DownloadsLeft(const Account& account, const DateTime& now)
{
    // After 30 downloads as a member, the basic limit gives 5 - 30, which is raised to 0.
    return std::max(0, DownloadLimit(account, now) - account.DownloadsToday);
}

std::optional<int> LinkLimit(const Account& account, const DriveOptions& options, const DateTime& now)
{
    if (!options.FreeLinks)
        return {};
    return *options.FreeLinks * (IsMember(account, now) ? MemberLinkFactor : 1);
}

int FreeLinks(const Account& account, const DriveOptions& options, const DateTime& now)
{
    return std::max(0, LinkLimit(account, options, now).value_or(INT_MAX) - account.LinksToday);
}

int FreeTransfers(const Account& account, const DriveOptions& options)
{
    return std::max(0, options.FreeTransfers.value_or(INT_MAX) - account.TransfersToday);
}

int Balance(const Account& account)
{
    return account.Ledger.empty() ? 0 : account.Ledger.rbegin()->second.BalanceAfter;
}

int AvailableBalance(const Account& account)
{
    // A balance of 12 with a refund of 5 requested and two coupons reserved leaves 5. Orders with
    // membership days are passed over, and one whose refund is requested must have an entry in
    // Refunds.
    int balance = Balance(account);
    for (const auto& [number, order] : account.Orders) {
        if (order.RefundStatus == "requested" && order.MembershipDays == 0)
            balance -= order.Refunds[0].CouponCount;
    }
    for (const auto& [requestId, operation] : account.Operations)
        balance -= HoldsCoupon(operation);
    return balance;
}

bool HoldsCoupon(const CouponOperation& operation)
{
    return operation.Source == "coupon" && operation.Status == "reserved";
}

void RequireReserved(const Account& account, const QString& operationId)
{
    // Any status but "released" will do, and an id that no operation has is refused like a
    // released one.
    for (const auto& [requestId, operation] : account.Operations) {
        if (operation.Id == operationId && operation.Status != "released")
            return;
    }
    if (!operationId.isEmpty())
        throw Refusal{409, "COUPON_OPERATION_RELEASED", "原任务已释放，请刷新后确认重试"};
}

void MoveCoupons(Account& account, int delta, const QString& eventType, const QString& note, const DateTime& now,
                 const QString& sourceType)
{
    const int id = int(account.Ledger.size()) + 1;
    // The right side is evaluated first, so Balance still reads the last entry before operator[]
    // adds the new one. Ids follow from the ledger's size, so removing an entry would make a later
    // one overwrite another.
    account.Ledger[id] = {id, delta, Balance(account) + delta, eventType, UnixSeconds(now), note, sourceType};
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

AccountStorage StorageOf(int total, int used, const DateTime& now)
{
    // 64 bits wide, since 2 GiB would already overflow an int.
    constexpr qint64 gib = 1 << 30;
    return {.TotalBytes = total * gib, .UsedBytes = used * gib, .FreeBytes = (total - used) * gib, .UpdatedAt = now};
}

void RequireBaidu(const Account& account)
{
    if (account.BaiduName.isEmpty())
        throw Refusal{409, "BAIDU_NOT_BOUND", "尚未绑定百度网盘"};
}

Account& SignIn(State& state, const QString& email, const QByteArray& token, const DateTime& now)
{
    Account& account = state.Accounts[email];
    // operator[] has just made an empty account if the address is new, and the missing Id tells
    // so. A new account starts with 8 + 4 = 12 coupons.
    if (account.Id.isEmpty()) {
        account.Id = GuidText(QUuid::createUuid());
        account.Email = email;
        account.Username = email.section('@', 0, 0);
        account.BaiduName = SampleBaiduName;
        MoveCoupons(account, 8, "grant", "新用户赠送", now);
        MoveCoupons(account, 4, "grant", "投稿奖励", now, "contribution");
    }
    state.Sessions[SessionKey(token)] = email;
    return account;
}

QByteArray NewToken()
{
    // Two random UUIDs in hex make 64 characters.
    return QUuid::createUuid().toRfc4122().toHex() + QUuid::createUuid().toRfc4122().toHex();
}

QString SessionKey(const QByteArray& token)
{
    return Digest::Of(Digest::Sha256, token).toHex();
}

}
