#pragma once

#include "core/baidu/DocumentShareRecords.h"
#include "core/baidu/OpenShares.h"
#include "core/baidu/Shares.h"
#include "core/service/CurrentSession.h"

#include <atomic>

namespace Quillmere {

enum class BatchShareState {
    Waiting,
    Sharing,
    RetryWait, // until the service takes calls again, or before the next attempt
    Verifying, // what came of a request that has reached the service, or may have
    Completed,
    Failed,
    Unconfirmed, // what came of it is open still; the next run verifies it before it does anything else
    Cancelled,
};

/// A file or folder of the user's Baidu drive that is to get a share link.
struct BatchShareItem
{
    QString Name;
    QUuid DocumentId; // of its `CloudFile`
    /// Each request id makes at most one link, and costs at most one coupon. A file whose request is still in
    /// `OpenShares` begins with that one, as `Unconfirmed`.
    QUuid RequestId = QUuid::createUuid();

    BatchShareState State = BatchShareState::Waiting;
    QString Message; // for the user
    std::optional<DocumentShare> Share;
    int Attempts = 0;         // as the service counts them
    int RetryAfter = 0;       // seconds
    bool AllowCoupon = false; // the user agreed to spend one

    QString Status() const;
};

/// Makes share links for many files, one after the other. Nothing is made twice: whatever may have reached the service
/// is asked for and never sent again under another request id.
class BaiduBatchShareQueue
{
public:
    /// Whose batch it is. These functions are called on the thread that calls the queue, for `Run` a worker's.
    struct Owner
    {
        CurrentSession Session;
        std::function<bool()> IsThere;                    // once it isn't, runs end as if they were cancelled
        std::function<void(BatchShareItem)> Changed = {}; // gets a copy of each item that has changed
        std::optional<OpenShares> Open = {};              // where requests outlive the queue
    };

    /// Leaves out a file that comes a second time.
    BaiduBatchShareQueue(const std::vector<BatchShareItem>& items, const Shares& shares, const Deployment& deployment,
                         Owner owner, const Clock& clock = SystemClock);

    /// While `Run` is under way, the items are its own, and nothing but `Changed` may show them.
    const std::vector<BatchShareItem>& Items() const { return m_items; }

    // These do nothing during a run.

    /// Takes the links that the service has found for items that aren't shared yet.
    void AcceptReusable(const List<PersonalBaiduShareResult>& results);
    /// Notes that the user agreed to pay for the items with these request ids, and for no others.
    void AllowCoupons(const List<QString>& requestIds);
    /// Lets the next run take failed items, under new request ids, and cancelled ones.
    void RetryFailed();

    /// Asks what came of unconfirmed items. Those that were never made can then be paid for with the rest.
    void VerifyUnconfirmed(std::stop_token stop);

    /// Returns when each item has its result, coupons run out, or it is stopped. Throws the service's refusal when the
    /// user must sign in or authorise the drive again; what isn't shared waits for the next run.
    void Run(std::stop_token stop);

private:
    /// What comes after an attempt. One that the rate limit has refused doesn't count.
    enum class Next { Item, Attempt, SameAttempt };

    bool IsFree() const { return !m_isRunning && m_owner.IsThere(); }
    void RunAll(std::stop_token stop);
    void RunItem(BatchShareItem& item, std::stop_token stop);
    bool Keep(BatchShareItem& item);
    Next Create(BatchShareItem& item, std::stop_token stop);
    Next AfterAnswer(BatchShareItem& item, std::stop_token stop);
    Next AfterRefusal(BatchShareItem& item, const LibraryException& error, std::stop_token stop);
    bool Verify(BatchShareItem& item, std::stop_token stop);
    void Poll(BatchShareItem& item, std::stop_token stop);

    void TakeSlot(std::stop_token stop);
    void CheckOwner(const std::stop_token& stop) const;
    void Accept(BatchShareItem& item, const PersonalBaiduShareResult& result);
    void Set(BatchShareItem& item, BatchShareState state, const std::optional<QString>& message = {});
    void Replace(std::initializer_list<BatchShareState> states, BatchShareState by,
                 const std::optional<QString>& message = {});

    std::vector<BatchShareItem> m_items;
    const Shares& m_shares;
    const QString m_host;
    const Owner m_owner;
    const Clock& m_clock;
    std::atomic<bool> m_isRunning = false;
    bool m_lacksCoupons = false;
    std::optional<std::chrono::milliseconds> m_lastCall;
};

}
