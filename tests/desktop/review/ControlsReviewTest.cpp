/*
 * Opens two review windows through ReviewDriver and checks what they tell about themselves in JSON
 * files. Each test first compares the names, order and kinds of the file's keys with a fixed list,
 * then presses keys and clicks, and waits in Await until the file shows the effect. Most click
 * positions come from a state read before, so reading has to precede clicking.
 */
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/ui/Hands.h"

#include <QJsonArray>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

// Gives an empty object when no box has this id. Its keys then read as undefined, so a condition
// in Await stays unmet until the box turns up.
QJsonObject Box(const QJsonObject& state, const QString& id)
{
    for (const QJsonValue& box : state["combos"].toArray()) {
        if (box["id"] == id)
            return box.toObject();
    }
    return {};
}

TEST(ComboBoxReview, FollowsListsAndChoices)
{
    ReviewDriver driver({"--ui-combobox-review"});
    EXPECT_EQ(driver.Keys("", "combo").join(' '),
              "processId:number handle:number closed:boolean width:number height:number dpi:number combos:array");
    EXPECT_EQ(driver.Keys("/combos/0", "combo").join(' '),
              "id:text left:number top:number right:number bottom:number selectedIndex:number itemCount:number "
              "enabled:boolean isOpen:boolean selectedText:text hasSelectedTooltip:boolean selectedTooltip:null "
              "itemHeight:number");
    EXPECT_EQ(driver.Read("combo")["combos"].toArray().size(), 8);
    EXPECT_EQ(Box(driver.Read("combo"), "selector")["selectedText"], "建筑工程");

    const QJsonObject box = Box(driver.Read("combo"), "long");
    EXPECT_EQ(box["itemCount"], 20);
    driver.ClickAt(box["left"].toDouble() + 10, box["top"].toDouble() + 10);
    // The keys are meant for the open list, so its opening has to show in the file before they are
    // pressed.
    driver.Await([](const QJsonObject& state) { return Box(state, "long")["isOpen"].toBool(); }, "combo");
    driver.Press(Qt::Key_Down);
    driver.Press(Qt::Key_Return);
    driver.Await([](const QJsonObject& state) { return Box(state, "long")["selectedIndex"] == 1; }, "combo");
    EXPECT_EQ(Box(driver.Read("combo"), "long")["selectedTooltip"], "用于检查完整提示及省略显示的较长原创分类名称");
    driver.Shown().Close();
    EXPECT_EQ(driver.Read("combo")["closed"], true);
}

TEST(IconReview, ShowsAllIconsInEachSize)
{
    ReviewDriver driver({"--ui-icon-review", "--ui-test"});
    EXPECT_EQ(driver.Keys("", "icons").join(' '),
              "processId:number handle:number closed:boolean width:number height:number dpi:number iconCount:number "
              "iconSize:number scroll:number extentHeight:number viewportHeight:number allKinds:array");
    const QJsonObject start = driver.Read("icons");
    EXPECT_EQ(start["iconCount"], 66);
    EXPECT_EQ(start["allKinds"][9], "Settings"); // its group comes before "Download"
    // The furthest scroll offset: an extent of 1000 in a viewport of 601 gives 399. F3 must lead
    // there, and F2 to half of it, rounded down to 199.
    const int range = start["extentHeight"].toInt() - start["viewportHeight"].toInt();
    EXPECT_GT(range, 0);
    const auto isAt = [](int offset) { return [=](const QJsonObject& state) { return state["scroll"] == offset; }; };
    driver.Press(Qt::Key_F3);
    driver.Await(isAt(range), "icons");
    driver.Press(Qt::Key_F2);
    driver.Await(isAt(range / 2), "icons");

    driver.ClickAt(start["width"].toDouble() - 60, 98); // the list of sizes
    driver.Press(Qt::Key_F3);                           // counts there, too
    driver.Await(isAt(range), "icons");
    driver.Press(Qt::Key_End);
    driver.Press(Qt::Key_Return);
    driver.Await([](const QJsonObject& state) { return state["iconSize"] == 32; }, "icons");
    // The offset stood at the end before, so 0 shows that a new size starts from the top again.
    EXPECT_EQ(driver.Read("icons")["scroll"], 0);
    driver.Shown().Show(); // without a desktop, the closed list keeps the focus
    Settle();
    driver.Press(Qt::Key_Escape);
    driver.Await([](const QJsonObject& state) { return state["closed"].toBool(); }, "icons");
}

}
}
