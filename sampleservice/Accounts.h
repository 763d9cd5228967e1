#pragma once

#include "core/service/AccountRecords.h"
#include "sampleservice/StateStore.h"

namespace Quillmere::Sample {

/// Begins a new day's counts when the last ones are old.
void BeginDay(Account& account, const DateTime& now);

bool IsMember(const Account& account, const DateTime& now);
/// Free downloads a day.
int DownloadLimit(const Account& account, const DateTime& now);

AccountUser Describe(const Account& account);

/// Makes a session, and the account if there is none.
void SignIn(State& state, const QString& email, const QByteArray& token);

/// What can't be guessed.
QByteArray NewToken();

}
