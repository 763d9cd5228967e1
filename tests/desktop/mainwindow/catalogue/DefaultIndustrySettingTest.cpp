/*
 * Checks that the setting, given no categories, loads them itself, offers a retry after each
 * failure and still shows the saved industry in the end.
 */
#include "desktop/mainwindow/catalogue/DefaultIndustrySetting.h"

#include "tests/desktop/mainwindow/FrameFixture.h"
#include "ui/ComboBox.h"

namespace Quillmere {
namespace {

using DefaultIndustrySettingTest = FrameFixture;

TEST_F(DefaultIndustrySettingTest, AsksForTheIndustriesThatNobodyKnowsYet)
{
    State.Settings.DefaultIndustryId = 2;
    State.Settings.DefaultClassificationId = 201;
    // One fault for the first load and one for the first retry, so the third attempt succeeds.
    for (int i = 0; i < 2; i++)
        Service->FailNext({.Path = "categories"});
    Frame.SetContent(new DefaultIndustrySetting(State, List<Category>::Empty()));
    const auto shown = [this] { return Describe(ListShown(&Frame)); };
    const auto hasFailed = [=] { return shown().contains("暂时无法加载分类目录，已保存的默认分类会保留。"); };
    Await(hasFailed);
    Click(Frame, "重试加载分类");
    Await(hasFailed);
    Press(Qt::Key_Space); // where the focus is
    Await([=] { return shown().contains("默认行业"); });
    EXPECT_FALSE(shown().contains("全部"));
    auto* industry = static_cast<ComboBox*>(Find(Frame, "公路与桥梁"));
    industry->Select(1);
    EXPECT_EQ(State.Settings.DefaultIndustryId, 1);
    // The saved classification was chosen under industry 2, so choosing another industry sets it
    // back to 0.
    EXPECT_EQ(State.Settings.DefaultClassificationId, 0);
}

}
}
