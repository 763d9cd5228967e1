/*
 * Drives a breadcrumb bar in a real window and reads back what it shows, where clicks lead and
 * where the focus goes. A click calls Visit, which records the key and sets the segments again, so
 * the bar is rebuilt from inside its own click handler. Widths of 900, 400 and 240 bring out the
 * full row, the menu for the middle, and shrunken labels.
 */
#include "desktop/panels/BreadcrumbBar.h"

#include "tests/ui/Hands.h"
#include "ui/Button.h"
#include "ui/Panels.h"
#include "ui/Prompts.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

struct Path
{
    Path(int width, std::vector<BreadcrumbSegment> segments)
        : Segments(std::move(segments)), Shown({.Size = {width, 100}}, new VStack(0, {Bar}))
    {
        Shown.Show();
        Settle();
        Bar->SetSegments(Segments);
        Settle();
    }

    void Visit(const QString& key)
    {
        Visited << key;
        Bar->SetSegments(Segments); // as a view does, while the click is still being handled
    }

    QString Labels() const
    {
        QStringList labels;
        for (const ShownElement& element : ListShown(&Shown)) {
            if (element.Kind == ElementKind::TextBlock)
                labels << element.Text;
        }
        return labels.join('|');
    }

    std::vector<BreadcrumbSegment> Segments;
    QStringList Visited;
    // Must stay declared before Shown, whose initializer already puts the bar into its layout. The
    // second callback merely takes Shown's address when it is called, which is why it may name a
    // later member.
    BreadcrumbBar* Bar = new BreadcrumbBar([this](QString key) { Visit(key); }, [this] { return &Shown; });
    Window Shown;
};

// The first key is empty but not null, and leads somewhere; the third is null, so that segment
// can't be visited. The "&" tests the escaping in menus.
const std::vector<BreadcrumbSegment> Five = {
    {"我的网盘", "", {}},
    {"标准 & 规范", "/a", {}},
    {"没有入口的一层", {}, {}},
    {"城市轨道交通车辆", "/a/b/c", {}},
    {"环境适应性试验", "/a/b/c/d", {}},
};

TEST(BreadcrumbBar, LeadsToEveryPlaceButTheCurrentOne)
{
    Path path(900, Five);
    EXPECT_EQ(path.Labels(), "我的网盘|标准 & 规范|没有入口的一层|城市轨道交通车辆|环境适应性试验");
    for (const BreadcrumbSegment& segment : Five)
        Click(path.Shown, segment.Label);
    EXPECT_EQ(path.Visited, QStringList({"", "/a", "/a/b/c"}));
    const auto* current = static_cast<const Button*>(Find(path.Shown, Five[4].Label));
    EXPECT_FALSE(current->Content()->States() & State::Disabled) << "it doesn't look switched off";
}

TEST(BreadcrumbBar, KeepsTheFocusWhenItChanges)
{
    Path path(900, Five);
    Find(path.Shown, Five[1].Label)->Focus();
    path.Bar->SetSegments(Five);
    Settle();
    EXPECT_TRUE(Find(path.Shown, Five[1].Label)->HasFocus());
    // The focused segment becomes the last one, the current place, which is no link any more. The
    // focus moves to the one before it instead of getting lost.
    path.Bar->SetSegments({Five[0], Five[1]});
    Settle();
    EXPECT_TRUE(Find(path.Shown, Five[0].Label)->HasFocus()) << "the user has gone there, and can go on";
}

TEST(BreadcrumbBar, MovesTheMiddleIntoAMenu)
{
    Path path(900, Five);
    path.Shown.SetSize({400, 100});
    Settle();
    EXPECT_EQ(path.Labels(), "我的网盘|…|城市轨道交通车辆|环境适应性试验");

    PresetAnswers answers;
    // The first menu is dismissed with 0, so nothing is visited; in the second, 1 picks the first
    // entry.
    answers.Menus = {0, 1};
    Click(path.Shown, "…");
    EXPECT_TRUE(path.Visited.isEmpty());
    Click(path.Shown, "…");
    EXPECT_EQ(path.Visited, QStringList("/a"));
    // Two segments are hidden, but the one without a key gets no entry. The "&" is doubled because
    // a Qt menu would take a single one for a shortcut mark.
    EXPECT_EQ(answers.Asked, QStringList({"标准 && 规范", "标准 && 规范"}));
}

TEST(BreadcrumbBar, ThreeSegmentsShrink)
{
    const Path path(240, {Five[0], Five[3], Five[4]});
    EXPECT_EQ(path.Labels(), "我的网盘|城市轨道交通车辆|环境适应性试验");
    const Element* last = Find(path.Shown, Five[4].Label);
    EXPECT_LE(last->BoxInWindow().right(), 240);
    // The caller owns the new tooltip. It has the full label, which the shrunken segment may have
    // cut off.
    const std::unique_ptr<Element> toolTip(last->CreateToolTip());
    ASSERT_TRUE(toolTip);
    EXPECT_EQ(toolTip->ShownText(), Five[4].Label);
}

}
}
