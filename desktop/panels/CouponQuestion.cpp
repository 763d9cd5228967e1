/*
 * Asks the user before coupons are spent. `ConfirmChoice` shows the window and returns the
 * decision, and the other functions build on it: `Confirm` reduces it to yes or no,
 * `ConfirmFunding` waits for a purchase, and `ConfirmAndPurchase` repeats the question with a new
 * quote until the user agrees or gives up. The quote decides whether the window offers to spend or
 * to buy.
 */
#include "desktop/panels/CouponQuestion.h"

#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/Account.h"
#include "ui/Theme.h"
#include "ui/Window.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere::CouponCenter {

namespace {

// The number is left out where it says nothing: a single unit without a free one gives an empty
// text, while 5 units with 2 free ones name both numbers.
QString CountText(const CouponQuote& quote)
{
    const QString count = "共 " + QString::number(quote.Units) + " 项";
    if (quote.FreeUnits > 0)
        return count + "，今日额度可抵扣 " + QString::number(quote.FreeUnits) + " 项";
    return quote.Units >= 2 ? count : "";
}

struct Heading
{
    QString Title;
    QString Subtitle;
};

// When the coupons don't suffice, the shortage becomes the title and the operation moves to the
// subtitle, followed by the count if there is one.
Heading HeadingOf(const Question& question)
{
    const CouponQuote& quote = question.Quote;
    const QString count = CountText(quote);
    if (quote.CanReserve)
        return {question.Operation, count};
    return {"Tarvane券不足，还差 " + QString::number(quote.MissingCoupons()) + " 张",
            count.isEmpty() ? question.Operation : question.Operation + " · " + count};
}

Element* Metric(const QString& caption, int count, const QColor& color)
{
    return new VStack(
        4, {WorkspaceVisuals::Note(caption),
            new TextBlock(QString::number(count) + " 张", {.FontSize = 20, .Weight = 700, .Foreground = color})});
}

Element* Figures(const CouponQuote& quote)
{
    return WorkspaceVisuals::Card(new Columns("*,*", {.Spacing = 12},
                                              {Metric("本次用券", quote.CouponCount, Colors::Accent),
                                               Metric("可用Tarvane券", quote.AvailableBalance, Colors::Text)}));
}

}

Task<FundingDecision> ConfirmChoice(Window* owner, Question question, bool canBuy)
{
    // `question` was passed by value, so this reference stays valid across the wait.
    const CouponQuote& quote = question.Quote;
    if (quote.CouponCount == 0)
        co_return FundingDecision::Spend;

    // Only the agree button changes this, so closing the window in any other way, or the user's
    // leaving, counts as a cancel.
    FundingDecision decision = FundingDecision::Cancel;
    auto* window =
        new Window({.Title = "确认使用Tarvane券", .Size = {480, 300}, .MinSize = {440, 240}, .Owner = owner});
    window->setObjectName("couponQuestion");
    Button* cancel = DialogFrame::Action("取消", "secondary", [=] { window->Close(); });
    cancel->Set({.MinWidth = 80});
    Button* agree = DialogFrame::Action(quote.CanReserve ? "确认用券" : "查看购买选项", "primary", [&, window] {
        decision = quote.CanReserve ? FundingDecision::Spend : FundingDecision::Requote;
        window->Close();
    });
    // With too few coupons and no way to buy any, only the cancel button is left.
    agree->Show(quote.CanReserve || canBuy);
    const Heading heading = HeadingOf(question);
    window->SetContent(DialogFrame::Content(heading.Title, heading.Subtitle,
                                            new VStack(8, {Figures(quote), WorkspaceVisuals::Note(question.Detail)}),
                                            nullptr, {cancel, agree}));
    DialogFrame::ConfirmationKeys(*window, cancel);
    if (question.User)
        question.User->Left.Add(window, [=] { window->Close(); });
    co_await window->ShowModal();
    co_return decision;
}

Task<bool> Confirm(Window* owner, Question question, std::function<void()> buy)
{
    const FundingDecision decision = co_await ConfirmChoice(owner, question, bool(buy));
    // An empty `buy` hides the button that leads to `Requote`, so it isn't called here.
    if (decision == FundingDecision::Requote)
        buy();
    co_return decision == FundingDecision::Spend;
}

Task<FundingDecision> ConfirmFunding(Window* owner, Question question, Purchase purchase)
{
    const FundingDecision decision = co_await ConfirmChoice(owner, question, bool(purchase));
    // The purchase runs only after `Requote`. Without a payment the answer becomes `Cancel`, which
    // also ends the loop in `ConfirmAndPurchase`.
    if (decision == FundingDecision::Requote && !co_await purchase())
        co_return FundingDecision::Cancel;
    co_return decision;
}

Task<bool> ConfirmAndPurchase(Window* owner, Question question, Purchase purchase,
                              std::function<Task<CouponQuote>()> requote)
{
    // A purchase is not yet an agreement to spend. With a price of 5 and a balance of 2, the user
    // buys coupons, the new quote allows the spending, and the question comes again.
    while (true) {
        const FundingDecision decision = co_await ConfirmFunding(owner, question, purchase);
        if (decision != FundingDecision::Requote)
            co_return decision == FundingDecision::Spend;
        // Only the quote is replaced. If it now costs no coupons, the next round agrees without
        // showing a window.
        question.Quote = co_await requote();
    }
}

}
