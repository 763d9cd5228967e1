/*
 * Checks how announcements reach the user, as a banner in the window and as modal dialogs one
 * after another, and how the program remembers what was read. The fixture builds Announcements on
 * the State of its frame, and Check sets off the showing. What was read is kept in
 * announcement-read.txt in the data folder, so it outlasts the object. The last test works on that
 * file alone, with fixed times.
 */
#include "desktop/mainwindow/news/Announcements.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "tests/desktop/mainwindow/FrameFixture.h"

#include <QApplication>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

class AnnouncementsTest : public FrameFixture
{
protected:
    AnnouncementsTest() : FrameFixture({.HasUrgentNews = true}) { Start(); }

    // Calling this again replaces the object as a restart would: only what is stored in the data
    // folder carries over.
    void Start(const Announcements::Updates& updates = {})
    {
        News = std::make_unique<Announcements>(State, updates);
        Frame.SetContent(News->Banner());
    }

    static QWidget* Dialog() { return QApplication::activeModalWidget(); }
    static QString Shown(const QWidget* window) { return Describe(ListShown(window)); }
    void AwaitDialog(const QString& text)
    {
        // The dialog must be active as well as visible, because the tests send it keys right
        // afterwards.
        Await([=] { return Dialog() && Dialog()->isActiveWindow() && Shown(Dialog()).contains(text); });
        Settle();
    }
    void ExpectNoDialog()
    {
        // Half a second of handling events gives an unwanted dialog the time to appear.
        QTest::qWait(500);
        EXPECT_FALSE(Dialog());
    }
    /// The user comes back to the window.
    void Return() { Frame.Activated(); }

    std::unique_ptr<Announcements> News;
};

TEST_F(AnnouncementsTest, TellsEachUntilTheUserHasReadIt)
{
    News->Check();
    AwaitDialog("服务维护通知");
    EXPECT_TRUE(Shown(&Frame).contains("欢迎使用示例资料库"));
    // A Return typed just as the dialog opens must not dismiss it. Only after Tab has moved the
    // focus does Return confirm, and the next dialog follows.
    Press(Qt::Key_Return); // meant for what the user was doing
    EXPECT_TRUE(Dialog());
    Press(Qt::Key_Tab);
    Press(Qt::Key_Return);
    AwaitDialog("新版本已发布");
    EXPECT_FALSE(Shown(Dialog()).contains("查看更新")) << "nobody has found one";
    Click(*Dialog(), "知道了");
    Click(Frame, "关闭公告");
    EXPECT_FALSE(Shown(&Frame).contains("欢迎使用示例资料库"));

    Start();
    News->Check();
    ExpectNoDialog();
    EXPECT_FALSE(Shown(&Frame).contains("欢迎使用示例资料库"));
}

TEST_F(AnnouncementsTest, WaitsUntilTheUserHasTime)
{
    bool isBusy = true;
    // Two things hold the announcements back: running work and another open window. They are
    // removed one by one, to show that each is enough by itself. The banner waits along with the
    // dialogs.
    State.Work.Add({.IsRunning = [&] { return isBusy; }});
    auto* payment = new Window({.Title = "支付", .Size = {200, 100}, .Owner = &Frame}, new Border({}));
    payment->Show();
    News->Check();
    ExpectNoDialog();
    isBusy = false;
    Return();
    ExpectNoDialog();
    EXPECT_FALSE(Shown(&Frame).contains("欢迎使用示例资料库"));
    payment->Close();
    AwaitDialog("服务维护通知");
    Dialog()->close();
}

TEST_F(AnnouncementsTest, OffersTheUpdateOnlyWhereThereIsOne)
{
    int opened = 0;
    const Announcement update{.Id = "new-version", .Revision = 1, .EndsAt = SystemClock.Now() + 24h * 9};
    for (const char* choice : {"稍后提醒", "查看更新"}) {
        // Each round starts with nothing read except the maintenance notice, which is marked for
        // an hour so that the update's dialog comes first.
        QFile::remove(Folder.filePath("announcement-read.txt"));
        const DateTime now = SystemClock.Now();
        ReadAnnouncements(Folder.path()).Remember({.Id = "maintenance", .Revision = 1}, now + 1h, now);
        Start({.AreOffered = []() -> Task<bool> { co_return true; }, .Open = [&] { opened++; }});
        News->Check();
        AwaitDialog(choice);
        Click(*Dialog(), choice);
        const ReadAnnouncements read(Folder.path());
        // Either choice silences the update for the next 23 hours. After 25 hours it is unread
        // again if it was put off, when opened is still 0, but not if the user went to the update.
        EXPECT_FALSE(read.IsUnread(update, now + 23h));
        EXPECT_EQ(read.IsUnread(update, now + 25h), opened == 0) << choice;
    }
    EXPECT_EQ(opened, 1);
}

TEST(ReadAnnouncements, ForgetsWhatHasRunOut)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("announcement-read.txt");
    const DateTime now = *DateTime::FromText("2026-03-09T00:00:00Z");
    const auto seconds = [&](std::chrono::seconds later) { return QString::number((now + later).ToUnixTime() / 1s); };
    // A usable line is an id with its revision, a space and the Unix time until which it holds.
    // Here b has no time, c has no number, d has a field too many and e has run out, so these four
    // count as unread.
    ReplaceFile(file, ("a:1 " + seconds(1h) + "\r\nb:1\r\nc:1 x\r\nd:1 1 2\r\ne:1 " + seconds(-1h) + "\n").toUtf8());
    const auto announce = [&](const char* id, int revision = 1) {
        return Announcement{.Id = id, .Revision = revision, .StartsAt = now + -1h, .EndsAt = now + 2h};
    };
    ReadAnnouncements read(folder.path());
    EXPECT_FALSE(read.IsUnread(announce("a"), now));
    EXPECT_TRUE(read.IsUnread(announce("a"), now + 1h)) << "put off until then";
    EXPECT_FALSE(read.IsUnread(announce("a"), now + 2h)) << "it holds no more";
    // A higher revision is a new announcement, even if the earlier one was read.
    EXPECT_TRUE(read.IsUnread(announce("a", 2), now));
    for (const char* unusable : {"b", "c", "d", "e"})
        EXPECT_TRUE(read.IsUnread(announce(unusable), now));

    // The line for f is written after `read` has loaded the file, so Remember must take in what is
    // stored by then or f would be lost.
    ReadAnnouncements(folder.path()).Remember(announce("f"), now + 1h, now); // another copy of the program
    // An id with a space would break the line's format. It stays out of the file, and this object
    // alone remembers it.
    read.Remember(announce("g g"), now + 1h, now);
    read.Remember(announce("h"), now + 2h, now);
    EXPECT_EQ(QString(ReadFile(file)),
              "a:1 " + seconds(1h) + "\r\nf:1 " + seconds(1h) + "\r\nh:1 " + seconds(2h) + "\r\n");
    EXPECT_FALSE(read.IsUnread(announce("g g"), now));
}

}
}
