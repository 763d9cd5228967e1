/*
 * Plays whole sessions of a user with the library window, from the search to the saved file, and
 * across restarts on the same folder and service. Most checks read the texts shown on the screen;
 * others look at the saved files and settings. Start waits for the list of documents, while Open
 * only shows the window, for a test in which the list can't load.
 */
#include "tests/desktop/mainwindow/ProgramTest.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "tests/platform/HangingDrive.h"

#include <QDir>

#include <thread>

namespace Quillmere {
namespace {

using namespace std::chrono_literals;

class LibraryWindowTest : public ProgramTest
{
protected:
    QStringList Files() const { return QDir(Folder.filePath("下载")).entryList(QDir::Files); }
    // The title must be in the catalogue exactly as given, for the result of the search is
    // dereferenced unchecked.
    const DocumentDetail& Document(const QString& title) const
    {
        return *std::ranges::find(Service->Catalogue().Documents(), title, &DocumentDetail::Title);
    }
    void ExpectSaved(const QString& file, const DocumentDetail& document) const
    {
        EXPECT_EQ(Digest::Of(Digest::Sha256, ReadFile(Folder.filePath("下载/" + file))).toHex(),
                  document.Versions[0].Sha256.toLatin1());
    }
};

TEST_F(LibraryWindowTest, LeadsFromTheSearchToTheDocument)
{
    // At first the user takes the mouse. The first document found costs a coupon, which they don't want to spend yet.
    Type("混凝土");
    ClickOn("搜索");
    Await("搜索结果");
    ClickOn("下载资料");
    Await("登录Tarvane");
    Type("lin@example.com");
    Press(Qt::Key_Tab);
    Type("secret123");
    ClickOn("登录");
    Await("本次用券");
    ClickOn("取消");
    Await("lin");
    const auto isPreparing = [this] { return Describe(ListShown(Program.get())).contains("正在准备"); };
    // Refusing the coupon must also end the preparation. Only when that text has gone does the
    // empty folder show that nothing was saved.
    ASSERT_TRUE(WaitFor([&] { return !isPreparing(); }));
    EXPECT_EQ(Files(), QStringList());
    ClickOn("下载资料");
    Await("本次用券");
    ClickOn("确认用券");
    Await("下载完成");
    ASSERT_EQ(Files().size(), 1);
    ExpectSaved(Files()[0], Document("钢管混凝土拱桥技术规范"));
    ClickOn("已下载文件");
    Await(QFileInfo(Files()[0]).completeBaseName());
    ClickOn("资料库");

    // Then they take the keyboard. The download comes to a halt, and the user goes on with it another day.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "/file/", .Duration = 1h, .After = 1'000});
    // The hour outlasts the test, so this download can't finish by itself and still runs when the
    // window is asked to close.
    Press(Qt::Key_F, Qt::ControlModifier);
    Type("清水混凝土饰面试验");
    Press(Qt::Key_Return);
    Await("共 1 条资料");
    Press(Qt::Key_Down);
    Press(Qt::Key_Tab);
    Press(Qt::Key_Tab);
    Press(Qt::Key_Return);
    Await("正在下载");
    Program->Close();
    Await("下载任务仍在运行，请等待完成，或暂停任务后再退出。");
    EXPECT_FALSE(Program->IsClosed());
    Press(Qt::Key_Tab);
    Press(Qt::Key_Return);
    Await("已暂停");
    Press(Qt::Key_Escape);
    Program->Close();
    EXPECT_TRUE(Program->IsClosed());

    // A new window on the same folder and service: the sign-in and the halted download have to
    // come from what the last one kept.
    Start();
    Await("已暂停");
    Await("lin");
    ClickOn("下载任务");
    ClickOn("继续下载");
    Await("下载完成");
    ASSERT_EQ(Files().size(), 2);
    ExpectSaved(Files()[1], Document("清水混凝土饰面试验方法"));
    EXPECT_TRUE(Program->Downloads().Entries().IsPanelOpen());
    ClickOn("我的收藏");
    EXPECT_FALSE(Program->Downloads().Entries().IsPanelOpen());
}

TEST_F(LibraryWindowTest, RemembersHowItWasLeft)
{
    const QString file = WindowPreferences::Filename(Folder.path());
    Program->Close();
    const WindowPreferences left = WindowPreferences::Load(file);
    // The width is the one that Open sets.
    EXPECT_EQ(left.Width, 1320);
    EXPECT_FALSE(left.CollapsedNavigation);

    Start();
    ClickOn("收起导航");
    Program->showMaximized();
    Settle();
    Program->Close();
    EXPECT_EQ(WindowPreferences::Load(file), left) << "the window was maximised, and its navigation narrow, this once";
}

TEST_F(LibraryWindowTest, GoesOnlineWhenTheUserComesBack)
{
    ClickOn("登录账户");
    Await("登录Tarvane");
    Type("lin@example.com");
    Press(Qt::Key_Tab);
    Type("secret123");
    ClickOn("登录");
    Await("普通用户");
    Program->Close();

    // The fault for the categories keeps the list away, so Open stands here in place of Start. Two
    // faults for v1/me leave the user signed out even after the first Activated; the second one
    // finds none left.
    for (const char* path : {"categories", "v1/me", "v1/me"})
        Service->FailNext({.Path = path});
    Open();
    Await("无法连接资料服务");
    Program->Activated();
    Await("共 ");
    Await("登录账户");
    Program->Activated();
    Await("普通用户");
}

TEST_F(LibraryWindowTest, FollowsTheLinkToItsFolder)
{
    // The fixture's program has to go first, so that FirstProgram can take its place and the new
    // settings aren't read too early.
    Program.reset();
    AppSettings settings;
    settings.DownloadDirectory = Folder.filePath("链接");
    settings.Save(AppSettings::Filename(Folder.path()));
    MakeFolder(Folder.filePath("下载"));
    // QFile::link takes the target first and the link's own name second.
    ASSERT_TRUE(QFile::link(Folder.filePath("下载"), settings.DownloadDirectory));
    const auto isFollowed = [this] { return Program->State().Settings.DownloadDirectory == Folder.filePath("下载"); };
    std::optional<FirstProgram> first(Folder.path());
    ASSERT_TRUE(first->IsThis());
    Start();
    EXPECT_TRUE(WaitFor(isFollowed));
    first.reset();
    Program->Activated();
    EXPECT_TRUE(WaitFor(isFollowed)) << "also when it has read the settings again, after the first program's end";
}

TEST_F(LibraryWindowTest, OpensWhileTheDriveWithTheDownloadsHangs)
{
    Program->Close();
    const QString folder = Folder.filePath("下载");
    MakeFolder(folder);
    DownloadRecord{.Target = folder + "/a.pdf", .Name = "a.pdf", .Size = 9}.Keep(
        DownloadRecord::Filename(Folder.path()));
    HangingDrive drive(folder);
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    // Frees the drive after 1000 waits of 10 ms, about ten seconds, or as soon as the test ends. A
    // start that hangs on the drive is thus let go, but too late for the limit below. The thread
    // is declared after the drive, so it is joined before the drive is destroyed.
    const std::jthread rescue([&](std::stop_token stop) {
        for (int i = 0; i < 1000 && !stop.stop_requested(); i++)
            std::this_thread::sleep_for(10ms);
        drive.End();
    });
    const auto start = std::chrono::steady_clock::now();
    Start();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 10s);
}

}
}
