#pragma once

#include <QString>

namespace Quillmere {

struct CouponLedgerEntry;
struct CouponOrder;

/// How the coupon center words what the service says about money and coupons.
namespace CouponCenter {

/// "¥10" or "¥9.90".
QString Money(int fen);
/// In coupons when it was paid with them.
QString OrderPrice(const CouponOrder& order);

/// Of an order or a refund. A code that isn't known stays as it is, as with the next.
QString Status(const QString& code);
/// What moved the coupons.
QString Entry(const CouponLedgerEntry& entry);

/// For times in seconds since 1970; empty when there is none that can be shown.
QString LocalTime(double seconds);
/// "2026-08-01 09:30 到期", in the service's time zone.
QString MembershipEnd(double seconds);

}
}
