/*
 * Puts small contents into a window of 200 by 100 and compares the joined faults with the expected
 * text, where an empty result means no fault.
 */
#include "tests/desktop/review/Inspection.h"

#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(Inspection, NamesWhatSomebodyWouldStumbleOver)
{
    const auto faults = [](Element* content) {
        Window window({.Size = {200, 100}}, content);
        window.Show();
        // Layout has to be finished first, since the inspection relies on positions and visible
        // regions.
        Settle();
        return FaultsOf(window).join('\n').toStdString();
    };
    const QString text = QString("工程资料").repeated(10);
    EXPECT_EQ(faults(new TextBlock(text)), "cut without a tool tip: " + text.toStdString());
    EXPECT_EQ(faults(new OverflowText(text)), "");
    // The widths 150 and 100 alone exceed the window's 200. Each call makes new elements, as each
    // window gets its own content.
    const auto wide = [] {
        return new HStack(8, {new Button("保存", {.Width = 150}), new Button("下载", {.Width = 100})});
    };
    EXPECT_EQ(faults(new ScrollViewer(wide())), "");
    EXPECT_EQ(faults(wide()), "partly out of sight: 下载");
    EXPECT_EQ(faults(new Grid("*", "*", {new Button("保存"), new Button("删除", {.Width = 60, .H = Align::Right})})),
              "over another button: 删除 and 保存");
}

}
}
