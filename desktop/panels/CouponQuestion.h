#pragma once

#include "core/commerce/SpendingRecords.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Account;
class Window;

/// The question before anything is paid with coupons.
namespace CouponCenter {

enum class FundingDecision {
    Cancel,
    Spend,
    Requote, // the user went to buy coupons: what the operation costs has to be asked for again
};

struct Question
{
    CouponQuote Quote;
    QString Operation; // for example "获取资料"
    QString Detail = "";
    Account* User = nullptr; // whose coupons they are: with them the question goes
};

/// Lets the user buy coupons; true when they have paid for something. Empty where none can be bought.
using Purchase = std::function<Task<bool>()>;

/// Asks whether to spend coupons. An operation without a price is agreed to without a question.
Task<FundingDecision> ConfirmChoice(Window* owner, Question question, bool canBuy);

/// True when the user agreed to spend the coupons. `buy` is called when they would rather buy some.
Task<bool> Confirm(Window* owner, Question question, std::function<void()> buy);

/// Asks, and lets a user who has too few coupons buy some. Answers `Requote` only when they have paid for something.
Task<FundingDecision> ConfirmFunding(Window* owner, Question question, Purchase purchase);

/// Asks again after each purchase. True when the user agreed to spend the coupons.
Task<bool> ConfirmAndPurchase(Window* owner, Question question, Purchase purchase,
                              std::function<Task<CouponQuote>()> requote);

}
}
