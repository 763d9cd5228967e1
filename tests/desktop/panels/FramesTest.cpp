/*
 * Checks two frames around the workspace: a navigation item that trades its text for a tooltip
 * when it collapses, and a settings panel that shows the contents of one tab, each added by a
 * callback.
 */
#include "desktop/panels/NavigationPane.h"
#include "desktop/panels/SettingsPanel.h"
#include "tests/ui/Hands.h"
#include "ui/Window.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(NavigationItem, CollapsesToItsIcon)
{
    int clicks = 0;
    auto* item = new NavigationItem("全部资料", [&] { clicks++; });
    Window window({.Size = {160, 100}}, new VStack(0, {item}));
    window.Show();
    Settle();
    // The item shows another text than its title, and is found by the shown one.
    Click(window, "资料库");
    EXPECT_EQ(item->Title(), "全部资料");
    EXPECT_EQ(item->ToolTipText(), "");
    item->Apply(true, true);
    Settle();
    EXPECT_EQ(item->ToolTipText(), "资料库");
    EXPECT_FALSE(Describe(ListShown(&window)).contains("TextBlock"));
    // Collapsed, it has no text to be found by, so it is clicked directly.
    Click(item);
    EXPECT_EQ(clicks, 2);
}

TEST(SettingsPanel, ShowsOneTabAtATime)
{
    SettingsContents contents;
    // Downloads comes first and twice, with General in between: the panel still opens with
    // General, and both parts for Downloads end up on one tab.
    for (const auto& [tab, text] :
         {std::pair(SettingsTab::Downloads, "甲"), {SettingsTab::General, "乙"}, {SettingsTab::Downloads, "丙"}})
        contents.Add(tab, [text](StackPanel& content) { content.Add(SettingsPanel::Label(text)); });
    int backs = 0;
    auto* panel = new SettingsPanel(contents, [&] { backs++; });
    Window window({.Size = {700, 500}}, panel);
    window.Show();
    Settle();
    EXPECT_TRUE(Find(window, "乙"));
    Click(window, "下载位置");
    for (const char* text : {"设置新下载任务的保存位置。", "甲", "丙"})
        EXPECT_TRUE(Find(window, text));
    panel->ShowTab(SettingsTab::Privacy);
    EXPECT_EQ(panel->CurrentTab(), SettingsTab::Downloads) << "the other has no content";
    const QString shown = Describe(ListShown(&window));
    EXPECT_FALSE(shown.contains("乙") || shown.contains("隐私与安全"));
    Click(window, "返回工作区");
    EXPECT_EQ(backs, 1);
}

}
}
