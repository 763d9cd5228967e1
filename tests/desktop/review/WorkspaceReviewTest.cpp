/*
 * Drives the program through its workspace and checks the figures it writes to its state: a row is
 * selected, a favourite is set, fails to change once and is then removed, and a notice is shown
 * and dismissed. After a click the test waits for the state that follows, and button places are
 * read afresh before the next one.
 */
#include "tests/desktop/review/ReviewDriver.h"

#include <QJsonArray>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

QJsonObject Workspace(const QJsonObject& state)
{
    return state["phase3c"].toObject();
}

/// Holds when these figures stand in the file.
auto Is(bool isFavorite, int writes)
{
    return [=](const QJsonObject& state) {
        const QJsonObject workspace = Workspace(state);
        // Matching figures don't count while favoriteBusy is set, so the next click comes after
        // the write has ended.
        return workspace["favoriteActive"] == isFavorite && workspace["favoriteWrites"] == writes &&
               !workspace["favoriteBusy"].toBool();
    };
}

TEST(WorkspaceReview, KeepsFavoritesAndToldFailures)
{
    ReviewDriver driver({"--ui-test", "--ui-test-phase3c"});
    driver.Await(
        [](const QJsonObject& state) { return state["account"]["loggedIn"] == true && state["loadedCount"] == 1; });
    const QJsonObject start = driver.Read();
    EXPECT_EQ(start["total"].toInt(), 1);
    EXPECT_TRUE(start["favoriteEnabled"].toBool());
    // The point is 60 right of the table's edge and 20 below its header, on the one row that is
    // loaded.
    driver.ClickAt(start["tableX"].toDouble() + 60,
                   start["tableY"].toDouble() + start["tableHeaderHeight"].toDouble() + 20);
    driver.Await([](const QJsonObject& state) { return Workspace(state)["buttons"].toArray().size() == 3; });
    // Pins the names, types and order of the members.
    EXPECT_EQ(driver.Keys("/phase3c").join(' '),
              "favoriteWrites:number favoriteActive:boolean favoriteBusy:boolean notice:boolean message:text "
              "undo:boolean noticeKind:text buttons:array");
    EXPECT_EQ(driver.Keys("/phase3c/buttons/2").join(' '), "name:text enabled:boolean x:number y:number");

    driver.Click(Workspace(driver.Read())["buttons"].toArray(), "favorite");
    driver.Await(Is(true, 1));
    driver.Press(Qt::Key_F7, Qt::ControlModifier | Qt::ShiftModifier);
    driver.Click(Workspace(driver.Read())["buttons"].toArray(), "favorite");
    // After Ctrl+Shift+F7 the write is counted but fails: the count goes to 2 and the favourite
    // stays. The third write removes it.
    driver.Await(Is(true, 2));
    EXPECT_EQ(Workspace(driver.Read())["noticeKind"], "Error");
    driver.Click(Workspace(driver.Read())["buttons"].toArray(), "favorite");
    driver.Await(Is(false, 3));

    driver.Press(Qt::Key_F8, Qt::ControlModifier | Qt::ShiftModifier);
    driver.Await([](const QJsonObject& state) { return Workspace(state)["noticeKind"] == "Information"; });
    const QJsonObject notice = Workspace(driver.Read());
    EXPECT_EQ(notice["message"], "原创冒烟提示：可继续操作当前工作区。");
    EXPECT_FALSE(notice["undo"].toBool());
    driver.Click(notice["buttons"].toArray(), "dismiss");
    driver.Await([](const QJsonObject& state) { return !Workspace(state)["notice"].toBool(); });
}

}
}
