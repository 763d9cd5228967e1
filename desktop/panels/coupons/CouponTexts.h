#pragma once

#include <QString>

namespace Quillmere {

struct CouponLedgerEntry;
struct CouponOrder;

/// How the coupon center words what the service says about money and coupons.
namespace CouponCenter {

/// "¥10" or "¥9.90".
QString Money(int fen);
/// The price, in coupons when the order was paid with them.
QString OrderPrice(const CouponOrder& order);

/// The status of an order or a refund. A code that isn't known stays as it is.
QString Status(const QString& code);
/// What moved the coupons. An unknown code stays as it is, but coupons from an unknown source count as a compensation.
QString Entry(const CouponLedgerEntry& entry);

/// Local time for seconds since 1970; empty when there is none that can be shown.
QString LocalTime(double seconds);
/// "2026-08-01 09:30 到期", in the service's time zone.
QString MembershipEnd(double seconds);

}
}
