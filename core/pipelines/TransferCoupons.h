#pragma once

#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

struct CloudTransferJournal;
struct CouponOperation;
struct CouponQuote;

/// Asks the user to agree to a quote, as long as it takes, and returns it, or a newer one that they have agreed to
/// after buying coupons. Nothing means no.
using ConfirmCoupons = std::function<std::optional<CouponQuote>(const CouponQuote& quote)>;

/// Whether the service has refused what a request asks for, so that nothing came of it. A lost answer tells nothing,
/// and neither does a refusal that has to do with the user's session or haste.
bool IsRefused(const Exception& failure);

/// The reservation that pays for a transfer, free ones too. The journal knows of it before the service does.
class TransferCoupons
{
public:
    TransferCoupons(const RequestFrame& frame, CurrentSession session, CloudTransferJournal& journal, QString folder)
        : m_frame(frame), m_session(std::move(session)), m_journal(journal), m_folder(std::move(folder))
    {
    }

    /// Goes on with the transfer's reservation, or makes one.
    void Reserve(const ConfirmCoupons& confirm, std::stop_token stop);
    /// Completes the reservation when all items are in the target drive, else gives it back. One that the service
    /// doesn't know is settled.
    void Settle(std::stop_token stop);

private:
    bool HasReservation(std::stop_token stop);
    bool AskUser(const ConfirmCoupons& confirm, std::stop_token stop) const;
    void SendReservation(std::stop_token stop);
    void SettleKnown(std::stop_token stop);
    CouponOperation Complete(const CouponOperation& operation, std::stop_token stop) const;
    CouponOperation Release(std::stop_token stop) const;
    CouponOperation Read(std::stop_token stop) const;
    void Take(const CouponOperation& operation);

    const RequestFrame& m_frame;
    const CurrentSession m_session;
    CloudTransferJournal& m_journal;
    const QString m_folder; // of the journal
};

}
