#pragma once

#include "core/baidu/DocumentShareRecords.h"
#include "core/baidu/UserShareRecords.h"
#include "core/commerce/OrderRecords.h"
#include "core/commerce/SpendingRecords.h"
#include "core/commerce/WalletRecords.h"

#include <map>
#include <mutex>
#include <set>

namespace Quillmere {
class FileLock;
}

namespace Quillmere::Sample {

struct Purchase : CouponOrder
{
    int Queries = 0; // how often the program asked whether it is paid
    QString RefundRequestId;

    RECORD_EXTENDING(Purchase, CouponOrder, Queries, RefundRequestId)
};

/// A user's account. What it counts by the day belongs to `QuotaDate`.
struct Account
{
    QString Id;
    QString Email;
    QString Username;
    QString BaiduName;                     // absent as long as no drive is bound
    std::map<QString, DateTime> Favorites; // document ids, and since when
    std::set<QUuid> Obtained;              // documents that are free now, however often they are downloaded
    QString QuotaDate;                     // yyyy-MM-dd in UTC+8
    int DownloadsToday = 0;
    double MembershipEnd = 0;                         // Unix time in seconds
    std::map<int, CouponLedgerEntry> Ledger;          // by entry id; the last one tells the balance
    std::map<int, Purchase> Orders;                   // in their order
    std::map<QString, CouponOperation> Operations;    // by request id
    std::map<QString, DocumentShare> Links;           // by the id of the shared file version
    std::map<QString, UserShareItem> Contributions;   // by id
    std::map<QString, UserShareImportResult> Imports; // by request id

    RECORD(Account, Id, Email, Username, BaiduName, Favorites, Obtained, QuotaDate, DownloadsToday, MembershipEnd,
           Ledger, Orders, Operations, Links, Contributions, Imports)
};

/// All that the service remembers.
struct State
{
    std::map<QString, Account> Accounts; // by e-mail address
    std::map<QString, QString> Sessions; // digests of their tokens, and the account's address
    std::map<QString, int> Flows;        // sign-ins by phone, and how often each was asked for

    RECORD(State, Accounts, Sessions, Flows)
};

/// Where the service's memory lies: in a file that all programs of the user share, or with an empty path in this
/// object.
class StateStore
{
public:
    explicit StateStore(QString path) : m_path(std::move(path)) {}

    /// Sole access to the memory; others wait. Changes last only with `Keep`.
    class Visit
    {
    public:
        explicit Visit(StateStore& store);
        ~Visit();

        void Keep();

        State Memory;

    private:
        StateStore& m_store;
        const std::scoped_lock<std::mutex> m_guard;
        std::unique_ptr<FileLock> m_file;
        QByteArray m_read;
    };

private:
    const QString m_path;
    std::mutex m_mutex;
    State m_memory; // without a file
};

}
