/*
 * Lets a seeded random generator use the program for many steps and fails on unhandled errors or
 * lost keyboard focus. The constructor prepares a folder, a local library, a release and fake
 * desktop services, then restarts the program with tray, news and updates. Walk repeats Step,
 * which looks at the state of the window and picks one action: a click, a key, a text, a fault of
 * the service or a choice in the tray. The choices come from m_random, so the order of calls to it
 * shapes the walk.
 */
#include "base/ErrorSink.h"
#include "base/Files.h"
#include "core/local/LocalLibraryStore.h"
#include "tests/core/QuarkBinding.h"
#include "tests/desktop/mainwindow/ProgramTest.h"
#include "tests/desktop/shell/FakeTray.h"
#include "tests/platform/desktop/FakeNoticeService.h"
#include "tests/platform/desktop/FakeOpener.h"
#include "tests/updates/TestInstallation.h"
#include "ui/Button.h"

#include <QClipboard>
#include <QFileDialog>
#include <QLineEdit>
#include <QThread>
#include <QTimer>
#include <QWheelEvent>

#include <random>

namespace Quillmere {
namespace {

// Names that stand here more than once are pressed more often: Return is three of the 31.
const QString Keys =
    "Return Return Return Esc Tab Tab Backtab Up Down Left Right Space Home End PgUp PgDown Del F2 F5 Menu "
    "Backspace Ctrl+A Ctrl+C Ctrl+X Ctrl+V Ctrl+F Shift+Down Shift+End Alt+Return Alt+Up Alt+Left";
// The entries are split at the bars. Write turns a tab into the Tab key and a line break into
// Return, so the first entry can fill in and send the sign-in form.
const QString Texts = "lin@example.com\tsecret123\n|wang@example.com\tsecret123\n|混凝土\n|退回|a/b:\n|12|"
                      "https://baidu.share.tarvane.test/s/1sampleCode?pwd=8k2m";

/// Hands that do anything anywhere, to find what nobody thinks of: crashes, errors that nobody handles, and places
/// where no key arrives any more. Each step is printed. README.md tells how to let them go on.
class RandomHands : TestInstallation, public ProgramTest, public testing::WithParamInterface<int>
{
protected:
    using ProgramTest::Folder;

    // TestInstallation is the first base, so Root is ready when ProgramTest's constructor needs it
    // for the service's folder.
    RandomHands() : ProgramTest({.Folder = Root + "/service"})
    {
        Tell("WALK=\"" + m_walk.join(' ') + '"');
        // Rethrowing inside EXPECT_NO_THROW makes an unhandled error a failure of the test, with
        // the module's name beside it.
        SetErrorSink([](const std::exception_ptr& error, const char* module, bool isUnhandled) {
            EXPECT_NO_THROW(if (isUnhandled) std::rethrow_exception(error)) << module;
        });
        for (const char* place : {"HOME", "XDG_DATA_HOME", "XDG_DATA_DIRS"}) // else the developer's own come to harm
            qputenv(place, Folder.path().toUtf8());
        m_opener.Install();
        for (const QString& file : m_files) {
            MakeFolderOf(file);
            ReplaceFile(file, "1");
        }
        LocalLibraryStore(Folder.filePath("LocalLibrary")).AddRoot(Folder.filePath("标准"));
        MakeRelease(2).Publish(Root + "/service");
        Options.HasTray = Options.HasNews = true;
        Options.Start = {.Root = Root, .HasRecovered = true}; // the user decides when to update
        Options.Updates = {Deployment::OfBuild(), Service->ConnectAll().FileServers};
        // ProgramTest's constructor has already opened a window with the plain options; only a new
        // one takes up those set here.
        Restart();
        Await("共 ");
        // A loop level above zero means that a nested event loop is running, and the walk can't go
        // on until it returns. Closing the window in front lets it do so.
        m_rescue.callOnTimeout([] {
            if (QThread::currentThread()->loopLevel() > 0 && Front())
                Front()->close();
        });
        m_rescue.start(50);
    }
    ~RandomHands() override
    {
        // The window goes first, then the tasks get a minute to finish, and only then is the sink
        // taken away, so that late errors still count.
        Program.reset();
        EXPECT_TRUE(FinishTasks(std::chrono::minutes(1)));
        SetErrorSink({});
    }

    /// Signs a user in and binds their Quark drive, so that they have both drives.
    void SignIn()
    {
        ClickOn("登录账户");
        Await("登录Tarvane");
        Write("lin@example.com\tsecret123");
        ClickOn("登录");
        Await("普通用户");
        const LibraryClient& client = *Program->State().AccountClient;
        // Binding needs the user's token, so it comes after the wait for the signed-in name.
        BindQuark(client.Requests(), Program->State().User.Token());
    }

    void Walk()
    {
        // Stops at the first failure, so the last step printed is the one that led to it.
        for (int step = 0; step < m_walk.value(1).toInt() && !HasFailure(); step++) {
            const auto start = std::chrono::steady_clock::now();
            Step();
            Settle();
            if (std::chrono::steady_clock::now() - start > std::chrono::seconds(1))
                Tell("That took more than a second.");
            // A missing third value reads as 0 and means no pause. With 200, each pause is between
            // 0 and 399 ms, about 200 on average.
            if (const int pause = m_walk.value(2).toInt(); pause > 0)
                QTest::qWait(Any(2 * pause));
        }
    }

    // Gives 0 to count - 1, so count must be above 0. As a condition, Any(4) holds three times in
    // four. An added or moved call changes the rest of the walk for the same seed.
    int Any(qsizetype count) { return int(m_random() % unsigned(count)); }

private:
    static void Tell(const QString& text) { std::fprintf(stderr, "%s\n", qPrintable(text)); }
    QString OneOf(const QStringList& texts) { return texts[Any(texts.size())]; }

    /// The window or menu that gets the keys.
    static QWidget* Front()
    {
        // An open menu gets the keys although it isn't the active window, so it is asked for
        // first.
        QWidget* const menu = QApplication::activePopupWidget();
        QWidget* const window = menu ? menu : QApplication::activeWindow();
        return window && window->isVisible() ? window : nullptr;
    }

    void Restart()
    {
        m_tray.emplace(); // takes one icon
        Open();
    }

    void Step()
    {
        // The first branches deal with states that leave no free choice. After them the number
        // works as a percentage: below 50 clicks, 50 to 84 presses a key, 85 to 91 writes a text,
        // and so on; 88 would write.
        const int kind = Any(100);
        if (Program->IsClosed())
            Restart();
        else if (Program->isHidden())
            ChooseInTray(OneOf(m_tray->Menu()));
        else if (!Front())
            Return();
        else if (auto* files = qobject_cast<QFileDialog*>(Front()))
            Answer(*files);
        else if (kind < 50)
            Click(Any(4) ? *Front() : *Program);
        else if (kind < 85)
            Press(OneOf(Keys.split(' ')));
        else if (kind < 92)
            Write(OneOf(Texts.split('|')));
        else if (kind < 94)
            Program->resize(700 + Any(900), 500 + Any(500));
        else if (kind < 95)
            Front()->close();
        else if (kind < 96)
            m_desktop.Tell("ActionInvoked", "default"); // a click on the last notice
        else if (kind < 98)
            Service->FailNext({.What = Fault::Kind(Any(3)), .Duration = std::chrono::milliseconds(Any(500))});
        else
            QTest::qWait(Any(40));
    }

    void Return()
    {
        Program->activateWindow();
        EXPECT_TRUE(WaitFor(Front)) << "nothing gets the keys any more";
    }

    void Click(const QWidget& in)
    {
        const std::vector<ShownElement> shown = ListClickable(in);
        // Clicks blindly about half the time, and half of these fall into the leftmost 180 pixels.
        if (shown.empty() || Any(2)) // often in the navigation
            return Click(in.windowHandle(), {Any(Any(2) ? 180 : in.width()), Any(in.height())});
        const auto met = [this](const ShownElement& each) -> int& { return m_met[each.Text]; };
        // Takes the text met least so far; a new one counts as 0. With counts 2, 0 and 0 the first
        // 0 wins, and the shuffled order decides which that is. Elements with the same text share
        // a count.
        const ShownElement& element = *std::ranges::min_element(shown, {}, met); // to get everywhere
        met(element)++;
        Tell(Describe({element}).trimmed());
        Click(element.Source->window()->windowHandle(), element.Source->BoxInWindow().center());
    }
    /// What can be clicked on, in any order.
    std::vector<ShownElement> ListClickable(const QWidget& in)
    {
        std::vector<ShownElement> shown = ListShown(&in);
        // Drawn once for the whole list: two times in three only click elements stay, otherwise
        // everything enabled does.
        std::erase_if(shown, [isButton = Any(3) > 0](const ShownElement& each) {
            return !each.Source->isEnabled() || (isButton && !dynamic_cast<ClickElement*>(each.Source));
        });
        std::ranges::shuffle(shown, m_random);
        return shown;
    }
    /// Each event can end the window. One that only hides still gets the next, as on a busy computer.
    void Click(QPointer<QWindow> window, QPoint place)
    {
        const Qt::MouseButton button = Any(5) ? Qt::LeftButton : Qt::RightButton;
        const auto modifiers = Any(4) ? Qt::NoModifier : Any(2) ? Qt::ControlModifier : Qt::ShiftModifier;
        const int count = Any(4) ? 1 : 2;
        Tell(QString("%1 × button %2 in ").arg(count).arg(button) + window->title());
        QTest::mouseMove(window, place);
        // The QPointer turns null when the window is deleted, so it is tested again before each
        // event.
        for (int i = 0; i < count && window; i++) {
            QTest::mousePress(window, button, modifiers, place);
            // One press in ten becomes a drag of up to 100 pixels each way, with the release at
            // the new place.
            if (window && !Any(10))
                QTest::mouseMove(window, place += QPoint(Any(200) - 100, Any(200) - 100));
            if (window)
                QTest::mouseRelease(window, button, modifiers, place);
            QTest::lastMouseTimestamp -= 400; // the next one makes it a double-click
        }
        // Moves the time on, so that the next step's press isn't taken for the second half of a
        // double-click.
        QTest::lastMouseTimestamp += 1000;
        // An angle of 360 is three notches of a common wheel, up or down.
        QWheelEvent wheel(place, place, {}, {0, Any(2) ? 360 : -360}, {}, {}, Qt::NoScrollPhase, false);
        if (window && !Any(5))
            QCoreApplication::sendEvent(window, &wheel);
    }

    void Press(const QString& name, const QString& text = {})
    {
        Tell(name + text + " in " + (Front() ? Front()->windowTitle() : ""));
        // A text goes as an unknown key that carries the character, so letters without a key of
        // their own, such as 混, can be typed too.
        const QKeyCombination key = text.isEmpty() ? QKeySequence::fromString(name)[0] : Qt::Key_unknown;
        for (const bool isPress : {true, false}) {
            if (const QWidget* window = Front()) // the press may have closed the one before
                QTest::simulateEvent(window->windowHandle(), isPress, key.key(), key.keyboardModifiers(), text, false);
        }
    }
    void Write(const QString& text)
    {
        // Leaves the text on the clipboard, so that a later Ctrl+V has something to paste.
        QGuiApplication::clipboard()->setText(text);
        for (const QChar character : text)
            character == '\n' ? Press("Return") : character == '\t' ? Press("Tab") : Press({}, character);
    }

    void Answer(QFileDialog& dialog)
    {
        const QString file = OneOf(m_files);
        const bool wantsFolder = dialog.fileMode() == QFileDialog::Directory;
        // Finds the name field of Qt's own dialog by its object name. When a folder is wanted, the
        // one that holds the file is given.
        dialog.findChild<QLineEdit*>("fileNameEdit")->setText(wantsFolder ? QFileInfo(file).path() : file);
        Tell("choose " + file);
        // QFileDialog makes done protected, while QDialog has it public.
        static_cast<QDialog&>(dialog).done(Any(4) ? QDialog::Accepted : QDialog::Rejected);
    }

    void ChooseInTray(const QString& item)
    {
        Tell(item + " in the tray");
        QTest::qWait(200); // nobody is faster, and Qt wouldn't notice that the window was gone
        m_tray->Choose(item);
    }

    /// Seed, steps, and the milliseconds between two of them.
    const QStringList m_walk = qEnvironmentVariable("WALK", QString("%1 1000").arg(GetParam())).split(' ');
    // Reads the seed from m_walk, which therefore has to be declared before it.
    std::mt19937 m_random{m_walk[0].toUInt()};
    const QStringList m_files{Folder.filePath("标准/规范.pdf"), Folder.filePath("标准/图/空/a b&c.xlsx")};
    FakeOpener m_opener;
    FakeNoticeService m_desktop;
    std::optional<FakeTray> m_tray;
    std::map<QString, int> m_met;
    QTimer m_rescue; // from those of Qt's own menus and questions that return only when they close
};

TEST_P(RandomHands, DoNoHarm)
{
    if (Any(4))
        SignIn();
    Walk();
}

// The end is left out, so the seeds are 1 to 8. If WALK is set, it replaces the parameter, and all
// eight start from the same seed.
INSTANTIATE_TEST_SUITE_P(Walks, RandomHands, testing::Range(1, 9));

}
}
