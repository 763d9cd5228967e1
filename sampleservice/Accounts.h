#pragma once

#include "core/service/AccountRecords.h"
#include "sampleservice/State.h"

namespace Quillmere::Sample {

/// Begins a new day's counts when the last ones are old.
void BeginDay(Account& account, const DateTime& now);

bool IsMember(const Account& account, const DateTime& now);
constexpr int BasicDownloadLimit = 5, MemberDownloadLimit = 50; // free ones a day
int DownloadLimit(const Account& account, const DateTime& now);
int DownloadsLeft(const Account& account, const DateTime& now);

int Balance(const Account& account);
/// What of it isn't set aside.
int AvailableBalance(const Account& account);

/// Adds or takes coupons. `sourceType` is that of a grant.
void MoveCoupons(Account& account, int delta, const QString& eventType, const QString& note, const DateTime& now,
                 const QString& sourceType = "");

AccountUser Describe(const Account& account);

/// Makes a session, and the account if there is none.
Account& SignIn(State& state, const QString& email, const QByteArray& token, const DateTime& now);

/// What can't be guessed.
QByteArray NewToken();

/// Sessions are remembered by this: no token is ever stored.
QString SessionKey(const QByteArray& token);

}
