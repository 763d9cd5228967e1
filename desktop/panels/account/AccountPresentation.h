#pragma once

#include "core/commerce/WalletRecords.h"
#include "core/service/AccountRecords.h"

namespace Quillmere {

/// How a cloud drive is connected to the account.
struct DriveConnection
{
    enum class Phase { Reading, Unbound, Bound, Expired, Unavailable };

    Phase State = Phase::Reading;
    QString Account = ""; // its user's name there
    bool IsBound = false; // perhaps with an authorisation that has expired
    bool CanUnbind = false;
    bool IsReadingStorage = false;
    std::optional<AccountStorage> Storage = {};

    QString Status() const;
    bool IsWarning() const { return State == Phase::Expired || State == Phase::Unavailable; }
    /// What the user can do about it; empty when there is nothing.
    QString Action() const;
    /// Whether the drive's capacity is known, and its figures fit together.
    bool KnowsCapacity() const;
    QString Capacity() const;
};

/// What the account panel shows. Without a user, nobody is signed in.
struct AccountPresentation
{
    enum class Phase { Reading, Ready, SigningOut };
    static constexpr char SignOutFailed[] = "退出失败，请检查网络后重试。";

    Phase State = Phase::Reading;
    bool IsReading = false; // some part of it, perhaps with what was known before still on display
    std::optional<AccountUser> User = {};

    std::optional<CouponAccount> Wallet = {};
    std::optional<double> MembershipEnd = {}; // in seconds since 1970
    bool IsWalletUnavailable = false;

    DriveConnection Baidu = {};
    DriveConnection Quark = {};

    QString Status = ""; // what happened last
    bool IsStatusWarning = false;

    bool IsBusy() const { return State == Phase::Reading || State == Phase::SigningOut; }
    /// The line below the name: the user's address, or what is missing.
    QString Subtitle() const;
    /// What stands in place of the entitlements as long as they aren't known.
    QString WalletStatus() const;
};

}
