#pragma once

#include "core/LibraryClient.h"
#include "core/commerce/CouponPurchases.h"
#include "desktop/shell/Account.h"
#include "ui/Tasks.h"

#include <QScopeGuard>

#include <set>

namespace Quillmere {

/// How often the service is asked while a payment is awaited.
constexpr int SecondsBetweenQueries = 5;

/// One call, as a worker makes it.
struct CouponCall
{
    const LibraryClient& Client;
    const CouponPurchases Purchases;
    const QString Session;
    const std::stop_token Stop = {};

    /// Takes note of an order. To be called for each that the service shows.
    CouponOrder Learn(CouponOrder order) const
    {
        Purchases.Learn(order);
        return order;
    }
};

/// How the coupon center talks to the service: as its user, in the session that they have at the moment.
///
///     m_service.Ask(this, [](const CouponCall& call) { return call.Client.Coupons(call.Session, call.Stop); })
class CouponService
{
public:
    /// Packages that are being paid with coupons right now, each with its user. A purchase outlives its coupon center,
    /// and may not be on the disk yet when the next one opens.
    using PurchasesUnderWay = std::multiset<std::pair<QString, QString>>;

    /// How time passes.
    struct Pace
    {
        const Clock& Time = SystemClock;
        std::chrono::milliseconds Second = std::chrono::seconds(1); ///< of waiting; tests don't have as many
    };
    struct Setup
    {
        std::shared_ptr<LibraryClient> Client;
        PendingCommands Commands;
        /// Has the account read again what the user may do. Called also when the coupon center has gone.
        std::function<void()> EntitlementsChanged = [] {};
        std::shared_ptr<PurchasesUnderWay> UnderWay = std::make_shared<PurchasesUnderWay>();
        CouponService::Pace Pace = {};
        QString Hint = "";        ///< beside the coupon center's title
        QString NoMoneyHint = ""; ///< why a membership can't be paid with money, in place of the usual reason
    };

    /// Works for the user who is signed in.
    CouponService(Account& account, const Setup& setup) : m_account(account), m_user(account.User()->Id), m_setup(setup)
    {
    }

    const Setup& Parts() const { return m_setup; }
    Account& User() const { return m_account; }
    /// The packages that this user is paying with coupons.
    std::set<QString> PackagesUnderWay() const
    {
        std::set<QString> packages;
        for (const auto& [user, package] : *m_setup.UnderWay) {
            if (user == m_user)
                packages.insert(package);
        }
        return packages;
    }

    /// Makes a call that neither costs money nor brings it back. It is cancelled when its owner ends.
    template <class Function, class Result = std::invoke_result_t<Function, const CouponCall&>>
    Task<Result> Ask(QObject* owner, Function function) const
    {
        const QString session = m_account.Token();
        return Watch(session, OnWorker(owner, [=, setup = m_setup, user = m_user](std::stop_token stop) {
                         return function({*setup.Client, {*setup.Client, setup.Commands, user}, session, stop});
                     }));
    }

    /// Makes a call that costs money or brings it back. Once sent, it runs to its end whatever becomes of the owner.
    /// `package` is what is paid with coupons.
    template <class Function, class Result = std::invoke_result_t<Function, const CouponCall&>>
    Task<Result> Send(QObject* owner, Function function, const QString& package = "") const
    {
        const QString session = m_account.Token();
        return Watch(session, For(owner, Write<Result>(m_setup, package, m_user, session, function)));
    }

private:
    /// Tells the account when the service refuses its session.
    template <class Result>
    Task<Result> Watch(QString session, Task<Result> task) const
    {
        try {
            co_return co_await task;
        } catch (const LibraryException&) {
            m_account.EndIfRefused(std::current_exception(), session);
            throw;
        }
    }

    template <class Result, class Function>
    static Task<Result> Write(Setup setup, QString package, QString user, QString session, Function function)
    {
        const auto entry = setup.UnderWay->emplace(user, package);
        const auto atEnd = qScopeGuard([&] {
            setup.UnderWay->erase(entry);
            setup.EntitlementsChanged();
        });
        co_return co_await ToItsEnd(
            [=] { return function({*setup.Client, {*setup.Client, setup.Commands, user}, session}); });
    }

    Account& m_account;
    const QString m_user;
    const Setup m_setup;
};

}
