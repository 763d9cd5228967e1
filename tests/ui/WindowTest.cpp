/*
 * Drives real windows through simulated keys, clicks and closings, and checks their life cycle,
 * place on the screen, keyboard focus, popups and prompts. Most tests show a window, let pending
 * events settle, act as a user would and then look at what is active, focused or recorded. Modal
 * windows and prompts are awaited in a coroutine spawned for their owner, while the test goes on
 * beside it and plays the user. Settle between the steps matters, since activation, layout and
 * deletion may only follow from the event loop.
 */
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <QApplication>
#include <QClipboard>
#include <QInputMethodEvent>
#include <QMenu>
#include <QScreen>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Quillmere;
using namespace std::chrono_literals;

namespace {

// Windows made from this are 500 by 300, and the positions and widths expected below are reckoned
// from that.
Window::Options Sized(Window* owner = nullptr)
{
    return {.Title = "窗口", .Size = {500, 300}, .Owner = owner};
}

}

TEST(Window, TellsItsLifeInOrder)
{
    auto* text = new TextBlock("内容");
    Window window(Sized(), new VStack(0, {text}));
    QStringList events;
    bool isRefused = true;
    // The width shows that the layout is done by the time of this event: the text already fills
    // the 500 pixels.
    window.Loaded += [&] { events << "loaded " + QString::number(text->width()); };
    window.Activated += [&] { events << "activated"; };
    window.Closing += [&](CloseRequest& request) {
        events << "closing";
        request.Refused = isRefused;
    };
    window.Closed += [&] { events << "closed 1"; };
    window.Closed += [&] { events << "closed 2"; };
    window.Show();
    Settle();
    window.Close();
    EXPECT_TRUE(window.isVisible());
    isRefused = false;
    window.Close();
    // A window that is already closed must not tell it again. The two "closing" come from the
    // refused attempt and the one that went through.
    window.Close();
    EXPECT_EQ(events, (QStringList{"loaded 500", "activated", "closing", "closing", "closed 1", "closed 2"}));
}

TEST(Window, ComesBackAsLargeAsItWas)
{
    Window window(Sized(), new TextBlock("内容"));
    window.Show();
    window.setWindowState(Qt::WindowMaximized | Qt::WindowMinimized);
    // Showing it must take back the minimizing alone and leave the maximizing as it was.
    window.Show();
    EXPECT_EQ(window.windowState(), Qt::WindowMaximized);
}

TEST(Window, StandsAboveItsOwnerAndGoesOnEscape)
{
    Window owner(Sized(), new Button("主窗口"));
    owner.Show();
    Settle();
    // Away from where it first stood, so that the dialog's place can only come from its owner's.
    owner.move(300, 200);
    // The pointer turns null when the dialog is deleted, which is how the test learns of it.
    const QPointer dialog(new Window({.Size = {200, 100}, .Fixed = true, .Owner = &owner}, new Button("确定")));
    dialog->Show();
    Settle();
    // Centred above the owner: (500 - 200) / 2 = 150 across and (300 - 100) / 2 = 100 down.
    EXPECT_EQ(dialog->geometry().topLeft(), owner.geometry().topLeft() + QPoint(150, 100));
    // Fixed only keeps the user from resizing it; the program still can.
    dialog->SetSize({200, 150});
    EXPECT_EQ(dialog->size(), QSize(200, 150));
    Press(Qt::Key_Escape);
    EXPECT_FALSE(dialog) << "it deletes itself";
    EXPECT_TRUE(owner.isActiveWindow());
    // Escape closes the dialog, but a window without an owner stays.
    Press(Qt::Key_Escape);
    EXPECT_TRUE(owner.isVisible());
}

TEST(Window, LeavesTheKeyboardWhereItIsOfUse)
{
    Window main(Sized());
    const auto open = [](Window& owner) {
        auto* window = new Window(Sized(&owner));
        window->Show();
        Settle();
        return window;
    };
    main.Show();
    Window* first = open(main);
    // Opened while first was active, although both belong to main. On closing, the keyboard has to
    // go back to first and not to the owner.
    open(main)->Close();
    Settle();
    EXPECT_TRUE(first->isActiveWindow()) << "from where the other was opened";
    Window* second = open(main);
    first->Close();
    Settle();
    EXPECT_TRUE(second->isActiveWindow()) << "one that ends by itself takes it from nobody";
    Window* third = open(main);
    // No window of this program is active now, as when the user has turned to another one. Closing
    // third must not fetch the keyboard back.
    QApplication::setActiveWindow(nullptr);
    third->Close();
    Settle();
    EXPECT_FALSE(QApplication::activeWindow()) << "nor from another program";

    Window question(Sized(second));
    question.setWindowModality(Qt::WindowModal);
    question.Show();
    // The question blocks its owner and the windows above that, so activating main has to lead
    // back to the question.
    main.activateWindow();
    Settle();
    EXPECT_TRUE(question.isActiveWindow()) << "all others are blocked";
}

/// A sign-in can succeed, and its dialog close, while the user looks at the menu of a field.
TEST(Window, PassesTheKeyboardOnAlsoWhenItGoesBelowAMenu)
{
    Window owner(Sized(), new Button("主窗口"));
    owner.Show();
    auto* dialog = new Window(Sized(&owner), new Button("对话框"));
    dialog->Show();
    Settle();
    QMenu menu;
    menu.addAction("复制");
    menu.popup(dialog->mapToGlobal(QPoint(10, 10)));
    Settle();
    // The menu is still open, so the keyboard can't simply move to the owner now. It has to arrive
    // there after the menu has closed, and the test waits for that.
    dialog->Close();
    Settle();
    menu.close();
    EXPECT_TRUE(WaitFor([&] { return owner.isActiveWindow(); }));
}

TEST(Window, StaysOnTheScreenAboveASmallOwner)
{
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    Window owner(Sized());
    owner.Show();
    owner.move(screen.topLeft());
    // Centred above an owner in the corner of the screen, it would begin 50 pixels beyond the left
    // and upper edges.
    auto* larger = new Window({.Size = owner.size() + QSize(100, 100), .Owner = &owner});
    larger->Show();
    EXPECT_TRUE(screen.contains(larger->frameGeometry().topLeft())) << "its title can be reached";
    const QSize tooLarge = screen.size() + QSize(100, 100);
    // Even the minimum size exceeds the screen, so the window has to be made smaller than its own
    // options allow.
    auto* largest = new Window({.Size = tooLarge, .MinSize = tooLarge, .Owner = &owner});
    largest->Show();
    EXPECT_TRUE(screen.contains(largest->frameGeometry())) << "its buttons, too";
}

TEST(Window, StaysOnTheScreenWhenItGrows)
{
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    Window window(Sized());
    window.Show();
    // With a height of 300 the window still fits here, but with 500 it would reach below the
    // screen. It has to move up just far enough, and not sideways.
    window.move(100, screen.bottom() - 350);
    window.SetSize({500, 500});
    EXPECT_EQ(window.frameGeometry().bottom(), screen.bottom());
    EXPECT_EQ(window.x(), 100);
    // Moving can't help any more where the height exceeds the screen's, so the window has to be
    // cut down as well.
    window.SetSize({500, screen.height() + 50});
    EXPECT_TRUE(screen.contains(window.frameGeometry())) << "title and buttons can be reached";

    window.showMaximized();
    const QSize full = window.size();
    // A maximized window keeps its size whatever is asked for.
    window.SetSize({500, 300});
    EXPECT_EQ(window.size(), full);
}

TEST(Window, TextAloneScrollsByTheKeys)
{
    auto* text = new TextBlock(QString("一行\n").repeated(50));
    auto* viewer = new ScrollViewer(text, {.Height = 100});
    Window window(Sized(), new VStack(0, {new Button("关闭"), viewer}));
    window.Show();
    Settle();
    // The first Tab has to lead from the button to the viewer itself, as its text holds nothing
    // else that could take the keyboard.
    Press(Qt::Key_Tab);
    Press(Qt::Key_PageDown);
    const int page = viewer->Offset();
    // More than half of the 100 visible pixels, so it was a page and not just a line.
    EXPECT_GT(page, 50);
    Press(Qt::Key_Down);
    EXPECT_GT(viewer->Offset(), page);
    // Now there is a button inside, and the viewer must no longer be a stop of its own on the way
    // to it.
    viewer->SetContent(new VStack(0, {new Button("许可"), new TextBlock(text->Text())}));
    Settle();
    Press(Qt::Key_Tab);
    Press(Qt::Key_Tab);
    EXPECT_TRUE(Find(window, "许可")->HasFocus()) << "where something can have the focus, that is enough";
}

TEST(Window, APageStandsStillWhenTheUserComesBack)
{
    // Each element takes 30 pixels and a gap of 20, so number n begins at n * 50. Even numbers are
    // buttons and odd ones text fields, so the loop below tries one of each.
    auto* list = new VStack(20);
    for (int i = 0; i < 10; i++) {
        list->Add(new Button(QString("第 %1 个").arg(i), {.Height = 30}));
        list->Add(new TextBox({.Height = 30}));
    }
    auto* viewer = new ScrollViewer(list, {.Height = 120});
    Window window(Sized(), new VStack(0, {viewer}));
    window.Show();
    Settle();
    for (const int place : {2, 3}) {
        Element* const half = list->Children()[place];
        // Place 2 gives offset 0: the page shows 0 to 120 and the element lies at 100 to 130, so
        // 20 of its 30 pixels can be seen. Place 3 gives offset 50 and the same picture.
        const int offset = place * 50 - 100; // its lower edge lies below the page's
        viewer->ScrollTo(offset);
        Click(half);
        Window other(Sized());
        other.Show();
        Settle();
        other.Close();
        window.Show();
        Settle();
        // Being disabled and enabled again is another way to lose the focus and get it back, and
        // it must not scroll either.
        half->Enable(false);
        half->Enable(true);
        ASSERT_TRUE(half->HasFocus());
        EXPECT_EQ(viewer->Offset(), offset) << "the next click means what is seen";
        // Moving on by the keyboard, in contrast, has to scroll, or the focus would go out of
        // sight.
        Press(Qt::Key_Tab);
        EXPECT_GT(viewer->Offset(), offset);
    }
}

TEST(Window, TextCanBeSelectedAndCopied)
{
    auto* text =
        new TextBlock("请求 ID：4f-a1 已发送 超时，请稍后重试。", {.Width = 120, .Wrap = true, .Selectable = true});
    Window window(Sized(), new VStack(0, {new Button("关闭"), text}));
    window.Show();
    Settle();
    const auto copied = [] {
        Press(Qt::Key_C, Qt::ControlModifier);
        return QGuiApplication::clipboard()->text();
    };
    const QPoint corner = text->BoxInWindow().topLeft();
    // As wide as the text up to and including "4f", so this point lies within the request ID, just
    // before its hyphen.
    const int x = QFontMetrics(text->font()).horizontalAdvance("请求 ID：4f");
    QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, corner + QPoint(x, 10));
    // The double-click has to take the whole ID and not stop at the hyphen.
    EXPECT_EQ(copied(), "4f-a1");
    QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, corner + QPoint(x, 10));
    // Released at the left end of the next line, so the selection runs from the hyphen across the
    // place where the text is wrapped.
    QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, corner + QPoint(0, 10 + LineHeight(text->font())));
    const QString dragged = copied();
    // What was copied must occur in the text just so, which rules out a line break added by the
    // wrapping.
    EXPECT_TRUE(dragged.startsWith("-a1") && text->Text().contains(dragged)) << qPrintable(dragged);
    Press(Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(copied(), text->Text());
}

TEST(Window, SeesKeysFirstButNotThoseOfAnInputMethod)
{
    auto* box = new TextBox;
    Window owner(Sized());
    owner.Show();
    Window window(Sized(&owner), box);
    int enters = 0;
    window.PreviewKeyDown += [&](KeyPress& press) {
        enters += press.Key == Qt::Key_Return;
        // Only Ctrl+F and X are kept from the field. Return is counted but passed on.
        press.Handled = press.Is(Qt::ControlModifier, Qt::Key_F) || press.Key == Qt::Key_X;
    };
    window.Show();
    box->Focus();
    Settle();
    Press(Qt::Key_Return);
    Press(Qt::Key_X);
    EXPECT_EQ(enters, 1);
    EXPECT_EQ(box->Text(), "") << "a handled key goes no further";

    QStringList composition;
    box->CompositionStarted += [&] { composition << "start"; };
    box->CompositionEnded += [&] { composition << "end"; };
    // Text that is still being composed. While it stands, Return belongs to the input method and
    // must not be counted.
    QInputMethodEvent composing("biaozhun", {});
    // Sent to the focus proxy, the inner widget that really has the keyboard.
    QCoreApplication::sendEvent(box->focusProxy(), &composing);
    Press(Qt::Key_Return);
    EXPECT_EQ(enters, 1);
    // With a committed string and no text left to compose, this event ends the composition.
    QInputMethodEvent done;
    done.setCommitString("标准");
    QCoreApplication::sendEvent(box->focusProxy(), &done);
    Press(Qt::Key_Return);
    EXPECT_EQ(enters, 2);
    EXPECT_EQ(composition, (QStringList{"start", "end"}));
    EXPECT_EQ(box->Text(), "标准");
}

TEST(Window, SeesTheRightButtonFirst)
{
    auto* box = new TextBox;
    Window window(Sized(), box);
    QStringList presses;
    window.PreviewRightButton += [&](RightButton& press) {
        // Press and release are told separately, both with the point in the window's own
        // coordinates.
        presses << QString("%1 %2,%3").arg(press.IsUp ? "up" : "down").arg(press.Point.x()).arg(press.Point.y());
        press.Handled = true;
    };
    window.Show();
    Settle();
    QTest::mouseClick(window.windowHandle(), Qt::RightButton, {}, {200, 100});
    Settle();
    EXPECT_EQ(presses, (QStringList{"down 200,100", "up 200,100"}));
    EXPECT_FALSE(QApplication::activePopupWidget()) << "the field's own menu stays away";
}

TEST(Window, ModalWindowBlocksItsOwnerAndIsAwaited)
{
    int presses = 0;
    Window owner(Sized(), new Button("主窗口", [&] { presses++; }));
    owner.Show();
    Settle();
    QString answer;
    QPointer<Window> dialog;
    Spawn(&owner, [&]() -> Task<> {
        auto* box = new TextBox;
        dialog = new Window(Sized(&owner), box);
        // The task stands still here until the dialog closes. The dialog must not be deleted
        // before the task has gone on, as the next line still reads its field.
        co_await dialog->ShowModal();
        answer = box->Text();
    });
    Settle();
    // The owner is blocked, so this click must not reach its button; the same click at the end has
    // to.
    Click(owner, "主窗口");
    EXPECT_EQ(presses, 0);
    EXPECT_EQ(dialog->windowType(), Qt::Dialog) << "the desktop keeps only dialogs above their owner";
    owner.activateWindow(); // as the second half of a double-click does
    Settle();
    // The owner has just asked for the keyboard, and what is typed must still land in the dialog.
    Type("名称");
    Press(Qt::Key_Escape);
    EXPECT_EQ(answer, "名称") << "fields can still be read";
    EXPECT_FALSE(dialog);
    Click(owner, "主窗口");
    EXPECT_EQ(presses, 1);
}

TEST(Window, TakesTheKeyboardFromADoubleClickThatHasOpenedIt)
{
    Window owner(Sized());
    owner.Show();
    Settle();
    auto* const opened = new Window(Sized(&owner));
    opened->Show();
    Settle();
    owner.activateWindow(); // as its second half does
    Settle();
    EXPECT_TRUE(opened->isActiveWindow());
    // Real time has to pass here. Once a double-click can no longer be under way, the owner gets
    // the keyboard when it asks for it.
    QTest::qWait(QApplication::doubleClickInterval());
    owner.activateWindow();
    Settle();
    EXPECT_TRUE(owner.isActiveWindow());
}

TEST(Window, ModalWindowGoesWithItsOwner)
{
    auto owner = std::make_unique<Window>(Sized());
    owner->Show();
    QPointer<Window> dialog;
    bool isAnswered = false;
    Spawn(owner.get(), [&]() -> Task<> {
        dialog = new Window(Sized(owner.get()));
        co_await dialog->ShowModal();
        isAnswered = true;
    });
    Settle();
    EXPECT_TRUE(dialog);
    // Takes the dialog along. The waiting task must not take that for an answer and go on.
    owner->Close();
    Settle();
    EXPECT_FALSE(dialog);
    EXPECT_FALSE(isAnswered);
}

TEST(Window, PopupIsToggledByItsAnchor)
{
    // Declared before it is made, because the handlers below refer to it by reference, among them
    // that of its own close button.
    Popup* popup = nullptr;
    auto* anchor = new Button("任务", {.Width = 100, .H = Align::Right, .V = Align::Bottom});
    Window window(Sized(), new Rows("*", {anchor}));
    popup = new Popup(&window, new Button("关闭", [&] { popup->Close(); }), {.Padding = 12});
    int closed = 0;
    popup->Closed += [&] { closed++; };
    anchor->Click += [&] { popup->Open(anchor, Popup::Side::Above); };
    window.Show();
    Settle();

    Click(anchor);
    ASSERT_TRUE(popup->IsOpen());
    // QRect's bottom is the last row inside, so adding 1 gives the edge and 4 more the gap to the
    // anchor's top.
    EXPECT_EQ(popup->geometry().bottom() + 1 + 4, anchor->mapToGlobal(QPoint()).y());
    const int height = popup->height();
    popup->Content()->Set({.Width = 200, .Height = 100});
    Settle();
    // The popup is now wider than its anchor of 100 pixels, which stands at the window's right
    // edge. It has to grow to the left and upwards, and keep its distance from the anchor.
    EXPECT_EQ(popup->geometry().right(), window.geometry().right());
    EXPECT_GT(popup->height(), height) << "it grows with its content";
    EXPECT_EQ(popup->geometry().bottom() + 1 + 4, anchor->mapToGlobal(QPoint()).y());
    // The anchor's handler only ever opens. A press that closes the popup from outside must
    // therefore not open it again with the same click.
    Click(anchor);
    EXPECT_FALSE(popup->IsOpen());
    Click(anchor);
    Click(window, "关闭");
    Click(anchor);
    Press(Qt::Key_Escape);
    EXPECT_FALSE(popup->IsOpen());
    // Closed once each by the anchor, by its own button and by Escape.
    EXPECT_EQ(closed, 3);
}

TEST(Window, HeldKeyConfirmsNothingThatItHasOpened)
{
    int confirmed = 0;
    const auto confirm = [&] { confirmed++; };
    // Each entry opens something whose confirmation adds 1 to the count. A message confirms with
    // its first button, index 0, and the menu with the id 1 of its only item.
    const std::pair<const char*, std::function<Task<>(Window*)>> openings[] = {
        {"dialog", [&](Window* owner) { return (new Window(Sized(owner), new Button("确定", confirm)))->ShowModal(); }},
        {"dialog that submits on Enter",
         [&](Window* owner) {
             auto* dialog = new Window(Sized(owner), new TextBox);
             dialog->PreviewKeyDown += [&](KeyPress& press) { confirmed += press.IsEnter(); };
             return dialog->ShowModal();
         }},
        {"message",
         [&](Window* owner) -> Task<> { confirmed += co_await ShowMessage(owner, "提示", "继续吗？") == 0; }},
        {"menu", [&](Window* owner) -> Task<> { confirmed += co_await ShowMenu(owner, {{1, "删除"}}, QPoint()) == 1; }},
    };
    for (const auto& [name, open] : openings) {
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Space}) {
            Window owner(Sized());
            // Set only now, since the handler needs the finished window as the owner of what it
            // opens.
            owner.SetContent(new Button("打开", [&] { Spawn(&owner, open(&owner)); }));
            owner.Show();
            Settle();
            // The first press opens the thing, and the repeats then arrive while it already has
            // the keyboard.
            Hold(key);
            EXPECT_EQ(confirmed, 0) << name;
            // In a menu Return needs a chosen item, and Down chooses it.
            Press(Qt::Key_Down);
            Press(Qt::Key_Return);
            // Exactly one confirmation by the new press shows that the thing was open all along,
            // so the 0 above wasn't gained by showing nothing. The exchange sets the count back
            // for the next round.
            EXPECT_EQ(std::exchange(confirmed, 0), 1) << name << " wasn't open, or doesn't answer a new press";
        }
    }
}

/// Input methods and screen readers pass keys on without their time: one that is held looks as if it were pressed anew.
TEST(Window, KeysWithoutTimeConfirmEachTimeButNotWhenHeld)
{
    int opened = 0, confirmed = 0;
    Window window(Sized());
    window.SetContent(new Button("打开", [&] {
        opened++;
        // The handler takes as long as the pause before a new press. The gap has to be measured
        // from its end, or a repeat right after it would pass for a new press.
        QTest::qSleep(40); // as long as a large dialog takes
        auto* next = new Button("确定", [&] { confirmed++; });
        window.SetContent(next);
        next->setFocus();
    }));
    window.Show();
    Settle();
    const auto press = [&] {
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            // Made without a timestamp or a mark of repetition, so only the time that passes
            // between the events can tell a held key from a new press.
            QKeyEvent event(type, Qt::Key_Space, {});
            QCoreApplication::sendEvent(window.windowHandle(), &event);
        }
    };
    const auto pressAnew = [&] {
        QEventLoop pause;
        QTimer::singleShot(40ms, &pause, &QEventLoop::quit);
        pause.exec();
        press();
    };
    pressAnew();
    // Follows without a pause, as a held key does, and so must not confirm what the press before
    // has opened.
    press();
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(confirmed, 0);
    pressAnew();
    pressAnew();
    EXPECT_EQ(confirmed, 2);
}

TEST(Prompts, AnswersCanBeSetBefore)
{
    Window owner(Sized());
    owner.Show();
    // From here on the prompts take their answers from this object instead of asking, and note in
    // Asked what they would have shown.
    PresetAnswers answers;
    // The answer is the id of an item and not its place in the menu.
    answers.Menus = {7};
    answers.Files = {{"/tmp/a.xlsx"}};
    answers.Messages = {1};
    QString got;
    Spawn(&owner, [&]() -> Task<> {
        const int id = co_await ShowMenu(&owner, {{7, "重命名"}, {}, {8, "删除", false}});
        const QString file = co_await PickFile(&owner, "导入", "Excel 工作簿 (*.xlsx)");
        const int button = co_await ShowMessage(&owner, "提示", "继续吗？", {"是", "否"});
        // No folder has been prepared, so this prompt answers with an empty string, as the
        // brackets in the result show.
        const QString none = co_await PickFolder(&owner, "选择下载文件夹");
        got = QString("%1 %2 %3 [%4]").arg(id).arg(file).arg(button).arg(none);
    });
    Settle();
    EXPECT_EQ(got, "7 /tmp/a.xlsx 1 []");
    // A menu notes each of its items, the empty separator and the disabled one included. The
    // pickers note their title, and the message its text.
    EXPECT_EQ(answers.Asked, (QStringList{"重命名", "", "删除", "导入", "继续吗？", "选择下载文件夹"}));
}

TEST(Prompts, UserAnswersMenuAndMessage)
{
    Window owner(Sized());
    owner.Show();
    Settle();
    std::vector<int> got;
    Spawn(&owner, [&]() -> Task<> {
        got.push_back(co_await ShowMenu(&owner, {{7, "重命名"}, {}, {8, "删除"}}, QPoint(10, 10)));
        got.push_back(co_await ShowMenu(&owner, {{7, "重命名"}}, QPoint(10, 10)));
        got.push_back(co_await ShowMessage(&owner, "提示", "继续吗？", {"是", "否"}));
    });
    Settle();
    // Up in a menu where nothing is chosen yet goes to the last item, the one with id 8.
    Press(Qt::Key_Up);
    Press(Qt::Key_Return);
    // Leaves the second menu without a choice, which gives 0. Ids of real items therefore have to
    // differ from 0.
    Press(Qt::Key_Escape);
    Window* message = nullptr;
    // The message is made inside ShowMessage, so the test can only find it by its title among all
    // top-level windows.
    for (QWidget* window : QApplication::topLevelWidgets())
        message = window->windowTitle() == "提示" ? static_cast<Window*>(window) : message;
    ASSERT_TRUE(message);
    EXPECT_TRUE(Find(*message, "继续吗？"));
    EXPECT_TRUE(Find(*message, "是")->States() & State::Focused) << "the one that Enter presses can be seen";
    // The first answer stands to the right of the second.
    EXPECT_GT(Find(*message, "是")->x(), Find(*message, "否")->x());
    Click(*message, "否");
    // The message answers with the place of its button, so the second one gives 1.
    EXPECT_EQ(got, (std::vector{8, 0, 1}));
}

TEST(Prompts, MenuHasNoCommandUnderThePointer)
{
    Window owner(Sized());
    owner.Show();
    Settle();
    const QRect screen = owner.screen()->geometry();
    std::vector<MenuItem> items;
    // A sample menu grows along with the list and tells when the items need more than half of the
    // screen.
    for (QMenu menu; menu.sizeHint().height() <= screen.height() / 2; menu.addAction("删除"))
        items.push_back({1, "删除"}); // in the end too many for the room above the pointer, and for that below
    // Beside the pointer there is room in the first case. In the second only 10 pixels are left to
    // its right, so the menu has to go to the left.
    for (const QPoint pointer : {screen.center(), QPoint(screen.right() - 10, screen.center().y())}) {
        QCursor::setPos(pointer);
        Spawn(&owner, [&]() -> Task<> { co_await ShowMenu(&owner, items); });
        Settle();
        ASSERT_TRUE(QApplication::activePopupWidget());
        EXPECT_FALSE(QApplication::activePopupWidget()->geometry().contains(pointer));
        // Ends the menu and with it the waiting task, before the next round opens another.
        Press(Qt::Key_Escape);
    }
}

/// A window may ask for a drive as soon as it opens.
TEST(Window, GivesTheKeyboardBackToAnOwnerThatHadNoneYet)
{
    Window main(Sized());
    main.Show();
    Settle();
    auto* window = new Window(Sized(&main));
    window->Show();
    // Opened before any events were handled, so window has not yet had the keyboard when the
    // question takes it. Closing the question must still lead to window, its owner, and not back
    // to main, the last one that was active.
    auto* question = new Window(Sized(window));
    question->Show();
    Settle();
    question->Close();
    Settle();
    EXPECT_TRUE(window->isActiveWindow());
}
