#include "core/baidu/BaiduBatchShareQueue.h"

#include "base/Text.h"
#include "core/baidu/PersonalShareRecords.h"

#include <QScopeGuard>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

using State = BatchShareState;

constexpr auto CallPause = 2100ms; // fewer than 30 calls a minute
constexpr int MostAttempts = 3;
constexpr int MostPolls = 3;
constexpr int LongestWait = 120; // seconds

const QString TooManyAttempts = "已达到重试上限。";

State StateOf(const QString& status)
{
    if (status == "completed")
        return State::Completed;
    if (status == "retryable" || status == "intent")
        return State::RetryWait;
    if (status == "pending")
        return State::Verifying;
    return status == "uncertain" ? State::Unconfirmed : State::Failed;
}

/// Whether the user must act first: all further calls would be refused, too.
bool NeedsUser(const LibraryException& error)
{
    return LibraryException::IsUnauthorized(error.Code) || error.Code == "BAIDU_REAUTH_REQUIRED";
}

bool IsRateLimit(const LibraryException& error)
{
    return QStringList{"SHARE_RATE_LIMITED", "HTTP_429", "RATE_LIMITED"}.contains(error.Code);
}

bool NeedsCoupons(const LibraryException& error)
{
    return QStringList{"COUPON_INSUFFICIENT", "COUPON_CONFIRM_REQUIRED"}.contains(error.Code);
}

/// Whether the service has made no link, and won't.
bool IsFinal(const LibraryException& error)
{
    return QStringList{"SHARE_REJECTED",      "BAIDU_NOT_BOUND",       "SHARE_UNAVAILABLE",     "SHARE_FILE_CHANGED",
                       "CLOUD_ENTRY_EXPIRED", "SHARE_BINDING_CHANGED", "SHARE_REQUEST_MISMATCH"}
        .contains(error.Code);
}

bool IsUnconfirmed(const BatchShareItem& item)
{
    return item.State == State::Verifying || item.State == State::Unconfirmed;
}

bool IsUnshared(const BatchShareItem& item)
{
    return item.State == State::Waiting || item.State == State::RetryWait || item.State == State::Cancelled;
}

}

QString BatchShareItem::Status() const
{
    switch (State) {
    case BatchShareState::Waiting: return "等待分享";
    case BatchShareState::Sharing: return "正在分享";
    case BatchShareState::RetryWait: return "等待频控 / 重试";
    case BatchShareState::Verifying: return "核验结果";
    case BatchShareState::Completed: return "已完成";
    case BatchShareState::Failed: return "失败";
    case BatchShareState::Unconfirmed: return "结果待核验";
    case BatchShareState::Cancelled: break;
    }
    return "已取消";
}

BaiduBatchShareQueue::BaiduBatchShareQueue(const std::vector<BatchShareItem>& items, const Shares& shares,
                                           const Deployment& deployment, Owner owner, const Clock& clock)
    : m_shares(shares), m_host(deployment.BaiduShareHost), m_owner(std::move(owner)), m_clock(clock)
{
    std::set<QUuid> files;
    for (const BatchShareItem& item : items) {
        if (files.insert(item.DocumentId).second)
            m_items.push_back(item);
    }
}

void BaiduBatchShareQueue::AcceptReusable(const List<PersonalBaiduShareResult>& results)
{
    if (!IsFree())
        return;
    std::map<QUuid, BatchShareItem*> unshared;
    for (BatchShareItem& item : m_items) {
        if (IsUnshared(item))
            unshared.emplace(item.RequestId, &item);
    }
    for (const PersonalBaiduShareResult& result : results) {
        const auto item = unshared.extract(result.RequestId);
        if (item.empty() || result.Status != "completed")
            throw LibraryException("INVALID_RESPONSE", "复用的分享任务不匹配");
        Accept(*item.mapped(), result);
    }
}

void BaiduBatchShareQueue::AllowCoupons(const List<QString>& requestIds)
{
    if (!IsFree())
        return;
    const std::set<QString> allowed(requestIds.begin(), requestIds.end());
    for (BatchShareItem& item : m_items)
        item.AllowCoupon = allowed.contains(GuidText(item.RequestId));
}

void BaiduBatchShareQueue::RetryFailed()
{
    if (!IsFree())
        return;
    for (BatchShareItem& item : m_items) {
        if (item.State == State::Failed) {
            item.RequestId = QUuid::createUuid();
            item.Attempts = 0;
            Set(item, State::Waiting, "");
        } else if (item.State == State::Cancelled) {
            Set(item, State::Waiting);
        }
    }
}

void BaiduBatchShareQueue::VerifyUnconfirmed(std::stop_token stop)
{
    if (m_isRunning.exchange(true))
        return;
    const auto end = qScopeGuard([&] { m_isRunning = false; });
    try {
        for (BatchShareItem& item : m_items) {
            if (IsUnconfirmed(item))
                Verify(item, stop);
        }
    } catch (const Exception&) {
        Replace({State::Verifying}, State::Unconfirmed);
        throw;
    }
}

void BaiduBatchShareQueue::Run(std::stop_token stop)
{
    if (m_isRunning.exchange(true))
        return;
    const auto end = qScopeGuard([&] { m_isRunning = false; });
    try {
        RunAll(stop);
    } catch (const LibraryException&) { // the user is needed
        Replace({State::Sharing}, State::Waiting);
        Replace({State::Verifying}, State::Unconfirmed);
        throw;
    } catch (const Exception& error) {
        if (error.Kind() != ErrorKind::Cancelled)
            throw;
        Replace({State::Sharing, State::Verifying}, State::Unconfirmed, "请求已取消，需核验原任务。");
        Replace({State::Waiting, State::RetryWait}, State::Cancelled);
    }
}

void BaiduBatchShareQueue::RunAll(std::stop_token stop)
{
    m_lacksCoupons = false;
    for (BatchShareItem& item : m_items) {
        if (item.State != State::Completed && item.State != State::Failed)
            RunItem(item, stop);
        if (m_lacksCoupons)
            return Replace({State::Waiting}, State::Cancelled);
    }
}

void BaiduBatchShareQueue::RunItem(BatchShareItem& item, std::stop_token stop)
{
    if (IsUnconfirmed(item) && !Verify(item, stop))
        return;
    int attempts = 0;
    while (attempts < MostAttempts) {
        const Next next = Create(item, stop);
        if (next == Next::Item)
            return;
        if (next == Next::Attempt) {
            Set(item, State::RetryWait);
            const int wait = std::max(1 << ++attempts, std::clamp(item.RetryAfter, 0, LongestWait));
            m_clock.Wait(wait * 1s, stop);
        }
    }
    Set(item, State::Failed, TooManyAttempts);
}

/// Notes the item's request before it is sent. False when another program asks for a link to the same file: the item
/// takes over that request then.
bool BaiduBatchShareQueue::Keep(BatchShareItem& item)
{
    if (!m_owner.Open || m_owner.Open->Keep(item.DocumentId, item.RequestId))
        return true;
    item.RequestId = m_owner.Open->Find(item.DocumentId).value_or(item.RequestId);
    Set(item, State::Unconfirmed, "结果尚未确认，请核验原任务。");
    return false;
}

/// Asks for the link once. Returns what comes next.
BaiduBatchShareQueue::Next BaiduBatchShareQueue::Create(BatchShareItem& item, std::stop_token stop)
{
    TakeSlot(stop);
    if (!Keep(item))
        return Next::Item;
    Set(item, State::Sharing);
    try {
        Accept(item, m_shares.CreatePersonalBaiduShare(m_owner.Session(),
                                                       {item.RequestId, item.DocumentId, item.AllowCoupon}, stop));
    } catch (const LibraryException& error) {
        if (NeedsUser(error))
            throw;
        return AfterRefusal(item, error, stop);
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::Cancelled)
            throw;
        const bool hasNoAnswer = error.Kind() == ErrorKind::Network || error.Kind() == ErrorKind::TimeOut;
        if (hasNoAnswer)
            return Verify(item, stop) ? Next::Attempt : Next::Item;
        Set(item, State::Unconfirmed, "结果尚未确认，请核验原任务。");
        return Next::Item;
    }
    return AfterAnswer(item, stop);
}

BaiduBatchShareQueue::Next BaiduBatchShareQueue::AfterAnswer(BatchShareItem& item, std::stop_token stop)
{
    if (item.State == State::Verifying)
        Verify(item, stop);
    else if (item.State == State::RetryWait && item.Attempts < MostAttempts)
        return Next::Attempt;
    else if (item.State == State::RetryWait)
        Set(item, State::Failed, TooManyAttempts);
    return Next::Item;
}

BaiduBatchShareQueue::Next BaiduBatchShareQueue::AfterRefusal(BatchShareItem& item, const LibraryException& error,
                                                              std::stop_token stop)
{
    if (IsRateLimit(error)) {
        Set(item, State::RetryWait, "等待频控后继续。");
        m_clock.Wait(std::clamp(error.RetryAfterSeconds.value_or(3), 1, LongestWait) * 1s, stop);
        return Next::SameAttempt;
    }
    if (error.Code == "SHARE_PREFLIGHT_FAILED") {
        item.Message = "文件核对失败，正在重试。";
        return Next::Attempt;
    }
    m_lacksCoupons = NeedsCoupons(error);
    if (m_lacksCoupons)
        Set(item, State::Failed, "Tarvane券余额不足或费用需要重新确认，已停止后续项目。");
    else if (IsFinal(error))
        Set(item, State::Failed, "分享失败，请检查网盘授权或文件状态。");
    else
        Set(item, State::Unconfirmed, "结果尚未确认，请核验原任务。");
    return Next::Item;
}

/// Asks what came of the item's request. Returns whether it can be sent (again).
bool BaiduBatchShareQueue::Verify(BatchShareItem& item, std::stop_token stop)
{
    Set(item, State::Verifying);
    for (int poll = 0; poll < MostPolls; poll++) {
        TakeSlot(stop);
        Poll(item, stop);
        if (item.State != State::Verifying)
            return item.State == State::RetryWait;
    }
    Set(item, State::Unconfirmed, "结果尚未确认，只能核验原任务，不会重新创建。");
    return false;
}

/// Asks once what became of the item's request. Without a useful answer, the item stays as it is.
void BaiduBatchShareQueue::Poll(BatchShareItem& item, std::stop_token stop)
{
    try {
        Accept(item, m_shares.PersonalBaiduShareStatus(m_owner.Session(), item.RequestId, stop));
    } catch (const LibraryException& error) {
        if (NeedsUser(error))
            throw;
        if (error.Code == "SHARE_TASK_NOT_FOUND")
            Set(item, State::RetryWait);
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::Cancelled)
            throw;
    }
}

/// Waits until the service may be called again.
void BaiduBatchShareQueue::TakeSlot(std::stop_token stop)
{
    CheckOwner(stop);
    if (m_lastCall)
        m_clock.Wait(std::max(*m_lastCall + CallPause - m_clock.Uptime(), 0ms), stop);
    CheckOwner(stop);
    m_lastCall = m_clock.Uptime();
}

void BaiduBatchShareQueue::CheckOwner(const std::stop_token& stop) const
{
    ThrowIfCancelled(stop);
    if (!m_owner.IsThere())
        throw Exception(ErrorKind::Cancelled, "The batch has no owner any more");
}

void BaiduBatchShareQueue::Accept(BatchShareItem& item, const PersonalBaiduShareResult& result)
{
    if (result.RequestId != item.RequestId || result.DocumentId != item.DocumentId)
        throw LibraryException("INVALID_RESPONSE", "分享任务不匹配");
    item.Attempts = std::max(item.Attempts, result.Attempts);
    item.RetryAfter = result.RetryAfter;
    const State state = StateOf(result.Status);
    if (state == State::Completed) {
        if (!result.Share || !IsUsable(*result.Share, m_host, m_clock.Now()))
            throw LibraryException("INVALID_RESPONSE", "分享结果无效");
        item.Share = result.Share;
    }
    Set(item, state, result.Message);
}

void BaiduBatchShareQueue::Set(BatchShareItem& item, BatchShareState state, const std::optional<QString>& message)
{
    item.State = state;
    item.Message = message.value_or(item.Message);
    if (m_owner.Open && (state == State::Completed || state == State::Failed))
        m_owner.Open->Settle(item.DocumentId, item.RequestId);
    if (m_owner.Changed)
        m_owner.Changed(item);
}

void BaiduBatchShareQueue::Replace(std::initializer_list<BatchShareState> states, BatchShareState by,
                                   const std::optional<QString>& message)
{
    for (BatchShareItem& item : m_items) {
        if (std::ranges::find(states, item.State) != states.end())
            Set(item, by, message);
    }
}

}
