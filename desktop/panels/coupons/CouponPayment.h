#pragma once

#include "base/DateTime.h"

#include <QString>

namespace Quillmere {

struct CouponOrder;

enum class CouponPaymentPhase {
    Waiting, // for the user's phone
    Paid,
    Reviewing,
    Expired,     // the payment code
    Unavailable, // there is none that can be shown
    Network,     // the last query has failed
    Closed,
};

/// How the cashier shows an order.
struct CouponPaymentPresentation
{
    CouponPaymentPhase Phase;
    QString Title;
    QString Detail;
    bool CanQuery = false;
    bool AutomaticQuery = false; // the cashier asks by itself
    int RemainingSeconds = 0;    // of the payment code

    bool operator==(const CouponPaymentPresentation&) const = default;

    /// `hasCode`: the order's payment code is a picture that can be shown.
    static CouponPaymentPresentation From(const CouponOrder& order, const DateTime& now, bool hasCode, bool hasFailed);
    /// What a paid order has brought.
    static QString Receipt(const CouponOrder& order);

    bool ShowQr() const { return Phase == CouponPaymentPhase::Waiting; }
    bool IsPaid() const { return Phase == CouponPaymentPhase::Paid; }
    /// "剩余 02:05", or empty.
    QString Countdown() const;
};

}
