/*
 * Shows a small window and compares what the probe reports of it, as JSON, with the texts and
 * buttons that can be seen, then hides the content and expects empty lists.
 */
#include "desktop/review/UiReviewProbe.h"

#include "base/Json.h"
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(UiReviewProbe, TellsTheTextsAndButtonsInSight)
{
    auto* content = new Grid(
        "*", "*",
        {new VStack({.Margin = 10, .H = Align::Left, .V = Align::Top},
                    {new Button("下载", {.Width = 80, .Height = 30, .Style = "secondary", .Enabled = false}),
                     new Border({}, new ScrollViewer(new TextBlock("a"))), new TextBlock,
                     new Button(new Icon(AppIconKind::Star, 16), {.Width = 30, .Height = 30, .H = Align::Left}),
                     new VStack({.Visible = false}, {new TextBlock("hidden"), new Button("hidden")}),
                     new CheckBox("not entered")})});
    Window window({.Size = {300, 200}}, content);
    window.Show();
    Settle();
    const UiReviewProbe probe = UiReviewProbe::Of(content);
    // The empty block gives null. The hidden text, the captions of buttons and the check box's
    // label stay out.
    EXPECT_EQ(WriteJson(probe.Texts), R"(["a",null])");
    ASSERT_EQ(probe.Buttons.size(), 2u);
    // The margin of 10 and the size of 80 by 30 give left 10, right 90 and bottom 40, with the
    // middle at x 50 and y 25.
    EXPECT_EQ(WriteJson(probe.Buttons[0]), R"({"text":"\u4E0B\u8F7D","style":"secondary","enabled":false,)"
                                           R"("x":50,"y":25,"left":10,"right":90,"bottom":40})");
    EXPECT_TRUE(WriteJson(probe.Buttons[1]).startsWith(R"({"text":null,"style":null,"enabled":true,)"));

    content->Show(false);
    EXPECT_EQ(WriteJson(UiReviewProbe::Of(content)), R"({"texts":[],"buttons":[]})");
}

}
}
