/*
 * Drives a list in a real window with mouse and keys and checks what it binds, selects, sorts,
 * focuses and paints. Each test makes its own FilesWindow, whose Files hold the items, their order
 * and the selection, while the grid view, and in one test a tile view beside it, only shows them.
 * Rows are reused for other items when the list scrolls, so many tests ask whether something begun
 * on one item stays with it. Input goes through the window, and its effects are read from Files,
 * from the focus or from the counters that the cells fill.
 */
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <QAccessible>
#include <QApplication>
#include <QScreen>
#include <QTest>

#include <gtest/gtest.h>

using namespace Quillmere;

namespace {

struct File
{
    QString Name;
    int Size;
};

// The sizes run 0 7 4 1 8 5 2 9 6 3 and then repeat, so sorting by size changes the order, and
// lists of more than ten have equal sizes.
std::vector<File> MakeFiles(int count)
{
    std::vector<File> files;
    for (int i = 0; i < count; i++)
        files.push_back({QStringLiteral("文件 %1").arg(i), i * 7 % 10});
    return files;
}

using Selection = std::vector<int>;

/// 300 × 232: five rows of 40 below the header.
struct FilesWindow : Window
{
    // Keys go to the active window's focused widget, so the window is shown, activated and settled
    // before the list takes the focus. Tests can press keys right away.
    explicit FilesWindow(int count = 100, SelectionMode mode = SelectionMode::Extended)
        : Window({.Size = {300, 300}}), Files(mode)
    {
        Files.Set(MakeFiles(count));
        List = new GridView(Files, {.Row = 40, .Header = 32});
        SetColumns();
        SetContent(new Rows("232,34,34", {List, new Button("前"), new Button("后")}));
        Show();
        activateWindow();
        Settle();
        List->setFocus();
    }

    // Also called by tests to replace the columns of a living list. That drops the sorting and
    // makes new cells, whose buttons are added to Buttons behind the earlier ones. Only the size
    // column has a Less, so only its caption sorts.
    void SetColumns()
    {
        List->SetColumns({{.Header = "名称", .Cell = TextCell<File>([this](const File& file) {
                                                 // Counts how often a name is put into a row, which
                                                 // is how tests see the work that scrolling or an
                                                 // update causes.
                                                 Binds++;
                                                 return file.Name;
                                             })},
                          {.Header = "大小",
                           .Width = "60",
                           .Less = [](const File& a, const File& b) { return a.Size < b.Size; },
                           .Cell = TextCell<File>([](const File& file) { return QString::number(file.Size); })},
                          {.Width = "60", .Cell = [this](Bound<File> file) {
                               // The button is made once for a row and then serves many items. It
                               // asks for the name when clicked, so it opens the item that the row
                               // holds by then; the function returned beside it renews the tool
                               // tip for each new item.
                               auto* open = new Button("开", [=, this] { Opened << file->Name; }, {.Padding = 0});
                               Buttons.push_back(open);
                               return ListCell{open, [=] { open->Set({.ToolTip = "打开" + file->Name}); }};
                           }}});
    }

    // The last column is 60 wide and ends at the scroll bar. The row's middle plus 110 falls into
    // it, as a bar of less than 80 moves the middle by only half its width.
    QPoint ButtonAt(int row) const { return List->BoxOf(row).center() + QPoint(110, 0); }
    // Takes one of QTest's mouse functions and sends it to the window, not to a widget, so that Qt
    // finds the target itself and covered elements get nothing. The list begins at the window's
    // corner, so its coordinates serve as the window's.
    void Mouse(void (*act)(QWindow*, Qt::MouseButton, Qt::KeyboardModifiers, QPoint, int), QPoint at,
               Qt::KeyboardModifiers modifiers = {})
    {
        act(windowHandle(), Qt::LeftButton, modifiers, at, -1);
        Settle();
    }

    ListItems<File> Files;
    GridView<File>* List;
    QStringList Opened;
    std::vector<Button*> Buttons;
    int Binds = 0;
};

}

TEST(List, BindsOnlyRowsThatComeIntoSight)
{
    FilesWindow window(20'000);
    // Five rows fit and a sixth shows when the offset cuts one, which leaves one to spare. The
    // number of items must not matter.
    EXPECT_LE(window.Buttons.size(), 7u);
    window.Binds = 0;
    window.List->ScrollTo(120);
    // 120 is three rows: two of the five stay in sight and keep their binding, and only the three
    // that enter are bound.
    EXPECT_EQ(window.Binds, 3);
    window.List->ScrollTo(15'000 * 40);
    EXPECT_LE(window.Binds, 10);
    // The header is 32 high, so y = 33 lies in the topmost row, and 15'000 * 40 puts exactly that
    // item there.
    EXPECT_EQ(window.List->IndexAt({10, 33}), 15'000);
    EXPECT_LE(window.Buttons.size(), 7u);
    window.Mouse(QTest::mouseClick, window.ButtonAt(15'001));
    EXPECT_EQ(window.Opened, QStringList("文件 15001"));
    window.Binds = 0;
    window.Files.Update(15'001, {"新名", 3});
    // News about one item binds its row alone, not the others in sight.
    EXPECT_EQ(window.Binds, 1);
}

TEST(List, TextsOfOtherItemsDontLayOutTheWindow)
{
    struct Counter : QObject
    {
        int Layouts = 0;
        bool eventFilter(QObject*, QEvent* event) override
        {
            // Only counts; returning false lets the content handle the event as usual.
            Layouts += event->type() == QEvent::LayoutRequest;
            return false;
        }
    } counter;
    FilesWindow window;
    window.Content()->installEventFilter(&counter);
    // 50 rows further, so all rows in sight get other texts. If a new text asked for a layout as
    // it does elsewhere, each scroll would lay out the window.
    window.List->ScrollTo(2000);
    Settle();
    EXPECT_EQ(counter.Layouts, 0);
}

TEST(List, NothingBegunInARowActsOnTheNextItemThere)
{
    const auto scroll = [](FilesWindow& window) { window.List->ScrollTo(2000); };
    // The names in the new listing are the same, but Set takes them as other items. Renew, which
    // compares by a key, is the way to keep what was begun.
    const auto replace = [](FilesWindow& window) { window.Files.Set(MakeFiles(50)); };
    // File 1 has size 7, and row 1 then holds one of the ten files of size 9.
    const auto sort = [](FilesWindow& window) { window.List->Sort(1, SortDirection::Descending); };
    for (const std::function<void(FilesWindow&)>& change :
         {std::function<void(FilesWindow&)>(scroll), {replace}, {sort}}) {
        FilesWindow pressed;
        const QPoint at = pressed.ButtonAt(1);
        pressed.Mouse(QTest::mousePress, at);
        change(pressed);
        pressed.Mouse(QTest::mouseRelease, at);
        EXPECT_TRUE(pressed.Opened.isEmpty()) << "a press on one item, released on another";

        FilesWindow focused;
        // With row 0 current, Tab goes from the list into that row's button. The change then takes
        // the item away from under the focus, and Space would open the wrong file if the button
        // kept it.
        focused.Files.Select({0});
        Press(Qt::Key_Tab);
        EXPECT_FALSE(focused.List->hasFocus());
        change(focused);
        EXPECT_TRUE(focused.List->hasFocus()) << "the focus stays with the list";
        Press(Qt::Key_Space);
        EXPECT_TRUE(focused.Opened.isEmpty());

        FilesWindow disabled;
        disabled.Files.Select({0});
        Press(Qt::Key_Tab);
        auto* button = dynamic_cast<Button*>(QApplication::focusWidget());
        ASSERT_TRUE(button);
        // A disabled button can't keep the focus. Enabling it again may bring the focus back, but
        // not once its row has been given to another item in between.
        button->Enable(false);
        change(disabled);
        button->Enable(true);
        EXPECT_FALSE(button->hasFocus()) << "a focus that comes back, but to another item";
    }
}

TEST(List, NewsAboutAnItemLeaveTheUsersPressAlone)
{
    FilesWindow window;
    window.Mouse(QTest::mousePress, window.ButtonAt(1));
    window.Files.Update(1, {"新名", 3});
    window.Files.Append(MakeFiles(3));
    window.Mouse(QTest::mouseRelease, window.ButtonAt(1));
    // The press survives, as row 1 still shows the same item. The new name is reported because the
    // button reads it at the click.
    EXPECT_EQ(window.Opened, QStringList("新名"));
}

TEST(List, KeepsItsPlaceWhenReadAnew)
{
    struct Case
    {
        const char* Left; // of 01234, which are sorted as 03214
        Selection Selected;
        int Current;
    };
    // Rows 2 and 1 of 03214 are files 2 and 3, with 3 current. Without file 0 the order is 3214,
    // so they move to rows 1 and 0. Without file 3 the current row stays number 1, or the last one
    // if fewer are left, and is -1 in an empty list.
    for (const Case& one : {Case{"01234", {2, 1}, 1},
                            {"1234", {1, 0}, 0},
                            {"4210", {1}, 1},
                            {"140", {}, 1},
                            {"0", {}, 0},
                            {"", {}, -1}}) {
        FilesWindow window(5);
        Click(window, "大小");
        window.Files.Select({2, 1});
        int told = 0;
        window.Files.SelectionChanged += [&] { told++; };
        std::vector<File> files = MakeFiles(5);
        // The last character of a name is its digit, which decides whether the file stays.
        std::erase_if(files, [&](const File& file) { return !QString(one.Left).contains(file.Name.back()); });
        // The name is the key by which old and new items are matched; the selection follows it
        // even though the rows are sorted by size.
        window.Files.Renew(files, &File::Name);
        EXPECT_EQ(window.Files.Selected(), one.Selected) << one.Left;
        EXPECT_EQ(window.Files.Current(), one.Current) << one.Left;
        // Listeners are told exactly once for each renewal, also when the same rows stay selected.
        EXPECT_EQ(told, 1) << one.Left;
    }

    FilesWindow pressed;
    pressed.Mouse(QTest::mousePress, pressed.ButtonAt(1));
    pressed.Files.Renew(MakeFiles(110), &File::Name);
    pressed.Mouse(QTest::mouseRelease, pressed.ButtonAt(1));
    EXPECT_EQ(pressed.Opened, QStringList("文件 1")) << "the same files stand there";
}

TEST(List, ClicksMayReplaceWhatWasClicked)
{
    FilesWindow window;
    // Runs after the button's own handler and replaces the columns, and with them the clicked
    // button, while its click is still being handled. The next line does the same to the caption.
    window.Buttons[0]->Click += [&] { window.SetColumns(); };
    window.List->SortChanged += [&] { window.SetColumns(); };
    Click(window.Buttons[0]);
    Click(window, "大小");
    EXPECT_EQ(window.Opened.size(), 1);
    // The click did sort, but the handler replaced the columns, which ends any sorting.
    EXPECT_EQ(window.List->SortedColumn(), -1);
}

TEST(List, ColumnsMayBeReplacedWhileTheKeyboardIsInThem)
{
    FilesWindow window;
    window.Files.Select({2});
    // From the list, Tab leads into the button of row 2 and Shift+Tab to the caption that sorts.
    // Both vanish with their columns, and the list has to take the focus over.
    for (const auto& [key, modifiers] :
         {std::pair(Qt::Key_Tab, Qt::NoModifier), {Qt::Key_Backtab, Qt::ShiftModifier}}) {
        Press(key, modifiers);
        EXPECT_FALSE(window.List->hasFocus()) << "a row's button, then a caption";
        window.SetColumns();
        EXPECT_TRUE(window.List->hasFocus());
        Settle();
    }
}

TEST(List, HoverFollowsTheRowsBelowAPointerAtRest)
{
    FilesWindow window;
    const QPoint at = window.ButtonAt(1);
    // Nothing moves the pointer after this until the last step, so changes in between come from
    // scrolling alone.
    QCursor::setPos(window.mapToGlobal(at));
    PointAt(window, at);
    // The tool tip names the item that the button is bound to, so the result shows both that
    // something is hovered and for which file.
    const auto hovered = [&] {
        QStringList texts;
        for (const ShownElement& element : ListShown(window.List)) {
            if (element.Kind == ElementKind::Button && element.Source->underMouse())
                texts << element.Source->Own().ToolTip;
            if (element.Kind == ElementKind::GridRow && element.Source->underMouse())
                texts << "行";
        }
        return texts;
    };
    EXPECT_EQ(hovered(), QStringList({"行", "打开文件 1"}));
    window.List->ScrollTo(80);
    // 80 is two rows, so the place where file 1 stood now shows file 3. Row and button must both
    // learn of it without a mouse event.
    EXPECT_EQ(hovered(), QStringList({"行", "打开文件 3"}));
    window.List->ScrollTo(40);
    EXPECT_EQ(hovered(), QStringList({"行", "打开文件 2"}));
    PointAt(window, {10, 10});
    EXPECT_EQ(hovered(), QStringList()) << "the pointer has left for the header";
}

TEST(List, ScrollingMovesPicturesThatEqualFreshOnes)
{
    FilesWindow window;
    window.Files.Select({2});
    // Short ways, up and down, leave part of the old picture usable, also with rows cut at the
    // edge; 3000 leaves none of it.
    for (const int offset : {7, 50, 133, 90, 3000, 2950}) {
        window.List->ScrollTo(offset);
        Settle();
        const QImage shown =
            window.screen()->grabWindow(window.winId()).toImage().convertToFormat(QImage::Format_RGB32);
        // The window paints itself anew here, while the screen shows what scrolling made of the
        // old picture. Both get the same format and size, as images that differ in these are never
        // equal.
        const QImage fresh = window.grab().toImage().convertToFormat(QImage::Format_RGB32);
        EXPECT_TRUE(shown == fresh.copy(shown.rect())) << offset;
    }
}

TEST(List, MouseAndKeysSelectInOrder)
{
    struct Step
    {
        int Row; // a click, or
        Qt::Key Key;
        Qt::KeyboardModifiers Modifiers;
        Selection Extended;
        Selection Single;
    };
    // Ctrl and a click adds or removes a row and makes it the start of the next range: after row 1
    // is removed, Shift on 3 selects 1 to 3, and Shift on 0 turns the range round to 1, 0. Ctrl
    // with an arrow only moves the current row, which Ctrl+Space then switches. A page is five
    // rows, so PageDown goes from 0 to 5 and PageUp from 7 to 2. Single mode runs the same steps
    // and keeps one row at most.
    const Step steps[] = {
        {3, {}, {}, {3}, {3}},
        {1, {}, Qt::ControlModifier, {3, 1}, {1}},
        {4, {}, Qt::ControlModifier, {3, 1, 4}, {4}},
        {1, {}, Qt::ControlModifier, {3, 4}, {1}},
        {3, {}, Qt::ShiftModifier, {1, 2, 3}, {3}},
        {0, {}, Qt::ShiftModifier, {1, 0}, {0}},
        {-1, Qt::Key_Down, {}, {1}, {1}},
        {-1, Qt::Key_Down, Qt::ShiftModifier, {1, 2}, {2}},
        {-1, Qt::Key_Down, Qt::AltModifier, {1, 2}, {2}},
        {-1, Qt::Key_Right, {}, {1, 2}, {2}},
        {-1, Qt::Key_Home, {}, {0}, {0}},
        {-1, Qt::Key_Up, {}, {0}, {0}},
        {-1, Qt::Key_PageDown, {}, {5}, {5}},
        {-1, Qt::Key_End, {}, {7}, {7}},
        {-1, Qt::Key_PageUp, {}, {2}, {2}},
        {-1, Qt::Key_A, Qt::ControlModifier, {0, 1, 2, 3, 4, 5, 6, 7}, {2}},
        {-1, Qt::Key_Down, Qt::ControlModifier, {0, 1, 2, 3, 4, 5, 6, 7}, {2}},
        {-1, Qt::Key_Space, Qt::ControlModifier, {0, 1, 2, 4, 5, 6, 7}, {3}},
        {-1, Qt::Key_Home, {}, {0}, {0}},
        {-1, Qt::Key_End, Qt::ControlModifier, {0}, {0}},
        {-1, Qt::Key_Space, Qt::ControlModifier, {0, 7}, {7}},
        {-1, Qt::Key_Up, Qt::ControlModifier, {0, 7}, {7}},
        {-1, Qt::Key_Up, {}, {5}, {5}},
    };
    for (const SelectionMode mode : {SelectionMode::Extended, SelectionMode::Single}) {
        FilesWindow window(8, mode);
        for (const Step& step : steps) {
            // Near the left edge of the row, away from its button, which would take the click
            // itself.
            if (step.Row >= 0)
                window.Mouse(QTest::mouseClick, window.List->BoxOf(step.Row).topLeft() + QPoint(5, 5), step.Modifiers);
            else
                Press(step.Key, step.Modifiers);
            EXPECT_EQ(window.Files.Selected(), mode == SelectionMode::Single ? step.Single : step.Extended)
                << "step " << &step - steps;
            // BoxOf is empty for rows out of sight, so a key must also have scrolled to the row it
            // made current.
            EXPECT_FALSE(step.Row < 0 && window.List->BoxOf(window.Files.Current()).isEmpty()) << "scrolled into view";
        }
    }
}

TEST(List, ARingShowsWhereTheKeysGo)
{
    FilesWindow window;
    // Looks at the pixel in the middle of each row's upper edge, where the ring is drawn. This
    // covers the five rows in sight while the list isn't scrolled.
    const auto ringed = [&] {
        const QImage picture = window.grab().toImage();
        Selection rows;
        for (int row = 0; row < 5; row++) {
            if (picture.pixelColor(window.List->BoxOf(row).center().x(), window.List->BoxOf(row).top()) ==
                Colors::Accent)
                rows.push_back(row);
        }
        return rows;
    };
    Find(window, "前")->setFocus();
    Press(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_EQ(ringed(), Selection{0}) << "nothing is selected, the next key begins here";
    // With no current row the first Down selects row 0 and doesn't skip to row 1. The second, with
    // Ctrl, moves only the ring.
    Press(Qt::Key_Down);
    Press(Qt::Key_Down, Qt::ControlModifier);
    EXPECT_EQ(ringed(), Selection{1});
    EXPECT_EQ(window.Files.Selected(), Selection{0});
    window.Mouse(QTest::mouseClick, window.List->BoxOf(3).center());
    EXPECT_EQ(ringed(), Selection{}) << "the pointer needs none";
    Press(Qt::Key_Up);
    EXPECT_EQ(ringed(), Selection{2});
    Press(Qt::Key_Tab);
    EXPECT_EQ(ringed(), Selection{}) << "its button has the focus";
    window.Files.Set({});
    EXPECT_EQ(window.List->KeyboardRow(), -1) << "there is none";
}

TEST(List, TellsScreenReadersRowsAndSelection)
{
    FilesWindow window;
    QAccessibleTableInterface* rows = QAccessible::queryAccessibleInterface(window.List)->tableInterface();
    ASSERT_TRUE(rows);
    Press(Qt::Key_Down);
    // Separates the two states: row 0 stays selected and row 1 gets the keyboard, so each cell
    // must report one without the other.
    Press(Qt::Key_Down, Qt::ControlModifier);
    const QAccessible::State selected = rows->cellAt(0, 0)->state();
    const QAccessible::State current = rows->cellAt(1, 0)->state();
    EXPECT_TRUE(selected.selected && !selected.focused);
    EXPECT_TRUE(!current.selected && current.selectable && current.focused);
    // The cell speaks for the whole row: name, size and the button's caption in one text.
    EXPECT_EQ(rows->cellAt(1, 0)->text(QAccessible::Name), "文件 1, 7, 开");

    EXPECT_EQ(rows->rowCount(), 100);
    EXPECT_FALSE(rows->cellAt(50, 0)) << "out of sight";
    // Selecting goes by number and works for rows that have no cell at the moment. It adds to the
    // selection, so row 0 has to be removed for 50 to be the only one.
    EXPECT_TRUE(rows->selectRow(50));
    EXPECT_TRUE(rows->unselectRow(0));
    EXPECT_FALSE(rows->selectRow(100));
    EXPECT_EQ(rows->selectedRows(), QList<int>{50});
}

TEST(List, IsOneTabStopThatLeadsThroughTheCurrentRowsButtons)
{
    FilesWindow window;
    window.Files.Select({2});
    const auto focused = [] { return dynamic_cast<Element*>(QApplication::focusWidget())->Own().ToolTip; };
    Press(Qt::Key_Tab);
    EXPECT_EQ(focused(), "打开文件 2");
    Press(Qt::Key_Return);
    EXPECT_EQ(window.Opened, QStringList("文件 2"));
    // On to the button after the list, not to the one in row 3: only the current row's buttons are
    // part of the way.
    Press(Qt::Key_Tab);
    EXPECT_TRUE(Find(window, "前")->hasFocus());
    // Coming back, the list itself gets the focus and not a row's button, so that the arrow keys
    // work at once.
    Press(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(window.List->hasFocus());
    Press(Qt::Key_Tab);
    Press(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(window.List->hasFocus());
    Press(Qt::Key_Tab);
    // The button has no use for Down, so the list takes it, moves from row 2 to 3 and fetches the
    // focus.
    Press(Qt::Key_Down);
    EXPECT_TRUE(window.List->hasFocus());
    EXPECT_EQ(window.Files.Selected(), Selection{3});

    Find(window, "后")->setFocus();
    window.Mouse(QTest::mouseClick, window.ButtonAt(4));
    EXPECT_TRUE(window.List->hasFocus()) << "a click on a row's button leaves the focus with the list";

    auto* add = new Button("添加");
    window.List->SetOverlay(add);
    // The first Tab goes to the button in the current row, the second to the overlay, which comes
    // after the rows and before what follows the list.
    Press(Qt::Key_Tab);
    Press(Qt::Key_Tab);
    EXPECT_TRUE(add->hasFocus());
    Press(Qt::Key_Tab);
    EXPECT_TRUE(Find(window, "前")->hasFocus());
    add->Focus();
    add->Show(false);
    EXPECT_TRUE(window.List->hasFocus()) << "who filled it goes on there";
}

TEST(List, HeaderSortsUpDownAndNotAtAll)
{
    FilesWindow window(5); // sizes 0 7 4 1 8
    std::vector<std::pair<int, SortDirection>> reported;
    window.List->SortChanged += [&] { reported.emplace_back(window.List->SortedColumn(), window.List->Direction()); };
    // Writes the order as the last digits of the names, from the top row down.
    const auto names = [&] {
        QString rows;
        for (int row = 0; row < window.Files.Count(); row++)
            rows += window.Files[row].Name.back();
        return rows;
    };
    window.Files.Select({4, 1});
    Click(window, "大小");
    // Sizes 0 1 4 7 8 belong to files 0 3 2 1 4, so the selected files 4 and 1 are now in rows 4
    // and 3.
    EXPECT_EQ(names(), "03214");
    EXPECT_EQ(window.Files.Selected(), (Selection{4, 3})) << "the selection goes with its items";
    Click(window, "大小");
    EXPECT_EQ(names(), "41230");
    window.Files.Append({{"新 6", 1}, {"新 5", 7}});
    // File 1 and the new 5 both have size 7, as 3 and 6 both have 1. Equal ones keep the order in
    // which they were added, also when sorted downwards.
    EXPECT_EQ(names(), "4152360") << "new items go to their places";
    // The 5 is a row as shown, where 6 stands. With size 7 it moves up behind 1 and before 5,
    // because it was appended before 5.
    window.Files.Update(5, {"新 6", 7});
    EXPECT_EQ(names(), "4165230");
    EXPECT_EQ(window.Files.Selected(), (Selection{0, 1}));
    Click(window, "大小");
    EXPECT_EQ(names(), "0123465");
    // This caption has no Less, so the click neither sorts nor reports anything.
    Click(window, "名称");
    using enum SortDirection;
    EXPECT_EQ(reported, (std::vector<std::pair<int, SortDirection>>{{1, Ascending}, {1, Descending}, {-1, None}}));

    window.List->setFocus();
    // Backwards from the list comes the caption that sorts; Space presses it like a click.
    Press(Qt::Key_Backtab, Qt::ShiftModifier);
    Press(Qt::Key_Space);
    EXPECT_EQ(names(), "0321654") << "the keyboard sorts too";
    window.Files.Set(MakeFiles(5));
    EXPECT_EQ(names(), "03214") << "a new listing keeps the order";
    window.SetColumns();
    EXPECT_EQ(window.List->SortedColumn(), -1);
    EXPECT_EQ(names(), "01234");
}

TEST(List, TellsWhatStandsWhere)
{
    FilesWindow window;
    window.List->ScrollTo(50);
    const auto at = [&](int x, int y) {
        return std::pair(window.List->IndexAt({x, y}), window.List->ColumnAt({x, y}));
    };
    // The scroll bar's width depends on the style, so it is taken from what a row leaves free.
    const int bar = 300 - window.List->BoxOf(3).width();
    EXPECT_EQ(at(5, 10), std::pair(-1, 0)) << "the header";
    // At offset 50 row 1 lies from 22 to 61 and its top is behind the header. The first pixel
    // below the header, 32, is still row 1, and row 2 begins at 62.
    EXPECT_EQ(at(5, 32), std::pair(1, 0));
    EXPECT_EQ(at(299 - bar, 62), std::pair(2, 2));
    EXPECT_EQ(at(299 - bar - 60, 62), std::pair(2, 1));
    EXPECT_EQ(at(299, 62), std::pair(-1, -1)) << "the scroll bar";
    EXPECT_EQ(window.List->BoxOf(2), QRect(0, 62, 300 - bar, 40));
    EXPECT_TRUE(window.List->BoxOf(0).isEmpty() && window.List->BoxOf(100).isEmpty());

    auto* overlay = new TextBlock("暂无文件", {.Background = Colors::White});
    window.List->SetOverlay(overlay);
    Settle();
    // The overlay fills everything below the header, the scroll bar included.
    EXPECT_EQ(overlay->geometry(), QRect(0, 32, 300, 200));
    int opened = -1;
    window.List->DoubleClick += [&](int row) { opened = row; };
    // y = 70 is in row 2. While the overlay is shown the click belongs to it, and once hidden it
    // lets the same click through.
    window.Mouse(QTest::mouseDClick, {20, 70});
    EXPECT_EQ(opened, -1) << "covered";
    overlay->Show(false);
    window.Mouse(QTest::mouseDClick, {20, 70});
    EXPECT_EQ(opened, 2);
    window.Mouse(QTest::mouseDClick, window.ButtonAt(3));
    EXPECT_EQ(opened, 2) << "a button acts itself";
}

TEST(List, SharesItemsAndSelectionWithItsTiles)
{
    FilesWindow window(8);
    auto* tiles = new TileView(window.Files, {90, 50},
                               [](Bound<File> file) {
                                   auto* name = new TextBlock;
                                   return ListCell{name, [=] { name->SetText(file->Name); }};
                               },
                               {.Padding = 4});
    // Laid over the list by hand, outside the window's layout, and deleted with the window. Both
    // views use the same Files.
    tiles->setParent(&window);
    tiles->resize(300, 120);
    window.Files.Select({7});
    tiles->show(); // three a line: 0 1 2 / 3 4 5 / 6 7
    tiles->setFocus();
    tiles->BringIntoView(7);
    // The padding of 4 leaves room for three tiles of 90, so 7 is the second in the third line.
    // The three lines are higher than 120, hence the offset.
    EXPECT_EQ(tiles->BoxOf(7), QRect(4 + 90, 4 + 100 - tiles->Offset(), 90, 50));
    EXPECT_EQ(tiles->IndexAt(tiles->BoxOf(7).center()), 7);
    // There is free room beside 7, but no item 8.
    EXPECT_EQ(tiles->IndexAt(tiles->BoxOf(7).center() + QPoint(90, 0)), -1);

    // From, key, to. Left and Right go through the items in order, across line ends: 2 to 3. Up
    // and Down keep the column, but Down from 5, which has nothing below it, goes to the last
    // item, 7. With nothing selected, the first key goes to 0.
    const std::tuple<int, Qt::Key, int> moves[] = {{-1, Qt::Key_Up, 0},   {0, Qt::Key_Left, 0},  {0, Qt::Key_Up, 0},
                                                   {1, Qt::Key_Down, 4},  {5, Qt::Key_Down, 7},  {7, Qt::Key_Down, 7},
                                                   {7, Qt::Key_Right, 7}, {2, Qt::Key_Right, 3}, {7, Qt::Key_Up, 4}};
    for (const auto& [from, key, to] : moves) {
        window.Files.Select({from});
        Press(key);
        EXPECT_EQ(window.Files.Selected(), Selection{to}) << from << " " << key;
    }
    // The last move left item 4 selected by the tiles. The list never got that key, and still has
    // to show one selected row.
    tiles->hide();
    Settle();
    const std::vector<ShownElement> shown = ListShown(window.List);
    EXPECT_EQ(
        std::count_if(shown.begin(), shown.end(), [](const auto& element) { return element.States & State::Selected; }),
        1);
}
