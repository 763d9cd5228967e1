#pragma once

#include "core/commerce/OrderRecords.h"
#include "core/local/PendingCommands.h"

namespace Quillmere {

class Commerce;

/// A user's memberships that are paid with coupons. A lost answer makes nobody pay twice: the command is on the disk
/// before it is sent, and as long as it is there, the same membership can't be bought anew. Its outcome is asked for,
/// never guessed. The calls block; messages of what they refuse by themselves are for the user.
class CouponPurchases
{
public:
    /// The service must outlive it.
    CouponPurchases(const Commerce& service, const PendingCommands& commands, const QString& user)
        : m_service(service), m_commands(commands), m_user(user)
    {
    }

    /// Whether this code means that nothing was bought, and nothing will be by the same command.
    static bool IsFinal(const QString& refusal);

    /// Whether the outcome of the package's last purchase isn't known.
    bool IsPending(const QString& packageId) const { return m_commands.Find(m_user, packageId).has_value(); }

    /// Returns the paid order.
    CouponOrder Buy(const QString& session, const CouponOrderCommand& command, std::stop_token stop) const;

    struct Finding
    {
        std::optional<CouponOrder> Order; // none when the service doesn't know it
        bool IsPending;                   // its outcome still isn't known
    };
    /// Finds out how the package's pending purchase has ended. With the command that the user has just `agreed` to, it
    /// sends that again; else it looks among the user's orders, because later that would spend coupons without a
    /// question.
    Finding Check(const QString& session, const QString& packageId, const std::optional<CouponOrderCommand>& agreed,
                  std::stop_token stop) const;

    /// Takes note of an order that the service has shown: one that isn't open any more is pending no longer.
    void Learn(const CouponOrder& order) const;

private:
    PendingCommand AsPending(const CouponOrderCommand& command) const;
    CouponOrder Send(const QString& session, const CouponOrderCommand& command, std::stop_token stop) const;
    Finding LookUp(const QString& session, const PendingCommand& command, std::stop_token stop) const;
    std::optional<CouponOrder> Find(const QString& session, const PendingCommand& command, std::stop_token stop) const;

    const Commerce& m_service;
    const PendingCommands m_commands;
    const QString m_user;
};

}
