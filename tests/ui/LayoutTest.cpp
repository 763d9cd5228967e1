/*
 * Checks where panels, text and the scroll viewer put their elements, in pixels. Most tests build
 * a tree, hand its root to a Host, which shows it at a fixed size and lets the layout finish, and
 * then read the geometry. Whoever changes the tree afterwards has to call Settle before reading
 * again, as the new layout comes through the event loop.
 */
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <gtest/gtest.h>

using namespace Quillmere;

namespace {

/// A window of this size around one element.
struct Host : QWidget
{
    Host(Element* root, QSize size)
    {
        // The host becomes the parent and so the owner: tests create their trees with new and
        // leave the deletion to it.
        resize(size);
        root->setParent(this);
        root->resize(size);
        show();
        Settle();
    }
};

Border* Box(int width, int height = 10)
{
    return new Border({.Size = {width, height}});
}

std::vector<int> Widths(const Panel& panel)
{
    std::vector<int> widths;
    for (const Element* child : panel.Children())
        widths.push_back(child->width());
    return widths;
}

std::vector<int> Lefts(const Panel& panel)
{
    std::vector<int> lefts;
    for (const Element* child : panel.Children())
        lefts.push_back(child->x());
    return lefts;
}

}

TEST(Layout, TracksShareTheRoom)
{
    struct Case
    {
        const char* Tracks;
        std::vector<int> Widths;
    };
    // Room for 300 beside two gaps of 10.
    const std::vector<Case> cases = {
        {"*,*,*", {100, 100, 100}},       {"3*,2*,*", {150, 100, 50}},    {"44,auto,*", {44, 60, 196}},
        {"*,auto,auto", {180, 60, 60}},   {"*>=200,*,2*", {200, 33, 67}}, {"7*,7*,7*", {100, 100, 100}},
        {"auto,auto,auto", {60, 60, 60}}, {"0,*,0", {0, 300, 0}},
    };
    // A minimum is served before the shares: in "*>=200,*,2*" the first track gets 200, and the
    // 100 left are split 1 to 2 into 33 and 67.
    for (const Case& test : cases) {
        auto* grid = new Columns(test.Tracks, {.Spacing = 10});
        // The outer border has no size of its own and fills its track, so its width is the
        // track's. The inner box would stay 60 wide in any track.
        for (int i = 0; i < 3; i++)
            grid->Add(new Border({}, Box(60)));
        const Host host(grid, {320, 40});
        EXPECT_EQ(Widths(*grid), test.Widths) << test.Tracks;
    }
}

TEST(Layout, HiddenChildrenTakeNeitherRoomNorSpacing)
{
    for (Panel* panel :
         std::initializer_list<Panel*>{new HStack(10), new Columns("auto,auto,auto,*", {.Spacing = 10})}) {
        for (int i = 0; i < 3; i++)
            panel->Add(Box(50));
        const Host host(panel, {400, 20});
        EXPECT_EQ(Lefts(*panel), (std::vector{0, 60, 120}));
        panel->Children()[1]->Show(false);
        Settle();
        EXPECT_EQ(panel->Children()[2]->x(), 60);
        // The indices move up: the hidden second child is now number 0 and the third is number 1,
        // which therefore starts at 0 until the hidden one is shown again.
        delete panel->Children()[0];
        Settle();
        EXPECT_EQ(panel->Children()[1]->x(), 0) << "deleted children leave no gap";
        panel->Children()[0]->Show(true);
        Settle();
        EXPECT_EQ(panel->Children()[1]->x(), 60);
    }
}

TEST(Layout, LongTextGivesWayToTheButtonBesideIt)
{
    auto* text = new TextBlock(QString("很长的文字").repeated(40), {.Wrap = true});
    auto* button = new Button("下载");
    auto* below = new TextBlock("下一行");
    auto* columns = new Columns("auto,auto", {.Spacing = 8}, {text, button});
    const Host host(new VStack(0, {columns, below}), {400, 600});

    EXPECT_FALSE(text->IsCut());
    EXPECT_EQ(button->width(), button->Measure({Unlimited, Unlimited}).width());
    EXPECT_LE(button->geometry().right(), 400);
    EXPECT_EQ(below->y(), columns->height());
    const int before = below->y();
    text->SetText("短");
    Settle();
    EXPECT_LT(below->y(), before) << "the rows close up when the text gets shorter";
}

TEST(Layout, TextSaysWhetherItIsCut)
{
    auto* text = new TextBlock("标准文库");
    const int width = text->Measure({Unlimited, Unlimited}).width();
    // The slot of 500 is wider than either width, so only the set Width decides: the measured one
    // just fits, one pixel less cuts.
    for (const auto& [room, isCut] : {std::pair{width, false}, {width - 1, true}}) {
        text->Set({.Width = room, .H = Align::Left});
        text->Arrange({0, 0, 500, 20});
        EXPECT_EQ(text->IsCut(), isCut) << room;
    }
    delete text;
}

TEST(Layout, NoTextCanBeTurnedRound)
{
    // U+202E and U+2067 make the text after them run from right to left, so that "fdp.exe" would
    // read as "exe.pdf". Both the constructor and SetText have to drop them.
    TextBlock name("\u202Efdp.desktop");
    EXPECT_EQ(name.Text(), "fdp.desktop");
    name.SetText("\u2067fdp.exe");
    EXPECT_EQ(name.Text(), "fdp.exe");
}

TEST(Layout, CellsHoldSeveralAndSpanAndMove)
{
    auto* over = new Border({.ColumnSpan = 2});
    auto* under = new Border({.Column = 1, .Margin = {5, 0}});
    auto* grid = new Grid("100,*", "20,*", {.Spacing = 10}, {over, under});
    const Host host(grid, {310, 100});
    // The second column starts at 100 + 10 and is 200 wide; the margin of 5 on both sides leaves
    // 115 and 190. The spanning border takes the gap as well.
    EXPECT_EQ(over->geometry(), QRect(0, 0, 310, 20));
    EXPECT_EQ(under->geometry(), QRect(115, 0, 190, 20));

    grid->SetColumns("44,*");
    under->Set({.Row = 1});
    Settle();
    // Now x is 44 + 10 + 5 = 59 and the width 310 - 54 - 10 = 246, while the second row starts at
    // 20 + 10.
    EXPECT_EQ(under->geometry(), QRect(59, 30, 246, 70));
}

TEST(Layout, StarsInACentredGridKeepTheirShares)
{
    auto* grid = new Columns("2*,*", {.H = Center}, {new Border({}, Box(40)), new Border({}, Box(50))});
    const Host host(new Rows("*", {grid}), {400, 20});
    // The second box needs 50 for one share, the first only 20, so a share is 50 and the grid 150
    // wide: (400 - 150) / 2 = 125.
    EXPECT_EQ(grid->geometry().x(), 125);
    EXPECT_EQ(Widths(*grid), (std::vector{100, 50}));
}

TEST(Layout, ScrollViewerShowsWhatIsAskedFor)
{
    auto* list = new VStack({.Margin = {0, 24, 0, 0}});
    for (int i = 0; i < 50; i++)
        list->Add(Box(20, 20));
    auto* viewer = new ScrollViewer(list);
    const Host host(viewer, {200, 100});
    EXPECT_LT(viewer->ViewportSize().width(), 200);
    viewer->BringIntoView(list->Children()[20], 10);
    // Scrolling down goes just far enough: the child's lower edge at 444 and 10 of margin meet the
    // bottom of the 100 high view, at offset 354.
    EXPECT_EQ(viewer->Offset(), 24 + 20 * 20 + 20 + 10 - 100);
    viewer->BringIntoView(list->Children()[10], 10, 15);
    // Scrolling up aligns the upper edge instead: 224, less the margin of 10 and the 15 asked for
    // above it, gives 199.
    EXPECT_EQ(viewer->Offset(), 24 + 10 * 20 - 15 - 10);
    // Three boxes and the margin are 84 high and fit, so the offset must return to 0 and the bar
    // must give its width back.
    while (list->Children().size() > 3)
        delete list->Children().back();
    Settle();
    EXPECT_EQ(viewer->Offset(), 0);
    EXPECT_EQ(viewer->ViewportSize(), QSize(200, 100));
}
