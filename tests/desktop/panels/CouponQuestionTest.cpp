/*
 * Opens the coupon question over an owner window and answers it by mouse or keyboard, as a user
 * would. ConfirmChoice is checked for its texts and for the harmless default of Enter;
 * ConfirmAndPurchase for the loop from question to purchase, new quote and second question. Both
 * are coroutines started with Spawn, so their results land in optionals that stay empty while a
 * question is open.
 */
#include "desktop/panels/CouponQuestion.h"

#include "tests/ui/Hands.h"
#include "ui/Window.h"

#include <QApplication>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

using CouponCenter::FundingDecision;

class CouponQuestionTest : public testing::Test
{
protected:
    CouponQuestionTest() { Owner.Show(); }

    /// Presses a button of the open question.
    static void Answer(const QString& text)
    {
        // A failed assertion leaves this helper, not the test that called it.
        ASSERT_TRUE(QApplication::activeModalWidget());
        Click(*QApplication::activeModalWidget(), text);
    }

    Window Owner{{.Size = {900, 600}}};
};

TEST_F(CouponQuestionTest, TellsPriceAndBalance)
{
    struct Case
    {
        CouponQuote Quote;
        bool CanBuy;
        QStringList Texts;
    };
    // In the second case 3 coupons are needed and 1 is there, so 2 are missing. The third has 5
    // for a price of 3 but can't reserve: it still counts as short, by 0 rather than -2, and with
    // CanBuy off it has no button besides cancel.
    const Case cases[] = {
        {{.AvailableBalance = 5, .Units = 1, .CouponCount = 3, .CanReserve = true},
         true,
         {"获取资料", "本次用券", "3 张", "可用Tarvane券", "5 张", "为何", "取消", "确认用券"}},
        {{.AvailableBalance = 1, .Units = 4, .FreeUnits = 1, .CouponCount = 3},
         true,
         {"Tarvane券不足，还差 2 张", "获取资料 · 共 4 项，今日额度可抵扣 1 项", "本次用券", "3 张", "可用Tarvane券",
          "1 张", "为何", "取消", "查看购买选项"}},
        {{.AvailableBalance = 5, .Units = 2, .CouponCount = 3},
         false,
         {"Tarvane券不足，还差 0 张", "获取资料 · 共 2 项", "本次用券", "3 张", "可用Tarvane券", "5 张", "为何",
          "取消"}},
    };
    for (const Case& one : cases) {
        std::optional<FundingDecision> decision;
        Spawn(&Owner, [&]() -> Task<> {
            decision = co_await CouponCenter::ConfirmChoice(&Owner, {one.Quote, "获取资料", "为何"}, one.CanBuy);
        });
        Settle();
        QStringList texts;
        for (const ShownElement& element : ListShown(QApplication::activeModalWidget())) {
            if (element.Kind == ElementKind::TextBlock)
                texts += element.Text;
        }
        EXPECT_EQ(texts, one.Texts);
        EXPECT_FALSE(decision);
        Press(Qt::Key_Return); // the focus is on what does no harm
        EXPECT_EQ(decision, FundingDecision::Cancel);
    }
}

TEST_F(CouponQuestionTest, AsksAgainAfterAPurchase)
{
    const CouponQuote free{.Units = 1}, tooDear{.Units = 1, .CouponCount = 1},
        affordable{.AvailableBalance = 1, .Units = 1, .CouponCount = 1, .CanReserve = true};
    // The purchase callback reads this when it runs, so a change takes effect with the next
    // purchase.
    bool isBought = true;
    std::optional<bool> isAgreed;
    const auto ask = [&](const CouponQuote& quote) {
        isAgreed.reset();
        Spawn(&Owner, [&]() -> Task<> {
            isAgreed = co_await CouponCenter::ConfirmAndPurchase(
                &Owner, {quote, "分享"}, [&]() -> Task<bool> { co_return isBought; },
                [&]() -> Task<CouponQuote> { co_return affordable; });
        });
        Settle();
    };
    ask(free);
    EXPECT_EQ(isAgreed, true) << "nothing to ask";
    ask(tooDear);
    Answer("查看购买选项");
    // Tests that there is no answer yet, not that the answer is no: after the purchase the new
    // quote is asked about first.
    EXPECT_FALSE(isAgreed);
    Answer("确认用券");
    EXPECT_EQ(isAgreed, true);
    isBought = false;
    ask(tooDear);
    Answer("查看购买选项");
    // A purchase that fell through ends the matter with a no, without a second question.
    EXPECT_EQ(isAgreed, false);
}

}
}
