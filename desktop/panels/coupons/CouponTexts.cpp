/*
 * Words codes, amounts and times for the coupon center. Codes are looked up in small tables, and
 * the caller of Find chooses what stands in for an unknown one. Times pass Membership::ShownEnd
 * first and become empty text when it declines them.
 */
#include "desktop/panels/coupons/CouponTexts.h"

#include "core/commerce/Membership.h"
#include "core/commerce/OrderRecords.h"
#include "core/commerce/WalletRecords.h"

#include <QDateTime>

#include <algorithm>

namespace Quillmere {

namespace {

struct CodeText
{
    const char* Code;
    const char* Text;
};

// One table serves both orders and refunds, so a code that is added here reads the same for
// either.
constexpr CodeText Statuses[] = {
    {"", "无"},
    {"pending", "待支付"},
    {"payment_review", "支付结果待确认"},
    {"paid", "已支付"},
    {"closed", "已关闭"},
    {"expired", "已过期"},
    {"failed", "失败"},
    {"requested", "待审核"},
    {"sending", "退款处理中"},
    {"uncertain", "待核验"},
    {"completed", "已完成"},
    {"refunded", "已退款（含部分退款）"},
    {"rejected", "已拒绝"},
};

constexpr CodeText Entries[] = {
    {"share", "分享扣券"},
    {"transfer", "互传扣券"},
    {"document_unlock", "解锁资料"},
    {"download_overage", "公共资料超额下载"},
    {"membership_purchase", "用券开通会员"},
    {"membership_refund", "会员退款退券"},
    {"refund", "退款扣回未消费券"},
    {"admin_reclaim", "管理员扣回"},
};

constexpr CodeText Grants[] = {
    {"purchase", "购买到账"},
    {"contribution", "投稿奖励"},
};

// Compares whole codes, case included; the first matching row wins.
QString Find(const auto& table, const QString& code, const QString& otherwise)
{
    const auto* found = std::ranges::find_if(table, [&](const CodeText& row) { return code == row.Code; });
    return found == std::end(table) ? otherwise : found->Text;
}

QString Text(const QDateTime& time)
{
    return time.toString("yyyy-MM-dd HH:mm");
}

}

QString CouponCenter::Money(int fen)
{
    // Whole yuan drop the decimals: 1000 fen give ¥10, 1050 give ¥10.50.
    return "¥" + QString::number(fen / 100.0, 'f', fen % 100 == 0 ? 0 : 2);
}

QString CouponCenter::OrderPrice(const CouponOrder& order)
{
    return order.CouponPrice > 0 ? QString::number(order.CouponPrice) + " 张券" : Money(order.AmountFen);
}

QString CouponCenter::Status(const QString& code)
{
    return Find(Statuses, code, code);
}

QString CouponCenter::Entry(const CouponLedgerEntry& entry)
{
    // A grant is worded by its source, everything else by the event itself: a grant from
    // "purchase" reads 购买到账.
    return entry.EventType == "grant" ? Find(Grants, entry.SourceType, "人工补偿")
                                      : Find(Entries, entry.EventType, entry.EventType);
}

QString CouponCenter::LocalTime(double seconds)
{
    // Checked before the conversion, which drops fractions of a second.
    return Membership::ShownEnd(seconds) ? Text(QDateTime::fromSecsSinceEpoch(qint64(seconds))) : "";
}

QString CouponCenter::MembershipEnd(double seconds)
{
    // Fixed at UTC+8, whatever zone the computer is set to: 01:30 UTC reads 09:30. LocalTime
    // follows the computer's zone instead.
    constexpr int offset = 8 * 3600;
    return Membership::ShownEnd(seconds)
               ? Text(QDateTime::fromSecsSinceEpoch(qint64(seconds), Qt::OffsetFromUTC, offset)) + " 到期"
               : "";
}

}
