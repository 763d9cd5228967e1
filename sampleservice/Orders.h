#pragma once

#include "sampleservice/State.h"

#include <chrono>

namespace Quillmere::Sample {

/// What users do with their phones, and the reviewers with refunds.
struct OrderOptions
{
    /// The time from payment code to payment. Without one, the money comes when the program asks for the second time.
    std::optional<std::chrono::seconds> PaidAfter = {};
    int RejectedRefunds = 0; // of each order, before one is granted
};

constexpr double CodeSeconds = 20 * 60; // how long a payment code can be used

/// Takes money that arrives from the phone. When it comes more than half a minute after the code has expired, the order
/// is reviewed first.
void TakePayment(Account& user, Purchase& order, const DateTime& now);

/// Gives the user what they bought.
void Deliver(Account& user, Purchase& order, const DateTime& now);

/// Brings the orders to where they are by now: payments arrive, unpaid orders close, refunds are decided.
void BringUpToDate(Account& user, const OrderOptions& options, const DateTime& now);

}
