#pragma once

#include "sampleservice/State.h"

#include <chrono>

namespace Quillmere::Sample {

/// What users do with their phones, and the reviewers with refunds.
struct OrderOptions
{
    /// Between the payment code and the payment. Without it, the payment arrives when it is asked for the second time.
    std::optional<std::chrono::seconds> PaidAfter = {};
    int RejectedRefunds = 0; // of each order, before one is granted
};

constexpr double CodeSeconds = 20 * 60; // so long can a payment code be used

/// Money from the phone arrives. When it comes long after the code has expired, the order is reviewed first.
void TakePayment(Account& user, Purchase& order, const DateTime& now);

/// What the user bought arrives.
void Deliver(Account& user, Purchase& order, const DateTime& now);

/// Brings the orders to where they are by now: payments arrive, unpaid orders close, refunds are decided.
void BringUpToDate(Account& user, const OrderOptions& options, const DateTime& now);

}
