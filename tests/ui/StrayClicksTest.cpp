/*
 * Clicks on one fixed spot of a small window while what lies there changes, and checks which
 * clicks still count. Desk holds that spot: Put exchanges the content, Click sends the next press
 * a chosen number of milliseconds after the last one, and Scroll moves a list along beneath it.
 * Time is QTest's simulated mouse clock, a global that runs on from test to test, so the gaps
 * don't depend on how fast the tests run. A gap of 2000 stands for a fresh click that belongs to
 * nothing before it.
 */
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <QMenu>
#include <QTest>

#include <gtest/gtest.h>

using namespace Quillmere;

namespace {

/// A window with one thing to click on, and a hand that stays there.
struct Desk : Window
{
    Desk() : Window({.Size = {200, 100}}, new Border({}))
    {
        Show();
        Settle();
        // The clock outlives each desk, so this gap keeps the first click here from pairing up
        // with the last one on an earlier desk.
        QTest::lastMouseTimestamp += 2000;
    }

    void Put(Element* element)
    {
        static_cast<Border*>(Content())->SetContent(element);
        Settle();
    }
    void Click(int later)
    {
        // QTest moves its clock on by the double-click interval after each release, to keep clicks
        // apart. Taking that off again leaves the wanted gap: with an interval of 500, Click(200)
        // adds -300, and the press comes 200 after the last release.
        QTest::lastMouseTimestamp += later - QTest::mouseDoubleClickInterval;
        QTest::mouseClick(windowHandle(), Qt::LeftButton, {}, {100, 50});
        Settle();
    }
    /// Scrolls by one row.
    void Scroll(ListView* list)
    {
        const QPointF place(100, 50);
        // A delta of -120 is one notch of the wheel downwards. The event only shows the window
        // that the user scrolls; the list itself is moved by the ScrollTo below, by one page,
        // which is one row where rows are as high as the desk.
        QWheelEvent wheel(place, mapToGlobal(place), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(windowHandle(), &wheel); // Qt takes it no further than what lies there
        list->ScrollTo(list->Offset() + list->height());
        Settle();
    }
};

}

TEST(StrayClicks, ReachNoButtonThatHasComeSince)
{
    struct Case
    {
        bool IsOneClick;
        std::vector<int> Clicks; // ms after the one before
        int Deleted;
    };
    // A plain button takes a click after 600 but not after 200; a OneClickButton needs more than
    // 600, and 1100 will do. 200 and then 900 delete nothing, though they add up to 1100 as well,
    // while 600 and 600 do. In the last case the two quick clicks after the deletion add no second
    // one.
    for (const Case& one :
         {Case{false, {200}, 0}, Case{false, {600}, 1}, Case{true, {600}, 0}, Case{true, {1100}, 1},
          Case{true, {200, 900}, 0}, Case{true, {600, 600}, 1}, Case{true, {600, 1100, 200, 200}, 1}}) {
        Desk desk;
        int deleted = 0;
        const auto count = [&] { deleted++; };
        desk.Put(new Button(
            "取消", [&] { desk.Put(one.IsOneClick ? new OneClickButton("删除", count) : new Button("删除", count)); }));
        desk.Click(2000);
        for (const int later : one.Clicks)
            desk.Click(later);
        EXPECT_EQ(deleted, one.Deleted) << one.Clicks[0];
    }
}

TEST(StrayClicks, ReachWhatStillStandsThere)
{
    Desk desk;
    int pages = 0;
    auto* next = new Button("下一页", [&] { pages++; });
    desk.Put(next);
    for (int i = 0; i < 3; i++)
        desk.Click(100);
    EXPECT_EQ(pages, 3);
    // The button stays in its place, but from here on it has to treat a quick click like one on a
    // newcomer.
    next->ForgetInput();
    desk.Click(100);
    EXPECT_EQ(pages, 3) << "it does something else now";
}

TEST(StrayClicks, OpenNothingInAFolderThatHasJustOpened)
{
    Desk desk;
    ListItems<QString> files;
    files.Set({"文件夹"});
    QStringList opened;
    auto* list = new GridView(files, {.Row = 100});
    list->SetColumns({{.Cell = TextCell<QString>([](const QString& name) { return name; })}});
    list->DoubleClick += [&](int row) {
        // The name has to be read before Set replaces the rows.
        opened << files[row];
        files.Set({"文件"});
    };
    desk.Put(list);
    // The second click completes the double-click that opens the folder. The three that follow at
    // the same pace must not open the file that now lies in its row.
    for (const int later : {2000, 100, 100, 100, 100})
        desk.Click(later);
    EXPECT_EQ(opened, QStringList("文件夹"));
    for (const int later : {600, 100})
        desk.Click(later);
    EXPECT_EQ(opened, QStringList({"文件夹", "文件"}));
}

TEST(StrayClicks, HoldUpNobodyWhoHasScrolled)
{
    Desk desk;
    ListItems<int> documents;
    documents.Set({0, 1, 2});
    std::vector<int> kept;
    std::vector<int> opened;
    auto* list = new GridView(documents, {.Row = 100});
    list->DoubleClick += [&](int row) { opened.push_back(row); };
    desk.Put(list);
    const auto clickDownTheList = [&](const auto& cell) {
        list->SetColumns({{.Cell = cell}});
        list->ScrollTo(0);
        // Rows are as high as the desk, so the three clicks hit rows 0, 1 and 2. They are only 150
        // apart and on the same spot, yet each means another row: each button must answer, and no
        // two clicks may make a double-click.
        for (const int later : {2000, 150, 150}) {
            desk.Click(later);
            desk.Scroll(list);
        }
    };
    clickDownTheList([&](Bound<int> document) {
        return ListCell{new OneClickButton("收藏", [=, &kept] { kept.push_back(*document); }), [] {}};
    });
    EXPECT_EQ(kept, std::vector({0, 1, 2}));
    clickDownTheList(TextCell<int>([](int document) { return QString::number(document); }));
    EXPECT_EQ(documents.Selected(), std::vector({2}));
    EXPECT_TRUE(opened.empty()) << "each was clicked once";
}

TEST(StrayClicks, ReachWhatStandsBesideAnOpenList)
{
    Desk desk;
    auto* box = new ComboBox({"全部状态"});
    auto* open = new ComboBox({"全部行业"});
    desk.Put(new Rows("*,20", {box, open}));
    open->Open();
    // The upper row takes what the 20 pixels of the lower one leave, so the click at height 50
    // hits box. That one click has to close the other list and open this one.
    desk.Click(2000);
    EXPECT_FALSE(open->IsOpen());
    EXPECT_TRUE(box->IsOpen());
    desk.Click(200);
    EXPECT_TRUE(box->IsOpen()) << "a double-click opens it, too";
    Press(Qt::Key_Down);
    for (const int later : {2000, 200}) {
        desk.Click(later);
        EXPECT_FALSE(box->IsOpen()) << "and closes it";
    }
}

TEST(StrayClicks, ReachNothingThatAnotherWindowCovers)
{
    Desk desk;
    auto* box = new ComboBox({"全部状态"});
    auto* open = new ComboBox({"全部行业"});
    desk.Put(new Rows("*,20", {box, open}));
    (new Window({.Size = {200, 100}, .Owner = &desk}))->Show();
    Settle();
    open->Open();
    // The click goes to the desk's own window handle although the second window lies above it. It
    // may close the open list, but must not go on to the box below.
    desk.Click(2000);
    EXPECT_FALSE(open->IsOpen());
    EXPECT_FALSE(box->IsOpen());
}

TEST(StrayClicks, ReachNothingBelowAListThatClosesMeanwhile)
{
    Desk desk;
    auto* box = new ComboBox({"全部状态"});
    desk.Put(new Rows("20,*", {box, new Border({})}));
    int presses = 0;
    desk.PreviewRightButton += [&](RightButton&) { presses++; };
    box->Open();
    // Fetched while the list is open, since after Escape there is no active popup to ask.
    QWindow* const list = QApplication::activePopupWidget()->windowHandle();
    QTest::mouseClick(list, Qt::RightButton, {}, {20, 20});
    Press(Qt::Key_Escape);
    // Takes back what QTest added after the last release, so that the next press counts as part of
    // a double-click.
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
    QTest::mouseClick(list, Qt::RightButton, {}, {20, 20}); // the double-click's second one, which was on its way
    EXPECT_EQ(presses, 0);
}

TEST(StrayClicks, HoldUpNobodyWhoHasClosedAMenu)
{
    Desk desk;
    int clicks = 0;
    desk.Put(new OneClickButton("上传", [&] { clicks++; }));
    QMenu menu;
    menu.addAction("打开");
    Press(Qt::Key_Menu);
    menu.popup(desk.mapToGlobal(QPoint(150, 90)));
    desk.Click(2000);
    EXPECT_FALSE(menu.isVisible());
    // The first click falls beside the menu and closes it. Both together press the button once, so
    // the wait that a OneClickButton asks for doesn't apply here.
    desk.Click(200);
    EXPECT_EQ(clicks, 1);
}

TEST(StrayClicks, LeaveAMenuClosedThatADoubleClickOnItsButtonCloses)
{
    Desk desk;
    QMenu menu;
    menu.addAction("打开");
    desk.Put(new Button("更多", [&] { menu.popup(desk.mapToGlobal(QPoint(150, 90))); }));
    // In the first round the click opens the menu and its quick second leaves it open. In the
    // second round the click closes it, and the quick second must not open it again.
    for (const bool isOpen : {true, false}) {
        desk.Click(2000);
        desk.Click(200);
        EXPECT_EQ(menu.isVisible(), isOpen);
    }
}

TEST(StrayClicks, GoDownFoldersAsQuicklyAsPeopleDo)
{
    Desk desk;
    ListItems<int> folders;
    folders.Set({1});
    auto* list = new GridView(folders, {.Row = 100});
    list->SetColumns({{.Cell = TextCell<int>([](int level) { return QString::number(level); })}});
    list->DoubleClick += [&](int) { folders.Set({folders[0] + 1}); };
    desk.Put(list);
    // Four double-clicks, the slowest with 200 between its halves and just 300 between one and the
    // next. Each raises the level by one, from 1 to 5.
    for (const int later : {2000, 80, 300, 80, 300, 200, 300, 80})
        desk.Click(later);
    EXPECT_EQ(folders[0], 5);
}

TEST(StrayClicks, LeaveTheKeyboardWhereItIs)
{
    Desk desk;
    auto* cancel = new Button("取消");
    desk.Put(new Button("删除…", [&] {
        desk.Put(new Rows("*,20", {new Button("删除"), cancel}));
        cancel->FocusVisibly();
    }));
    desk.Click(2000);
    // This click lands on the new delete button, which fills the place of the old one. It must not
    // even move the focus there.
    desk.Click(200);
    EXPECT_TRUE(cancel->States() & State::Focused);
}
