/*
 * Gives the tests a running application and simulated hands: finding elements by their text,
 * clicking, pointing and typing. Program is registered with GoogleTest while static objects are
 * set up and keeps one QApplication for the whole run. The input functions send their events
 * through QTest or directly to the focus window and then call Settle, so that a test can check the
 * result on its next line. Finding and waiting report a test failure with the text they looked
 * for.
 */
#include "tests/ui/Hands.h"

#include "ui/Application.h"
#include "ui/Tasks.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QTest>

#include <gtest/gtest.h>

namespace Quillmere {

namespace {

/// The offscreen platform complains of all that it can't do.
void WriteMessage(QtMsgType, const QMessageLogContext&, const QString& message)
{
    if (!message.startsWith(QStringLiteral("This plugin does not support")))
        fprintf(stderr, "%s\n", qPrintable(message));
}

class Program : public testing::Environment
{
public:
    void SetUp() override
    {
        // Installed before the application is created, so that messages from starting the platform
        // plugin pass through it too.
        qInstallMessageHandler(WriteMessage);
        m_application = std::make_unique<QApplication>(m_count, m_arguments);
        // Tests close their windows all the time, and the last one closed would otherwise ask the
        // application to quit.
        m_application->setQuitOnLastWindowClosed(false);
        PrepareUi(*m_application);
    }
    void TearDown() override
    {
        // Tasks that still run may need the application, so they are given up to a minute before
        // it is destroyed.
        EXPECT_TRUE(FinishTasks(std::chrono::minutes(1)));
        m_application.reset();
    }

private:
    // QApplication keeps references to the count and the arguments, so they are members and are
    // declared before it, which makes them outlive it. The name takes five characters and the
    // closing zero.
    int m_count = 1;
    char m_name[6] = "tests";
    char* m_arguments[2] = {m_name, nullptr};
    std::unique_ptr<QApplication> m_application;
};

// GoogleTest takes over the environment and deletes it. The variable exists just to have the call
// made before main starts.
[[maybe_unused]] const auto* const program = testing::AddGlobalTestEnvironment(new Program);

/// What the active window shows. Nothing while there is none.
std::vector<ShownElement> ListInFront()
{
    const QWidget* window = QApplication::activeWindow();
    return window ? ListShown(window) : std::vector<ShownElement>();
}

// Where ClickAgain clicks. The window is guarded, as the first click may have closed it.
std::pair<QPointer<QWindow>, QPoint> lastClick;

QWindow* FocusWindow()
{
    return QGuiApplication::focusWindow();
}

}

// Waits for the tasks to finish. Local objects are destroyed in reverse order, so declaring one
// after the things that tasks use makes the wait come before those are destroyed.
WorkersEnd::~WorkersEnd()
{
    EXPECT_TRUE(FinishTasks(std::chrono::minutes(1)));
}

void Settle()
{
    // Handling an event often posts others, such as a new layout after a change of text, so a
    // single pass isn't enough.
    for (int i = 0; i < 10; i++) {
        QCoreApplication::sendPostedEvents();
        // Objects given to deleteLater() are not reliably deleted by processEvents() outside the
        // loop they were handed to, so these events are sent explicitly.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QCoreApplication::processEvents();
    }
}

void AwaitShown(const QString& text)
{
    const auto shown = [] { return Describe(ListInFront()); };
    // The list is read anew in each check and once more for the message, which therefore shows
    // what is there after the wait.
    EXPECT_TRUE(WaitFor([&] { return shown().contains(text); })) << qPrintable(text + "\n" + shown());
    Settle();
}

void AwaitEnabled(const QString& text)
{
    EXPECT_TRUE(WaitFor([&] {
        return std::ranges::any_of(ListInFront(), [&](const ShownElement& element) {
            return (element.Text == text || element.Source->Own().ToolTip == text) && element.Source->isEnabled();
        });
    })) << qPrintable(text);
    Settle(); // what has just come isn't in its place yet
}

void ClickShown(const QString& text)
{
    AwaitEnabled(text);
    Click(*QApplication::activeWindow(), text);
}

// Returns the first element whose text or tool tip is equal to the given one. If there is none,
// the test fails with a list of what is shown and the result is null, which the callers here
// check.
Element* Find(const QWidget& window, const QString& text)
{
    const std::vector<ShownElement> shown = ListShown(&window);
    for (const ShownElement& element : shown) {
        if (element.Text == text || element.Source->Own().ToolTip == text)
            return element.Source;
    }
    ADD_FAILURE() << "no \"" << qPrintable(text) << "\" in\n" << qPrintable(Describe(shown));
    return nullptr;
}

void Click(const QWidget& window, const QString& text)
{
    if (const Element* element = Find(window, text))
        Click(element);
}

void Click(const Element* element)
{
    // Moves QTest's mouse clock on by a second, so that two calls in a row count as two clicks and
    // not as a double click.
    QTest::lastMouseTimestamp += 1000; // who looks first
    lastClick = {element->window()->windowHandle(), element->BoxInWindow().center()};
    ClickAgain(QTest::mouseDoubleClickInterval);
}

// Clicks the same place so many milliseconds after the last click. QTest has already added the
// double click interval after that one, so it is taken off here: if the interval is 500, a value
// of 100 sets the clock back by 400 and leaves 100. Click passes the interval itself and so
// changes nothing.
void ClickAgain(int later)
{
    QTest::lastMouseTimestamp += later - QTest::mouseDoubleClickInterval; // which each click adds
    if (lastClick.first)
        QTest::mouseClick(lastClick.first, Qt::LeftButton, {}, lastClick.second);
    Settle();
}

void DoubleClick(const QWidget& window, const QString& text)
{
    QTest::lastMouseTimestamp += 1000; // not soon after an earlier click
    if (const Element* element = Find(window, text))
        QTest::mouseDClick(element->window()->windowHandle(), Qt::LeftButton, {}, element->BoxInWindow().center());
    Settle();
}

void PointAt(const QWidget& window, QPoint point)
{
    QTest::mouseMove(window.windowHandle(), point);
    Settle();
}

void Press(Qt::Key key, Qt::KeyboardModifiers modifiers)
{
    ASSERT_TRUE(FocusWindow()) << "no active window";
    QTest::qSleep(3); // a key that is pressed again at once counts as held
    QTest::keyClick(FocusWindow(), key, modifiers);
    Settle();
}

// Sends a key that is held down, which QTest can't do with a plain click. The key is pressed five
// times in all: once at first and four times as a repeat, 30 milliseconds apart.
void Hold(Qt::Key key)
{
    quint64 time = 1 << 30;
    const auto send = [&](QEvent::Type type) {
        ASSERT_TRUE(FocusWindow()) << "no active window";
        QKeyEvent event(type, key, {});
        event.setTimestamp(time);
        QCoreApplication::sendEvent(FocusWindow(), &event);
        Settle();
    };
    send(QEvent::KeyPress);
    for (int i = 0; i < 4; i++) { // as X11 repeats it
        time += 30;
        // The release and the press that follows have the same time, and that is how a repeat
        // differs from a key that was let go and pressed again.
        send(QEvent::KeyRelease);
        send(QEvent::KeyPress);
    }
    time += 30;
    send(QEvent::KeyRelease);
}

void Type(const QString& text)
{
    for (const QChar character : text) {
        // Checked for each character, as one of them may open a list or move the focus to another
        // window. The character travels as the event's text, so no key code is needed for Chinese.
        ASSERT_TRUE(FocusWindow()) << "no active window";
        QTest::sendKeyEvent(QTest::Click, FocusWindow(), Qt::Key_unknown, QString(character), {});
    }
    Settle();
}

}
