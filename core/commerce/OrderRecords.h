#pragma once

#include "base/Records.h"

/// Prices are in fen, a hundredth of a yuan; times are seconds since 1970.
namespace Quillmere {

/// Orders a package or a plan. The expected values are those that the user has agreed to.
struct CouponOrderCommand
{
    QString PackageId;
    QUuid RequestId;       // sending it again never makes a second order
    QString PaymentMethod; // "coupon", or "alipay" for the QR code
    std::optional<int> ExpectedCouponPrice;
    std::optional<int> ExpectedMembershipDays;
    std::optional<int> ExpectedAmountFen;

    RECORD(CouponOrderCommand, PackageId, RequestId, OmitNull(PaymentMethod), OmitNull(ExpectedCouponPrice),
           OmitNull(ExpectedMembershipDays), OmitNull(ExpectedAmountFen))
};

struct CouponRefund
{
    QString Id;
    QString Status;
    int AmountFen = 0;
    int CouponCount = 0;

    RECORD(CouponRefund, Id, Status, AmountFen, CouponCount)
};

struct CouponOrder
{
    QString Id; // a GUID with or without hyphens
    QString PackageName;
    int AmountFen = 0;
    int CouponCount = 0; // what the order brings
    QString Status;      // "pending", "payment_review", "paid", "closed", "refunded", …
    QString PaymentUrl;
    QString RefundStatus = "";  // empty as long as no refund was asked for; absent when the service doesn't tell
    List<CouponRefund> Refunds; // newest first
    QString PackageId;
    QString RequestId;
    double CreatedAt = 0; // 0 when unknown, like `QrExpiresAt`
    std::optional<double> PaidAt;
    QString QrPngBase64;
    double QrExpiresAt = 0;
    QString PrecreateStatus; // "sending" or "uncertain" as long as there may not be a QR code yet
    QString PaymentMethod;   // "coupon", "alipay" or "legacy"
    int MembershipDays = 0;  // more than 0 for a membership
    int CouponPrice = 0;     // more than 0 when it is paid with coupons

    /// Whether its payment may still arrive.
    bool IsOpen() const;
    /// Whether ordering again with its request id brings back its payment code.
    bool CanBeContinued() const;
    /// Whether it is too late to continue it.
    bool IsPaymentOverdue(const DateTime& now) const;
    /// Whether it is the membership that was ordered, paid with the coupons that the user has agreed to.
    bool IsPaidAsAgreed(const CouponOrderCommand& agreed) const;
    bool CanBeRefunded() const;
    /// Whether the last refund was refused. Another one can be asked for.
    bool IsRefundRefused() const { return RefundStatus == "rejected" || RefundStatus == "failed"; }
    /// Memberships with gift coupons are refunded by the customer service alone.
    bool NeedsSupportForRefund() const;

    RECORD(CouponOrder, Id, PackageName, AmountFen, CouponCount, Status, Secret(PaymentUrl), RefundStatus, Refunds,
           PackageId, RequestId, CreatedAt, PaidAt, Secret(QrPngBase64), QrExpiresAt, PrecreateStatus, PaymentMethod,
           MembershipDays, CouponPrice)
};

struct CouponOrderPage
{
    List<CouponOrder> Items; // newest first
    QString NextCursor;

    RECORD(CouponOrderPage, Items, NextCursor)
};

struct CouponRefundCommand
{
    QUuid RequestId; // sending it again never makes a second refund
    QString Reason;

    RECORD(CouponRefundCommand, RequestId, Reason)
};

}
