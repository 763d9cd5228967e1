/*
 * Fixes the numbers and special cases of the sample catalogue that other tests and reviews build
 * on: totals, pages, and the queries and documents that fail by design.
 */
#include "desktop/review/ReviewCatalogue.h"

#include "tests/base/Failure.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST(ReviewCatalogue, StaysAsReviewsKnowIt)
{
    const TestClock time;
    const ReviewCatalogue catalogue(time);
    const auto total = [&](const SearchQuery& query) { return catalogue.Search(query).Total; };
    EXPECT_EQ(total({}), 65);
    EXPECT_EQ(total({.Text = "ui-test 0004—2026"}), 1);
    EXPECT_EQ(total({.Text = "UI-TEST 0003"}), 0) << "every third has no number";
    EXPECT_EQ(total({.Status = ""}), 0);
    EXPECT_EQ(total({.IndustryId = 2, .Status = "upcoming"}), 0);
    // The search throws for this text, and Failure turns the exception into its kind.
    EXPECT_EQ(Failure([&] { total({.Text = "UIOFFLINE"}); }), ErrorKind::Network);
    // With 30 on a page, the fifth item of page 3 is number 2 × 30 + 5 = 65, the last one, and its
    // id is hexadecimal: 0x41.
    EXPECT_EQ(catalogue.Search({.Page = 3}).Items[4].Id, QUuid("00000041-0000-0000-0000-000000000000"));

    // There are 28 additions: two full pages of 10, then 8 without a next page.
    EXPECT_EQ(catalogue.Additions(3, 10).Items.size(), 8);
    EXPECT_FALSE(catalogue.Additions(3, 10).HasNext);
    EXPECT_TRUE(catalogue.Additions(2, 10).HasNext);
    EXPECT_EQ(Failure([&] { catalogue.Detail(catalogue.Documents()[2].Id, {}); }), ErrorKind::Network);
    EXPECT_EQ(catalogue.Detail(catalogue.Documents()[4].Id, {}).EffectiveOn, "2027-01-01");
}

}
