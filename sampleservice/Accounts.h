#pragma once

#include "core/service/AccountRecords.h"
#include "sampleservice/State.h"
#include "sampleservice/drives/DriveOptions.h"

namespace Quillmere::Sample {

/// Begins a new day's counts when the last ones are old.
void BeginDay(Account& account, const DateTime& now);

bool IsMember(const Account& account, const DateTime& now);
constexpr int BasicDownloadLimit = 5, MemberDownloadLimit = 50; // free ones a day
int DownloadLimit(const Account& account, const DateTime& now);
int DownloadsLeft(const Account& account, const DateTime& now);

int FreeTransfers(const Account& account, const DriveOptions& options);

int Balance(const Account& account);
/// The coupons that aren't set aside.
int AvailableBalance(const Account& account);

constexpr int MemberLinkFactor = 10;
/// How many share links are free today, and how many of those are left. Without a limit, all.
std::optional<int> LinkLimit(const Account& account, const DriveOptions& options, const DateTime& now);
int FreeLinks(const Account& account, const DriveOptions& options, const DateTime& now);

/// Whether a transfer's reservation holds a coupon.
bool HoldsCoupon(const CouponOperation& operation);
/// Refuses what is done under a reservation that was given back. An empty id stands for no transfer.
void RequireReserved(const Account& account, const QString& operationId);

/// Adds or takes coupons. `sourceType` is that of a grant.
void MoveCoupons(Account& account, int delta, const QString& eventType, const QString& note, const DateTime& now,
                 const QString& sourceType = "");

/// The user's name in the drive that every account is bound to at first.
inline const QString SampleBaiduName = "示例网盘用户";
/// Refuses a user who has unbound their Baidu drive.
void RequireBaidu(const Account& account);

AccountUser Describe(const Account& account);
/// Describes a drive's capacity. `total` and `used` are in GiB.
AccountStorage StorageOf(int total, int used, const DateTime& now);

/// Makes a session, and the account if there is none.
Account& SignIn(State& state, const QString& email, const QByteArray& token, const DateTime& now);

/// A token that can't be guessed.
QByteArray NewToken();

/// The key by which a session is remembered: no token is ever stored.
QString SessionKey(const QByteArray& token);

}
