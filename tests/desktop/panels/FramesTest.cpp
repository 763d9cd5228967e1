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
    Click(window, "资料库");
    EXPECT_EQ(item->Title(), "全部资料");
    EXPECT_EQ(item->ToolTipText(), "");
    item->Apply(true, true);
    Settle();
    EXPECT_EQ(item->ToolTipText(), "资料库");
    EXPECT_FALSE(Describe(ListShown(&window)).contains("TextBlock"));
    Click(item);
    EXPECT_EQ(clicks, 2);
}

TEST(SettingsPanel, ShowsOneTabAtATime)
{
    QStringList filled;
    int backs = 0;
    auto* panel = new SettingsPanel(
        [&](int tab, StackPanel& content) {
            filled << QString::number(tab);
            content.Add(SettingsPanel::Label("内容 " + QString::number(tab)));
        },
        [&] { backs++; });
    Window window({.Size = {700, 500}}, panel);
    window.Show();
    Settle();
    Click(window, "下载位置");
    EXPECT_TRUE(Find(window, "设置新下载任务的保存位置。"));
    EXPECT_TRUE(Find(window, "内容 2"));
    EXPECT_FALSE(Describe(ListShown(&window)).contains("内容 0"));
    panel->ShowTab(6);
    panel->ShowTab(-1);
    EXPECT_EQ(filled, QStringList({"0", "2"}));
    EXPECT_EQ(panel->CurrentTab(), SettingsPanel::Downloads);
    Click(window, "返回工作区");
    EXPECT_EQ(backs, 1);
}

}
}
