#pragma once

#include "desktop/panels/coupons/CouponService.h"

#include <QColor>

#include <map>

namespace Quillmere {

struct CouponAccount;
struct CouponPackage;
struct MembershipPlan;
class Window;

/// What the user buys, pays and gives back in the coupon center. Each step asks the user what it has to, and tells how
/// it went. The window lets one run at a time.
///
/// Whatever is asked of the service under an id of its own keeps that id until the outcome is known, so that trying
/// again never buys twice.
class CouponCheckout
{
public:
    CouponCheckout(Window& window, const CouponService& service) : m_window(window), m_service(service) {}

    /// Buys a package with money: shows the payment code.
    Task<> Buy(CouponPackage package);
    /// Buys a membership with coupons. `wallet` is the one that the user has seen.
    Task<> BuyWithCoupons(MembershipPlan plan, CouponAccount wallet);
    /// Finds out how the plan's last purchase with coupons has ended.
    Task<> Check(MembershipPlan plan);
    /// Shows the order's payment code again.
    Task<> Continue(CouponOrder order);
    Task<> Query(CouponOrder order);
    Task<> Refund(CouponOrder order);

    /// Whether the user has left a payment open.
    bool IsWatching() const { return !m_watched.isEmpty(); }
    /// Asks whether it has arrived. Returns true when there was news to tell, unless another step has begun meanwhile,
    /// of which `isFree` knows.
    Task<bool> WatchPayment(std::function<bool()> isFree);

    /// Takes note of an order that the service has shown. It may tell how an earlier request has ended.
    void Learn(const CouponOrder& order);

    Event<const QString&, const QColor&> Told;
    /// The user is about to pay: time to show the orders.
    Event<> PaymentBegun;
    Event<> PurchaseConfirmed;

private:
    struct RefundRequest
    {
        QUuid Id;
        size_t FormerRefunds; // of the order
        bool IsAccepted = false;
    };

    Task<> Pay(QString packageId, std::optional<QUuid> request);
    Task<CouponOrder> Order(QString packageId);
    Task<CouponOrder> Send(CouponOrderCommand command) const;
    Task<> OpenPayment(CouponOrder order);
    Task<> RequestRefund(CouponOrder order);

    void Conclude(const CouponOrder& order);
    void Tell(const QString& text);
    void Warn(const QString& text);
    void TellRefundRefusal(const LibraryException& refusal);
    void TellFailure(const std::exception_ptr& error, const QString& otherwise);

    Window& m_window;
    const CouponService& m_service;
    QString m_watched;                                  // the order whose payment was left open
    std::map<QString, CouponOrderCommand> m_unanswered; // by package: for money, and the answer was lost
    std::map<QString, CouponOrderCommand> m_agreed;     // by package: for coupons
    std::map<QString, RefundRequest> m_refunds;         // by order
};

}
