/*
 * Tests that drive buttons with simulated mouse and key input in real windows and check what they
 * do, where the focus goes and how they look. Most tests build their own window, act through the
 * helpers from Hands.h, which also let pending events run, and then read counters, focus or
 * pixels. Focus is a matter of the active window, so a window has to be shown and settled before
 * keys are sent. Several tests destroy or replace a button from within its own action, which must
 * neither crash nor run later handlers.
 */
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <QApplication>

#include <gtest/gtest.h>

using namespace Quillmere;

namespace {

// Save and Delete are created by their member initialisers, which run before the constructor's
// body, so both exist when the row is built from them. The counters are declared ahead of the
// buttons whose actions raise them.
struct TwoButtons : QWidget
{
    TwoButtons()
    {
        // The row has no layout above it that would size it, hence the explicit resize to the
        // window's 300 by 40. Showing, activating and settling come last, since keys reach a
        // button only in the active window.
        auto* row = new HStack(8, {Save, Delete});
        resize(300, 40);
        row->setParent(this);
        row->resize(size());
        show();
        activateWindow();
        Settle();
    }

    int Saved = 0;
    int Deleted = 0;
    Button* Save = new Button("保存", [this] { Saved++; });
    Button* Delete = new Button("删除", [this] { Deleted++; });
};

// Takes the pixel in the middle of the width, four pixels below the top edge, which lies above the
// label's glyphs and so shows the background. grab() isn't const, which is why the const is cast
// away.
QColor Background(const Element& element)
{
    return const_cast<Element&>(element).grab().toImage().pixelColor(element.width() / 2, 4);
}

}

TEST(Button, ActsOnClickSpaceAndEnter)
{
    TwoButtons window;
    // The click also gives the button the focus, so that Space and Return reach it: one click and
    // two keys make three. The click after disabling must leave the count at three.
    Click(window, "保存");
    Press(Qt::Key_Space);
    Press(Qt::Key_Return);
    EXPECT_EQ(window.Saved, 3);
    window.Save->Enable(false);
    Click(window, "保存");
    EXPECT_EQ(window.Saved, 3);
}

TEST(Button, LostFocusNeverGoesToTheNeighbour)
{
    using Change = void (*)(Element&, bool);
    // Three ways to make the focused button unavailable: disabling it, hiding it and disabling its
    // parent. Qt by itself would move the focus on to the next widget, and Space or Return would
    // then delete something the user never aimed at.
    for (const Change change : {Change([](Element& element, bool on) { element.Enable(on); }),
                                Change([](Element& element, bool on) { element.Show(on); }),
                                Change([](Element& element, bool on) { element.parentWidget()->setEnabled(on); })}) {
        TwoButtons window;
        window.Save->setFocus();
        change(*window.Save, false);
        Press(Qt::Key_Space);
        Press(Qt::Key_Return);
        EXPECT_EQ(window.Deleted, 0);
        change(*window.Save, true);
    }

    TwoButtons window;
    window.Save->setFocus();
    window.Save->Enable(false);
    window.Save->Enable(true);
    EXPECT_TRUE(window.Save->hasFocus()) << "it comes back";
    window.Save->Enable(false);
    window.Delete->setFocus();
    window.Save->Enable(true);
    EXPECT_TRUE(window.Delete->hasFocus()) << "unless the user went elsewhere";

    // The picker activates itself in its constructor, so Save is disabled while another window is
    // in front. The picker is gone at the closing brace, before the first window is activated
    // again.
    window.Save->setFocus();
    {
        const TwoButtons picker;
        window.Save->Enable(false);
    }
    window.activateWindow();
    Settle();
    EXPECT_FALSE(window.Delete->hasFocus()) << "nor while another window is in front";
    window.Save->Enable(true);
    EXPECT_TRUE(window.Save->hasFocus());
}

TEST(Button, FocusGoesToTheSuccessor)
{
    TwoButtons window;
    window.Save->SetSuccessor(window.Delete);
    window.Delete->SetSuccessor(window.Save);
    window.Save->FocusVisibly();
    // Both buttons end up hidden, so neither can take the focus when Save loses it. Hiding Delete
    // a second time must not lose the memory of where the focus is to go, which showing Delete
    // then proves.
    window.Delete->Show(false);
    window.Save->Show(false);
    window.Delete->Show(false);
    EXPECT_FALSE(window.Delete->HasFocus());
    window.Delete->Show(true);
    EXPECT_TRUE(window.Delete->States() & State::Focused) << "as soon as it is shown, and as visibly";

    auto* content = new Button("下一步");
    auto* border = new Border({}, content);
    Window other({.Size = {200, 100}}, border);
    other.Show();
    Settle();
    content->Focus();
    // This replaces the button that has the focus. The new content is expected to take the focus
    // over, without a successor being named.
    border->SetContent(new Button("完成"));
    Settle();
    EXPECT_TRUE(Find(other, "完成")->HasFocus());
}

TEST(Button, LooksFollowTheStatesInTheirOrder)
{
    TwoButtons window;
    Button& button = *window.Save;
    button.Set({.Style = "primary"});
    PointAt(window, button.geometry().center());
    EXPECT_EQ(Background(button), Rgb(0x1D4ED8));
    // The right edge of the window lies outside Save, so this ends the hover that gave the darker
    // colour.
    PointAt(window, {299, 20});
    EXPECT_EQ(Background(button), Colors::Accent);
    button.setFocus(Qt::MouseFocusReason);
    EXPECT_EQ(Background(button), Colors::Accent) << "a click's focus isn't shown";
    button.setFocus(Qt::OtherFocusReason);
    // Setting the focus on a widget that already has it does nothing in Qt, so the focus must
    // leave first or the new reason would go unnoticed.
    window.Delete->setFocus();
    button.setFocus(Qt::TabFocusReason);
    EXPECT_EQ(Background(button), Colors::Accent) << "the keyboard's has its ring";
    button.Enable(false);
    EXPECT_EQ(Background(button), Colors::DisabledBack);

    button.Enable(true);
    window.Delete->setFocus();
    button.Set({.Background = Colors::SuccessBack});
    EXPECT_EQ(Background(button), Colors::SuccessBack) << "an own value replaces the style's";
    button.Enable(false);
    EXPECT_EQ(Background(button), Colors::DisabledBack) << "states still apply";
}

TEST(Button, MayReplaceItselfWhileItActs)
{
    auto* border = new Border({});
    Window window({.Size = {200, 100}}, new VStack(0, {border}));
    // The action captures render itself by reference, so each new button can make its own
    // replacement. SetContent thereby removes the button whose action is still running.
    std::function<void()> render = [&] { border->SetContent(new Button("下一步", render)); };
    render();
    window.Show();
    Settle();
    const QPointer first(border->Content());
    Click(window, "下一步");
    Press(Qt::Key_Return);
    EXPECT_FALSE(first);
    EXPECT_TRUE(Find(window, "下一步"));
}

TEST(Button, TabFollowsTheOrderOnTheScreen)
{
    auto* middle = new HStack(0, {new Button("3"), new Button("4")});
    // The elements are created and added out of order on purpose: "6" exists before "5", and "2b"
    // is put in front of "3" last. An order taken from creation would differ from the one on the
    // screen.
    auto* rows = new VStack(0, {new HStack(0, {new TextBox({.Placeholder = "1"}), new Button("2")}), middle});
    Window window({.Size = {400, 300}}, new Rows("*,auto", {rows, new Button("6")}));
    rows->Add(new Button("5"));
    middle->Insert(0, new Button("2b"));
    window.Show();
    Settle();
    QStringList order;
    for (int i = 0; i < 8; i++) {
        for (const ShownElement& shown : ListShown(&window)) {
            if (shown.Source->hasFocus())
                order << shown.Text;
        }
        Press(Qt::Key_Tab);
    }
    // Eight rounds give eight entries. The text box lists an empty text, as "1" is just its
    // placeholder, so the joined string begins with a blank, and it ends with one because the
    // eighth round is back at the box.
    EXPECT_EQ(order.join(' '), " 2 2b 3 4 5 6 ") << "and begins again";
}

TEST(Button, MayCloseItsWindowWhileItActs)
{
    auto* window = new QWidget;
    // Deleting the window deletes the button too, as its child, while the click is still being
    // handled. The handler added below comes after this action and must not run any more.
    auto* button = new Button("关闭", [window] { delete window; });
    bool isLaterRun = false;
    button->Click += [&] { isLaterRun = true; };
    button->setParent(window);
    button->resize(80, 34);
    window->show();
    Settle();
    Click(button);
    EXPECT_FALSE(isLaterRun);
}
