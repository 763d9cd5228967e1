#include "core/pipelines/TransferCoupons.h"

#include "base/Text.h"
#include "core/commerce/Commerce.h"
#include "core/commerce/SpendingRecords.h"
#include "core/pipelines/CloudTransferJournal.h"

#include <QStringList>

namespace Quillmere {

namespace {

bool IsHeld(const CouponOperation& operation)
{
    return operation.Status == "reserved" || operation.Status == "executing";
}

bool IsOver(const CouponOperation& operation)
{
    return operation.Status == "released" || operation.Status == "completed";
}

bool BelongsTo(const CloudTransferJournal& journal, const CouponOperation& operation)
{
    const CloudFile& root = journal.File(0);
    return operation.ServiceType == "transfer" && operation.RequestId == journal.Id &&
           operation.Resource == QStringList{root.Provider, GuidText(root.Id), journal.Target}.join(':');
}

}

bool IsRefused(const Exception& failure)
{
    static const QStringList open{"UPLOAD_UNCERTAIN", "QUARK_UNCERTAIN", "QUARK_UNRESOLVED_OPERATION"};
    const auto* refusal = dynamic_cast<const LibraryException*>(&failure);
    const int status = refusal ? refusal->ResponseStatus.value_or(0) : 0;
    return status / 100 == 4 && status != 401 && status != 403 && status != 408 && status != 429 &&
           !open.contains(refusal->Code);
}

void TransferCoupons::Reserve(const ConfirmCoupons& confirm, std::stop_token stop)
{
    if (HasReservation(stop))
        return;
    if (!m_journal.Reserving)
        m_journal.Reserving = AskUser(confirm, stop);
    m_journal.Save(m_folder);
    SendReservation(stop);
    if (m_journal.CouponStatus == "released")
        throw LibraryException("COUPON_OPERATION_RELEASED", "原任务已释放，请刷新后确认重试");
}

/// Asks the service how the reservation stands, and returns whether there is one. One that was given back isn't used
/// again: the next one names its generation.
bool TransferCoupons::HasReservation(std::stop_token stop)
{
    if (m_journal.CouponOperationId.isEmpty())
        return false;
    const CouponOperation operation = Read(stop);
    if (!BelongsTo(m_journal, operation))
        throw LibraryException("COUPON_OPERATION_INVALID", "互传权益与原任务不匹配");
    Take(operation);
    if (operation.Status != "released")
        return true;
    m_journal.CouponOperationId = QString();
    return false;
}

/// Returns whether the transfer may cost coupons.
bool TransferCoupons::AskUser(const ConfirmCoupons& confirm, std::stop_token stop) const
{
    const CouponQuoteCommand transfer{.ServiceType = "transfer", .RequestIds = {m_journal.Id}};
    const CouponQuote quote = Commerce(m_frame).QuoteCoupons(m_session(), transfer, stop);
    if (quote.CouponCount == 0)
        return false;
    const std::optional<CouponQuote> agreed = confirm ? confirm(quote) : std::nullopt;
    ThrowIfCancelled(stop);
    if (!agreed)
        throw Exception::ForUser(ErrorKind::Cancelled, "未确认使用Tarvane券");
    return agreed->CouponCount > 0;
}

/// Asks for a reservation. When the last answer was lost, the same request brings back the same reservation.
void TransferCoupons::SendReservation(std::stop_token stop)
{
    const std::optional<int> last =
        m_journal.CouponGeneration > 0 ? std::optional(m_journal.CouponGeneration) : std::nullopt;
    try {
        const CouponOperation operation = Commerce(m_frame).ReserveCoupons(
            m_session(), m_journal.Id, *m_journal.Plan, m_journal.Target, *m_journal.Reserving, last, stop);
        Take(operation);
        m_journal.CouponSource = operation.Source;
        m_journal.OriginalTaskId = m_journal.Id;
    } catch (const Exception& failure) {
        if (IsRefused(failure)) {
            m_journal.Reserving.reset();
            m_journal.Save(m_folder);
        }
        throw;
    }
    m_journal.Reserving.reset();
    m_journal.Save(m_folder);
}

void TransferCoupons::Settle(std::stop_token stop)
{
    try {
        if (m_journal.Reserving)
            SendReservation(stop);
    } catch (const Exception& failure) {
        if (!IsRefused(failure))
            throw;
    }
    try {
        if (!m_journal.CouponOperationId.isEmpty())
            SettleKnown(stop);
    } catch (const LibraryException& refusal) {
        if (refusal.ResponseStatus != 404)
            throw;
    }
}

void TransferCoupons::SettleKnown(std::stop_token stop)
{
    CouponOperation operation = Read(stop);
    if (m_journal.IsComplete() && !IsOver(operation))
        operation = Complete(operation, stop);
    else if (IsHeld(operation))
        operation = Release(stop);
    m_journal.CouponStatus = operation.Status;
}

/// Completes the reservation. When the service can't see that the transfer is complete, the coupon is given back. For a
/// reservation that is neither held nor over, a refusal doesn't matter.
CouponOperation TransferCoupons::Complete(const CouponOperation& operation, std::stop_token stop) const
{
    try {
        return Commerce(m_frame).CompleteCoupons(m_session(), m_journal.CouponOperationId, stop);
    } catch (const LibraryException& refusal) {
        if (IsHeld(operation) && refusal.Code == "COUPON_COMPLETION_UNVERIFIED")
            return Release(stop);
        if (IsHeld(operation) || !IsRefused(refusal))
            throw;
        return operation;
    }
}

CouponOperation TransferCoupons::Release(std::stop_token stop) const
{
    return Commerce(m_frame).ReleaseCoupons(m_session(), m_journal.CouponOperationId, stop);
}

CouponOperation TransferCoupons::Read(std::stop_token stop) const
{
    return Commerce(m_frame).GetCouponOperation(m_session(), m_journal.CouponOperationId, stop);
}

void TransferCoupons::Take(const CouponOperation& operation)
{
    const bool isLater = m_journal.CouponGeneration > 0 && operation.Generation > m_journal.CouponGeneration;
    m_journal.CouponOperationId = operation.Id;
    m_journal.CouponGeneration = operation.Generation;
    m_journal.CouponStatus = operation.Status;
    if (isLater)
        m_journal.RenewWrites();
}

}
