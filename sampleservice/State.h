#pragma once

#include "core/baidu/PersonalShareRecords.h"
#include "core/commerce/OrderRecords.h"
#include "core/commerce/SpendingRecords.h"
#include "core/commerce/WalletRecords.h"
#include "core/service/SubmissionRecords.h"
#include "core/service/UserShareRecords.h"
#include "sampleservice/Table.h"
#include "sampleservice/drives/DriveRecords.h"

#include <set>

namespace Quillmere::Sample {

struct Purchase : CouponOrder
{
    int Queries = 0; // how often the program asked whether it is paid
    QString RefundRequestId;
    double RefundRequestedAt = 0;

    RECORD_EXTENDING(Purchase, CouponOrder, Queries, RefundRequestId, RefundRequestedAt)
};

/// A share link to a document of the library.
struct DocumentLink : DocumentShare
{
    QUuid Version;
    double ReadyAt = 0; // Unix time in seconds; until then nobody can say whether it is made

    RECORD_EXTENDING(DocumentLink, DocumentShare, Version, ReadyAt)
};

/// A user's account. What it counts by the day belongs to `QuotaDate`.
struct Account
{
    QString Id;
    QString Email;
    QString Username;
    QString BaiduName; // absent as long as that drive isn't bound, like the next
    QString QuarkName;
    std::set<QString> Drives;              // keys of those that have their first files
    std::map<QString, DateTime> Favorites; // document ids, and since when
    std::set<QUuid> Obtained;              // documents that are free now, however often they are downloaded
    QString QuotaDate;                     // yyyy-MM-dd in UTC+8
    int DownloadsToday = 0;
    int LinksToday = 0;
    int TransfersToday = 0; // free ones
    int LinkCalls = 0;      // in the minute that began at `LinkMinute`
    double LinkMinute = 0;  // Unix time in seconds, like the next
    double MembershipEnd = 0;
    std::map<int, CouponLedgerEntry> Ledger;          // by entry id; the last one tells the balance
    std::map<int, Purchase> Orders;                   // in their order
    std::map<QString, CouponOperation> Operations;    // by request id
    std::map<QString, DocumentLink> Links;            // by request id
    std::map<QString, UserShareItem> Contributions;   // by id
    std::map<QString, UserShareImportResult> Imports; // by request id

    RECORD(Account, Id, Email, Username, BaiduName, QuarkName, Drives, Favorites, Obtained, QuotaDate, DownloadsToday,
           LinksToday, TransfersToday, LinkCalls, LinkMinute, MembershipEnd, Ledger, Orders, Operations, Links,
           Contributions, Imports)
};

/// All that the service remembers.
struct State
{
    Table<Account> Accounts; // by e-mail address
    Table<QString> Sessions; // digests of their tokens, and the account's address
    Table<int> Flows;        // sign-ins by phone, and how often each was asked for

    Table<SubmissionRecord> Submissions; // of all users, by id

    // The drives' own ones begin their keys with the drive's.
    Table<DriveFile> Files;                    // by their places, see `Drive`
    Table<QString> Places;                     // by the files' ids
    Table<DriveTask> Tasks;                    // by id
    Table<ShareCopy> ShareCopies;              // by request id
    Table<PersonalBaiduShareResult> LinkTasks; // by request id
    Table<ShareLink> Links;                    // of all users, by share id
    Table<QString> Uploads;                    // of all users, by SHA-256: what `Contents` calls them

    /// Shows each table to `see`, with the name that it has on disk.
    template <class See>
    void EachTable(const See& see)
    {
        see("account", Accounts);
        see("session", Sessions);
        see("flow", Flows);
        see("submission", Submissions);
        see("file", Files);
        see("place", Places);
        see("task", Tasks);
        see("share-copy", ShareCopies);
        see("link-task", LinkTasks);
        see("link", Links);
        see("upload", Uploads);
    }
};

}
