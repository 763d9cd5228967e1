/*
 * Drives the upload window through the texts it shows and checks what reaches a simulated service,
 * once with each of two drives. Tests write local files, hand them to Open, arm faults for coming
 * requests and then click, type or wait. A fault has to be armed before the action whose request
 * it is to hit. Where a result is counted, the count comes from the service and not from the
 * window's own messages.
 */
#include "tests/base/QuickClock.h"
#include "tests/desktop/mainwindow/transfers/TransferRun.h"
#include "tests/platform/HangingDrive.h"

#include <QApplication>
#include <QDir>
#include <QPointer>
#include <QRegularExpression>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

class UploadTest : public testing::TestWithParam<const char*>
{
protected:
    // The local source path. Uploaded takes the name without this folder: what At("一") yields here
    // is looked up as 一 on the drive.
    QString At(const QString& path) const { return Sample.Disk.filePath("资料/" + path); }
    void Write(const QString& path, const QByteArray& content) const
    {
        MakeFolderOf(At(path));
        ReplaceFile(At(path), content);
    }

    // Leaves the window ready to start. For Baidu the target folder is handed over with the files,
    // for Quark the drive is first picked in the window. The wait that ends either way keeps a
    // test from clicking too early.
    void Open(const QStringList& paths)
    {
        if (IsBaidu()) { // as from there
            Run.Transfers.Upload(paths, {{"", "Tarvane"}});
            return AwaitShown("Tarvane只能写入百度网盘的“apps / Tarvane”及其子文件夹。");
        }
        Run.Transfers.Upload(paths);
        AwaitShown("尚未选择网盘");
        ClickShown("夸克网盘");
        AwaitShown("选择文件夹进入");
    }
    /// Waits for a text. It may take long on a busy machine.
    static void Await(const QRegularExpression& text)
    {
        // The active window is looked up anew on each try, so one that opens during the wait is
        // found too. A timeout marks the test as failed but doesn't end it.
        const auto shows = [&] { return Describe(ListShown(QApplication::activeWindow())).contains(text); };
        EXPECT_TRUE(WaitFor(shows)) << qPrintable(text.pattern());
    }
    static void ClickNameField()
    {
        for (const ShownElement& element : ListShown(QApplication::activeWindow())) {
            if (element.Kind == ElementKind::TextBox)
                return Click(element.Source);
        }
    }
    // The request takes effect and then its answer is lost, so the client can't know what became
    // of it. Refuse, in contrast, answers with an error status.
    void Fail(const QByteArray& path) const { Sample.Service->FailNext({.Path = path, .After = Fault::NoAnswer}); }

    void Refuse(const QByteArray& path, int status = 403) const
    {
        Sample.Service->FailNext({.What = Fault::Kind::Reply, .Path = path, .Status = status});
    }

    // A name that isn't found gives a default plan instead of an error. For a folder the plan
    // counts the files inside, such as the 1000 in 批量.
    CloudTransferPlan Uploaded(const QString& name) const
    {
        const auto root = Sample.FindSent(GetParam(), name);
        return root ? Sample.Client.PlanCloudTransfer(Sample.Session, *root, {}) : CloudTransferPlan();
    }
    bool IsBaidu() const { return GetParam() == QString("baidu"); }

    // The order matters: Run is built from Sample and Time, and as members are destroyed in
    // reverse, it goes before both of them and before End.
    const QuickClock Time;
    const WorkersEnd End;
    const TransferSample Sample{"baidu", {}};
    TransferRun Run{Sample, SystemClock, Patience(Time)};
};

/// One of the files may have arrived when the connection breaks. The user only has to sign in again.
TEST_P(UploadTest, BringsEachOfManyFilesOnceThoughTheConnectionBreaks)
{
    constexpr int count = 1000;
    // The remainder spreads the files over seven subfolders, 0 to 6: number 8 becomes 批量/1/8.bin.
    // With these and 批量 itself, the final message counts 1000 + 7 + 1 = 1008 items.
    for (int i = 0; i < count; i++)
        Write(QString("批量/%1/%2.bin").arg(i % 7).arg(i), QByteArray::number(i));
    Open({At("批量")});
    ClickShown("开始上传");
    // The pattern needs two digits, so the wait ends at 10 or more and not at 9. The faults below
    // then meet an upload that is well under way.
    Await(QRegularExpression("正在上传 [1-9]\\d+/"));   // of the files, so many are there
    Fail(IsBaidu() ? "upload/finish" : "upload/start"); // the Quark drive is asked what became of the former
    Refuse("upload/start", 401);
    AwaitShown("登录已过期，请重新扫码登录。 已完成的项目予以保留。");
    EXPECT_LT(Uploaded("批量").Files(), count);
    // The same user comes back. No click follows, so the upload has to go on from this alone.
    Run.State.User.SignIn("s", *Run.State.User.User());
    Await(QRegularExpression("上传完成，共 1008 项。"));
    // Exactly the count: a file that arrived twice would make it larger, a lost one smaller.
    EXPECT_EQ(Uploaded("批量").Files(), count);
}

TEST_P(UploadTest, GoesOnWithFilesAsTheyAreNow)
{
    Write("一/a.txt", "1");
    Write("一/b.txt", "1");
    Open({At("一")});
    const char* const start = "upload/start";
    // Stops the first try, so that a file can change between two tries in the same window.
    Refuse(start);
    ClickShown("开始上传");
    AwaitShown("已完成的项目予以保留。");
    Write("一/a.txt", "longer");
    // Holds the request back for 300 ms, so that the cancelling click comes while it is under way.
    Sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = start, .Duration = 300ms});
    ClickShown("开始上传");
    ClickShown("关闭 / 取消上传");
    AwaitShown("上传已取消，已完成的项目予以保留。");
    ClickAgain(IsBaidu() ? 500 : 900);
    ClickShown("开始上传");
    AwaitShown("上传完成，共 3 项。");
    // "longer" has 6 bytes and the unchanged b.txt has 1. With the content of the first try it
    // would be 2. The 3 items above are these two files and their folder.
    EXPECT_EQ(Uploaded("一").TotalBytes, 7);
    AwaitEnabled("关闭 / 取消上传");
    Click(*QApplication::activeWindow(), "关闭 / 取消上传");
    EXPECT_FALSE(Run.Transfers.HasTransfer());
}

/// An unplugged disk would take all of them away.
TEST_P(UploadTest, LeavesOutWhatIsDeletedBeforeItsTurn)
{
    Write("五/a.txt", "1");
    Write("五/b/c.txt", "1");
    Write("五/d.txt", "1");
    Open({At("五")});
    Refuse("upload/start");
    ClickShown("开始上传");
    AwaitShown("已完成的项目予以保留。");
    // Takes the subfolder away together with c.txt, but the message counts and names the file
    // alone. a.txt and d.txt remain, hence the 2 files below.
    QDir(At("五/b")).removeRecursively();
    ClickShown("开始上传");
    AwaitShown("1 个源文件已删除或替换，未上传：c.txt。");
    EXPECT_EQ(Uploaded("五").Files(), 2);

    // Now the files themselves are chosen and not a folder around them. A deleted one is to be
    // reported in the same way.
    Open({At("五/a.txt"), At("五/d.txt")});
    Refuse("upload/start");
    ClickShown("开始上传");
    AwaitShown("已完成的项目予以保留。");
    QFile::remove(At("五/a.txt"));
    ClickShown("开始上传");
    AwaitShown("1 个源文件已删除或替换，未上传：a.txt。");
}

TEST_P(UploadTest, LetsGoOfADriveThatDoesNotAnswer)
{
    Write("死/a.txt", "1");
    Write("b.txt", "1");
    Open({At("死/a.txt"), At("b.txt")});
    // Mounted once the window is open, so the local check that starts with the click runs into it.
    // It lives until the test ends, so the window has to close without an answer from there.
    const HangingDrive drive(At("死"));
    if (!drive.IsMounted())
        GTEST_SKIP() << "Nothing can be mounted here";
    ClickShown("开始上传");
    AwaitShown("正在检查本地文件…");
    Press(Qt::Key_Escape);
    AwaitShown("正在取消…");
    // The first Escape asks to cancel, the second doesn't wait for that to finish. The pointer is
    // taken before it because closing may delete the window; hidden and deleted both count as
    // closed.
    const QPointer<QWidget> window = QApplication::activeWindow();
    Press(Qt::Key_Escape);
    EXPECT_TRUE(WaitFor([&] { return !window || !window->isVisible(); }));
}

/// Whoever only wants to close the window hears first what that ends. When its user has left, it closes at once.
TEST_P(UploadTest, ClosesAtOnceOnlyWhenNothingIsOnItsWay)
{
    const Fault silence{.What = Fault::Kind::Silence, .Path = "upload/start", .Duration = 300ms};
    Write("七.txt", "7");
    Open({At("七.txt")});
    Sample.Service->FailNext(silence);
    ClickShown("开始上传");
    // During an upload Escape cancels and leaves the window open for a new start.
    Press(Qt::Key_Escape);
    AwaitShown("上传已取消，已完成的项目予以保留。");
    Sample.Service->FailNext(silence);
    ClickShown("开始上传");
    const QPointer<QWidget> window = QApplication::activeWindow();
    Run.State.User.SignOut();
    // Asked without waiting: the window has to be gone by the time SignOut returns.
    EXPECT_FALSE(window && window->isVisible());
}

/// What the drive has refused for good is another request the next time.
TEST_P(UploadTest, TellsOfATakenNameAndGoesOnElsewhere)
{
    Write("二.txt", "2");
    Open({At("二.txt")});
    ClickShown("开始上传");
    AwaitShown("上传完成，共 1 项。");
    Open({At("二.txt")}); // in place of the one that is done
    ClickShown("开始上传");
    AwaitShown("二.txt：网盘未接受操作，请检查同名项目或目录权限。");
    ClickNameField();
    // The slash makes the name invalid. The keys further down go back from the button to the field
    // and strip it, which leaves 新.
    Type("新/");
    ClickShown("新建文件夹");
    AwaitShown("请输入有效的文件名。");
    Press(Qt::Key_Tab, Qt::ShiftModifier);
    Press(Qt::Key_End);
    Press(Qt::Key_Backspace);
    // The first valid try loses its answer, the second is told that the work is still running,
    // which leaves the result open, and the third ends with the folder in the list.
    Fail("/folders");
    Press(Qt::Key_Return);
    AwaitShown("连接失败"); // but it was made, once
    Sample.Service->FailNext(
        {.What = Fault::Kind::Reply, .Path = "/folders", .Status = 200, .Json = R"({"status":"running"})"});
    ClickShown("新建文件夹");
    AwaitShown("新建文件夹的结果尚未确认，请刷新后核对。");
    ClickShown("新建文件夹");
    AwaitShown("TextBlock \"新\"");
    ClickShown("新");
    AwaitShown("当前目录没有子文件夹。");
    ClickShown("开始上传");
    AwaitShown("上传完成，共 1 项。");
    EXPECT_EQ(Uploaded("新").Files(), 1);
}

/// They may have looked around there, without a session, while they were asked to sign in.
TEST_P(UploadTest, SendsNothingIntoAFolderThatTheUserHasOnlyOpened)
{
    Write("六.txt", "6");
    Open({At("六.txt")});
    ClickNameField();
    Type("别处");
    ClickShown("新建文件夹");
    AwaitShown("TextBlock \"别处\"");
    Refuse("upload/start", 401);
    ClickShown("开始上传");
    AwaitShown("六.txt：登录已过期，请重新扫码登录。");
    // The folder is opened while nobody is signed in, so its listing fails and offers a retry.
    // Signing in then loads it but must not resume the upload, which was begun for another folder.
    ClickShown("别处");
    AwaitShown("重试");
    Run.State.User.SignIn("s", *Run.State.User.User());
    AwaitShown("当前目录没有子文件夹。");
    EXPECT_EQ(Uploaded("别处").Files(), 0);
}

TEST_P(UploadTest, OpensOneWindowForWhatWasBegun)
{
    Write("三.txt", "3");
    Write("四.txt", "4");
    Open({At("三.txt")});
    Open({At("四.txt")}); // nothing had begun
    Refuse("upload/start");
    ClickShown("开始上传");
    AwaitShown("已完成的项目予以保留。");
    // The file of the begun upload leads back to its window without a notice. A different file is
    // turned down until that upload is finished or cancelled.
    Run.Transfers.Upload({At("四.txt")});
    EXPECT_FALSE(Run.State.Notices.IsShown());
    Run.Transfers.Upload({At("三.txt")});
    EXPECT_EQ(Run.State.Notices.Current().Text, "请先完成或取消当前文件操作。");
    AwaitShown("请先完成或取消当前文件操作。"); // also in the window, which may hide the notice

    Run.State.User.Expire(*Run.State.User.User());
    bool wantsSignIn = false;
    // Subscribed after Expire, so the flag tells of the click alone. Once signed in, no second
    // click is needed: granting the wishes carries out the first.
    Run.State.User.SignInWanted += [&] { wantsSignIn = true; };
    ClickShown("开始上传");
    EXPECT_TRUE(wantsSignIn);
    Run.State.User.SignIn("s", *Run.State.User.User());
    Run.State.User.GrantWishes();
    AwaitShown("上传完成，共 1 项。");

    Run.State.User.SignOut();
    Settle();
    // Files handed over without a user aren't kept for later; the notice asks to choose them again
    // after signing in.
    Run.Transfers.Upload({At("三.txt")});
    EXPECT_EQ(Run.State.Notices.Current().Text, "登录后请重新选择上传到网盘。");
}

// The parameter also ends the test's name, as in OpensOneWindowForWhatWasBegun/quark, so it may
// consist only of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(, UploadTest, testing::Values("baidu", "quark"), [](const auto& test) { return test.param; });

}
}
