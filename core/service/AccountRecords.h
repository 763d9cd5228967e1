#pragma once

#include "base/Records.h"

namespace Quillmere {

struct AccountUser
{
    QString Id;
    QString Username; // the nickname
    QString BaiduName;
    QString Email; // absent as long as the account has no address to sign in with
    bool EmailVerified = false;
    bool BaiduBound = false;
    QString Badge = "user"; // or "member", "expired_member", "admin", "admin_member", "super_admin", …

    RECORD(AccountUser, Id, Username, BaiduName, Email, EmailVerified, BaiduBound, Badge)
};

struct AccountAvatar
{
    QString AvatarUrl;

    RECORD(AccountAvatar, AvatarUrl)
};

/// Capacity of a drive that is bound to the account.
struct AccountStorage
{
    qint64 TotalBytes = 0;
    qint64 UsedBytes = 0;
    qint64 FreeBytes = 0;
    DateTime UpdatedAt;

    RECORD(AccountStorage, TotalBytes, UsedBytes, FreeBytes, UpdatedAt)
};

/// A code to scan with the drive's phone app, which signs in or binds a drive.
struct LoginStart
{
    QString FlowId; // whoever knows it gets the session
    QString QrPngBase64;
    int ExpiresIn = 0; // seconds, like the next one
    int Interval = 0;  // between polls

    RECORD(LoginStart, Secret(FlowId), Secret(QrPngBase64), ExpiresIn, Interval)
};

/// How far a sign-in has come.
struct LoginPoll
{
    QString Status;       // "pending", "authorized", "migration_required", "denied", "expired" or "consumed"
    int Interval = 0;     // seconds to the next poll
    QString SessionToken; // with "authorized", as the user
    int ExpiresIn = 0;
    std::optional<AccountUser> User;
    QString MigrationToken; // with "migration_required": the account must be given an address to sign in with

    RECORD(LoginPoll, Status, Interval, Secret(SessionToken), ExpiresIn, User, Secret(MigrationToken))
};

struct BaiduFlowRequest
{
    QString FlowId;

    RECORD(BaiduFlowRequest, Secret(FlowId))
};

struct EmailAccountRequest
{
    QString Email;
    QString Password; // the new one where one is set
    QString Username;
    QString Code;    // from the e-mail
    QString Purpose; // the action for which a code is wanted
    QString MigrationToken;
    QString CurrentPassword;

    RECORD(EmailAccountRequest, Email, Secret(Password), Username, Secret(Code), Purpose, Secret(MigrationToken),
           Secret(CurrentPassword))
};

struct EmailCodeResult
{
    QString Status; // "sent"
    int CooldownSeconds = 0;

    RECORD(EmailCodeResult, Status, CooldownSeconds)
};

}
