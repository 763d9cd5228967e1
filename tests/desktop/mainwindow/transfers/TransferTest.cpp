/*
 * Checks transfers of a folder from one cloud drive to the other, through the window and against
 * sample drives. Most of the tests break a transfer off at a chosen request, by a fault, a
 * sign-out or a restart, then let it go on and compare the copy, the free transfers and the cache
 * on disk. TransferTest runs each test in both directions and can restart its program on the same
 * sample, while the tests of OneTransfer build a sample and a program of their own. A fault has to
 * be queued before the step that sends its request.
 */
#include "desktop/mainwindow/account/AccountController.h"
#include "desktop/mainwindow/account/AccountEntry.h"
#include "tests/core/ServiceFixture.h"
#include "tests/desktop/mainwindow/transfers/TransferRun.h"
#include "ui/Prompts.h"

#include <QApplication>
#include <QDir>
#include <QTest>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

constexpr int FreeTransfers = 5;

// A path that ends in a slash is an empty folder. The files have 1000 + 1,500,000 + 10 = 1,501,010
// bytes, which the window shows as 3 files of 1.4 MB.
const std::vector<Sample::SampleFile> Tree = {
    {"项目/图纸/a.pdf", 1000}, {"项目/图纸/b.bin", 1'500'000}, {"项目/空/"}, {"项目/c.pdf", 10}};

// The parameter names the drive that the folder comes from, and the copy goes to the other one.
// Sample keeps the drives and the disk for the whole test, while Start changes the program that
// works on them.
class TransferTest : public testing::TestWithParam<const char*>
{
protected:
    TransferTest() { Start("下载"); }

    /// Starts the program with this folder for downloads, below which transfers keep their files.
    void Start(const QString& downloads)
    {
        Program.reset();
        Program = std::make_unique<TransferRun>(Sample, Time);
        Program->State.Settings.DownloadDirectory = Sample.Disk.filePath(downloads);
    }

    CloudFile Source() const { return Sample.Find(GetParam(), "项目"); }
    // The QString makes this a comparison of texts, where two plain pointers would be compared by
    // address.
    bool IsFromBaidu() const { return GetParam() == QString("baidu"); }
    /// Opens the window, and waits until it is ready to begin.
    void Open()
    {
        Program->Transfers.Transfer(Source());
        AwaitShown("共 3 个文件 · 1.4 MB\n临时空间预计 ");
        // With Quark as the target the window is ready at this point. With Baidu as the target the
        // user first has to enter the upload folder.
        if (IsFromBaidu())
            return;
        AwaitShown("当前目录仅浏览，请点击“进入Tarvane上传目录”。");
        ClickShown("进入Tarvane上传目录");
        AwaitShown("我的网盘/apps/Tarvane");
    }
    void Fail(const QByteArray& path, std::optional<qint64> after = {}) const
    {
        Sample.Service->FailNext({.Path = path, .After = after});
    }
    /// Begins a transfer that breaks off when its first folder may have been made.
    void Interrupt()
    {
        Open();
        // The run is not a patient one, so this single lost answer ends the transfer, and the
        // program cannot know whether the folder is there.
        Fail("/folders", Fault::NoAnswer);
        ClickShown("确认互传");
        AwaitShown("已完成项和缓存保留；重试会复用原任务编号。");
    }

    // Gives the files of the copy in the other drive, or an empty map when that drive has no such
    // folder.
    std::map<QString, QString> Copy(const QString& name) const
    {
        const auto root = Sample.FindSent(IsFromBaidu() ? "quark" : "baidu", name);
        return root ? Sample.Contents(*root) : std::map<QString, QString>();
    }
    /// The Quark drive has a folder of that name already.
    QString FirstName() const { return IsFromBaidu() ? "项目 (1)" : "项目"; }
    QString SecondName() const { return IsFromBaidu() ? "项目 (2)" : "项目 (1)"; }
    int FreeLeft() const { return Sample.Client.Coupons("s", {}).TransferFree.value_or(-1); }

    const TestClock Time;
    const WorkersEnd End;
    const TransferSample Sample{GetParam(), Tree, Time, FreeTransfers};
    std::unique_ptr<TransferRun> Program;
};

TEST_P(TransferTest, CopiesAFolderAsOftenAsTheUserWants)
{
    const auto original = Sample.Contents(Source());
    int sent = 0;
    Program->Transfers.Sent += [&](const CloudDrive&) { sent++; };
    Open();
    ClickShown("确认互传");
    AwaitShown("互传完成，共 3 个文件。目标：我的网盘");
    EXPECT_EQ(Copy(FirstName()), original);
    EXPECT_TRUE(Copy(SecondName()).empty());
    ClickShown("再次互传");
    AwaitShown("互传完成，共 3 个文件。目标：我的网盘");
    EXPECT_TRUE(WaitFor([&] { return sent == 2; }));
    EXPECT_EQ(Copy(SecondName()), original);
    EXPECT_EQ(FreeLeft(), FreeTransfers - 2);
}

/// The user has chosen another folder since, and is offline at first.
TEST_P(TransferTest, GoesOnAfterARestart)
{
    Interrupt();
    Press(Qt::Key_Escape);
    EXPECT_TRUE(Program->Transfers.HasTransfer());
    EXPECT_FALSE(Program->State.Work.IsOtherWindowOpen());
    Program->Transfers.ShowTransfer();
    AwaitShown("重试未完成项目（先核验）");

    Start("别处");
    EXPECT_TRUE(WaitFor([this] { return Program->Transfers.HasTransfer(); }));
    Fail("/files");
    Program->Transfers.ShowTransfer();
    AwaitShown("目标目录刷新失败：连接失败，请检查网络后重试。");
    AwaitShown("放弃未完成任务并清理缓存");
    ClickShown("继续未完成项目（先核验）");
    AwaitShown("互传完成，共 3 个文件。");
    EXPECT_EQ(Copy(FirstName()), Sample.Contents(Source()));
    // The folder whose answer was lost is not made a second time, as that would have taken the
    // next name.
    EXPECT_TRUE(Copy(SecondName()).empty());
    EXPECT_EQ(FreeLeft(), FreeTransfers - 1);
    // A transfer keeps the cache folder that it began with, so what has to be cleared lies below
    // 下载, though the setting says 别处 by now.
    EXPECT_TRUE(QDir(Sample.Disk.filePath("下载/.Tarvane互传缓存")).isEmpty());
    EXPECT_TRUE(QDir(Sample.Disk.filePath("transfers")).isEmpty());
}

TEST_P(TransferTest, LeavesNothingReservedWhenGivenUp)
{
    Interrupt();
    // The transfer that broke off still holds one: 5 - 1 = 4. Giving it up has to bring the number
    // back to 5.
    EXPECT_EQ(FreeLeft(), FreeTransfers - 1);
    // Giving up has to work without the source too, so the run from Baidu deletes it.
    const CloudFile source = Source();
    if (IsFromBaidu())
        Sample.Delete(source);
    Start("下载");
    EXPECT_TRUE(WaitFor([this] { return Program->Transfers.HasTransfer(); }));
    Program->Transfers.ShowTransfer();
    AwaitShown("放弃未完成任务并清理缓存");
    // The first attempt to give the reservation back fails. The task and its button have to stay
    // then, so that a second click can finish the job.
    Fail("/coupon-operations/");
    ClickShown("放弃未完成任务并清理缓存");
    AwaitShown("连接失败，请检查网络后重试。");
    ClickShown("放弃未完成任务并清理缓存");
    AwaitShown("已清理本地任务及缓存。");
    EXPECT_EQ(FreeLeft(), FreeTransfers);
    EXPECT_TRUE(QDir(Sample.Disk.filePath("下载/.Tarvane互传缓存")).isEmpty());
    if (!IsFromBaidu())
        Open(); // a new one, in place of the window for the old
}

TEST_P(TransferTest, KeepsTheWindowOfWhatHasBegun)
{
    Interrupt();
    Program->Transfers.Transfer(Source());
    EXPECT_FALSE(Program->State.Notices.IsShown());
    Program->Transfers.Upload({"/etc/hostname"});
    EXPECT_EQ(Program->State.Notices.Current().Text, "请先完成或取消当前文件操作。");
    Program->State.User.SignOut();
    Settle();
    EXPECT_FALSE(Program->Transfers.HasTransfer()) << "it was that user's";
}

/// A session that expires keeps the window. The user's own leave closes it, in the middle of a file too.
TEST_P(TransferTest, GoesOnWhenItsUserIsBack)
{
    const CloudFile source = Source();
    Account& user = Program->State.User;
    const AccountUser self = *user.User();
    Open();
    Sample.Service->FailNext({.What = Fault::Kind::Reply, .Path = "/source/", .Status = 401, .Code = "UNAUTHORIZED"});
    ClickShown("确认互传");
    AwaitShown("登录已过期，请重新扫码登录。");
    EXPECT_FALSE(user.IsSignedIn());
    // Queued before the sign-in, because the transfer goes on by itself once its user is back. The
    // 200 ms of silence then hold it in the middle of a file.
    Sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = "/source/", .Duration = 200ms});
    user.SignIn("s", self);
    AwaitShown("取消当前互传");
    EXPECT_TRUE(Program->State.Work.RefusingExit());
    user.SignOut();
    Settle();
    EXPECT_FALSE(Program->Transfers.HasTransfer());
    // The work counts as ended at once, though the worker may still be waiting for the service.
    // The 300 ms below outlast the 200 ms of silence.
    EXPECT_FALSE(Program->State.Work.AnyRunning());
    QTest::qWait(300); // until the worker has noticed
    user.SignIn("s", self);
    Program->Transfers.Transfer(source);
    AwaitShown("继续未完成项目（先核验）");
    ClickShown("继续未完成项目（先核验）");
    AwaitShown("互传完成，共 3 个文件。");
    EXPECT_EQ(Copy(FirstName()), Sample.Contents(source));
    EXPECT_EQ(FreeLeft(), FreeTransfers - 1);
}

INSTANTIATE_TEST_SUITE_P(, TransferTest, testing::Values("baidu", "quark"),
                         [](const auto& test) { return test.param; });

// For tests that need drives or a number of free transfers of their own. Time and End are members,
// so they outlive the sample and the program that a test creates locally.
class OneTransfer : public testing::Test
{
protected:
    const TestClock Time;
    const WorkersEnd End;
};

TEST_F(OneTransfer, NamesWhatHoldsItUpAndGoesOnWithoutIt)
{
    const TransferSample sample("baidu", Tree, Time, 1);
    TransferRun program(sample, Time);
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    AwaitEnabled("确认互传");
    const CloudFile root = sample.Find("baidu", "项目");
    // The window has made its plan by now, so the file disappears between the plan and the
    // download.
    for (const CloudTransferItem& item : sample.Client.PlanCloudTransfer(sample.Session, root, {}).Items) {
        if (item.File->Name == "a.pdf")
            sample.Delete(*item.File);
    }
    ClickShown("确认互传");
    AwaitShown("失败阶段：下载到本地。a.pdf：");
    ClickShown("重试未完成项目（先核验）");
    AwaitShown("互传完成，共 2 个文件。目标：我的网盘；1 个源文件已删除或替换，未互传：a.pdf。");
    AwaitShown("源文件已删除或替换");
    EXPECT_TRUE(Find(*QApplication::activeWindow(), "关闭")->HasFocus());
    sample.ExpectCopied();
}

TEST_F(OneTransfer, HearsOneClickOfTwo)
{
    // The second click comes 500 or 900 ms after the first, when the window already shows other
    // buttons. It must not start anything, so nothing may be running after it.
    for (const int later : {500, 900}) {
        const TransferSample sample("baidu", Tree, SystemClock, 5);
        TransferRun program(sample);
        program.Transfers.Transfer(sample.Find("baidu", "项目"));
        ClickShown("确认互传");
        AwaitShown("互传完成，共 3 个文件。");
        ClickAgain(later);
        EXPECT_FALSE(program.State.Work.AnyRunning()) << later;
        // No duration is given here, unlike in other tests: the download has to stay under way
        // until it is cancelled.
        sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = "/source/"});
        ClickShown("再次互传");
        AwaitShown("下载到本地");
        ClickShown("取消当前互传");
        AwaitShown("互传已取消，已完成项保留；可重试剩余项目。");
        ClickAgain(later);
        EXPECT_FALSE(program.State.Work.AnyRunning()) << later;
        AwaitShown("放弃未完成任务并清理缓存");
    }
}

/// When that fails, the transfer goes on as after every other end.
TEST_F(OneTransfer, GivesItsCouponBackBeforeItsUserSignsOut)
{
    const TransferSample sample("baidu", Tree, SystemClock, 1);
    TransferRun program(sample);
    AccountController accounts(program.State);
    const std::unique_ptr<Element> entry(accounts.Entry());
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = "/source/"});
    sample.Service->FailNext({.Path = "logout"});
    ClickShown("确认互传");
    AwaitShown("下载到本地");
    EXPECT_EQ(sample.Client.Coupons("s", {}).TransferFree, 0);
    accounts.Open();
    ClickShown("退出登录");
    AwaitShown("退出失败，请检查网络后重试。");
    // The one free transfer is released before the failed logout is reported, so it is there again
    // when the user stays and retries.
    EXPECT_EQ(sample.Client.Coupons("s", {}).TransferFree, 1);
    Press(Qt::Key_Escape);
    program.Transfers.ShowTransfer();
    ClickShown("重试未完成项目（先核验）");
    AwaitShown("互传完成，共 3 个文件。");
}

TEST_F(OneTransfer, PreparesAgainWhenTheUserComesBack)
{
    const TransferSample sample("baidu", Tree, Time, 1);
    TransferRun program(sample, Time);
    const CloudFile source = sample.Find("baidu", "项目");
    sample.Service->FailNext({.Path = "/me/drive/files"});
    program.Transfers.Transfer(source);
    AwaitShown("连接失败，请检查网络后重试。");
    QWidget* const dialog = QApplication::activeWindow();
    // Leaving for the main window and coming back is what makes the dialog prepare again, as
    // nothing is clicked.
    program.Frame.activateWindow();
    Settle();
    dialog->activateWindow();
    AwaitShown("共 3 个文件 · 1.4 MB");
    AwaitEnabled("确认互传");
}

TEST_F(OneTransfer, AsksOnceForTheDriveThatItLacks)
{
    const TransferSample sample("baidu", Tree, Time, 1);
    TransferRun program(sample, Time);
    sample.Client.QuarkUnbind("s", {});
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    AwaitShown("夸克网盘授权");
    Press(Qt::Key_Escape);
    // Gives a second sign-in time to appear, which would then cover 重试.
    QTest::qWait(300);
    ClickShown("重试");
    AwaitShown("等待扫码并确认授权");
    BindQuark(sample.Client.Requests(), "s");
    Press(Qt::Key_Escape); // before the program has noticed
    AwaitEnabled("确认互传");
}

/// Its service contradicts itself for a while.
TEST_F(OneTransfer, LeavesTheUserAloneWithADriveThatIsBoundAndRefuses)
{
    const TransferSample sample("baidu", Tree, Time, 1);
    TransferRun program(sample, Time);
    // The first preparation and the first retry meet one refusal each, and the second retry gets a
    // real answer.
    for (int i = 0; i < 2; i++)
        sample.Service->FailNext(
            {.What = Fault::Kind::Reply, .Path = "quark/files", .Status = 401, .Code = "QUARK_REAUTH_REQUIRED"});
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    for (int i = 0; i < 2; i++) {
        AwaitShown("当前账号已绑定夸克网盘，请关闭弹窗后刷新。");
        Press(Qt::Key_Escape);
        QTest::qWait(300);
        ClickShown("重试");
    }
    AwaitEnabled("确认互传");
}

TEST_F(OneTransfer, PreparesAgainWhenItsDriveWasBoundElsewhere)
{
    const TransferSample sample("quark", Tree, Time, 1);
    TransferRun program(sample, Time);
    const CloudFile source = sample.Find("quark", "项目");
    sample.Client.QuarkUnbind("s", {});
    program.Transfers.Transfer(source);
    AwaitShown("夸克网盘授权");
    Press(Qt::Key_Escape);
    AwaitShown("夸克账号尚未绑定或授权已失效，请绑定或重新授权。");
    QWidget* const dialog = QApplication::activeWindow();
    const auto leaveAndReturn = [&] {
        program.Frame.activateWindow();
        Settle();
        dialog->activateWindow();
        Settle();
    };
    leaveAndReturn();
    QTest::qWait(500);
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr) << "the user has closed the sign-in";
    BindQuark(sample.Client.Requests(), "s");
    // Slows down the listing that the return sets off, so that the click below comes while it is
    // still under way.
    sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = "quark/files", .Duration = 50ms});
    leaveAndReturn();
    Click(*dialog, "进入Tarvane上传目录"); // by which they have returned
    AwaitShown("我的网盘/apps/Tarvane");
    AwaitShown("共 3 个文件 · 1.4 MB");
}

TEST_F(OneTransfer, GoesOnWhenTheUserAuthorizesItsDrive)
{
    const TransferSample sample("quark", Tree, Time, 1);
    TransferRun program(sample, Time);
    const CloudFile source = sample.Find("quark", "项目");
    sample.Client.QuarkUnbind("s", {});
    program.Transfers.Transfer(source);
    AwaitShown("夸克网盘授权");
    // The test does not call BindQuark here. The sign-in stays open, and the transfer window
    // prepares itself once the drive is authorised.
    AwaitShown("共 3 个文件 · 1.4 MB"); // the user scans the code
}

TEST_F(OneTransfer, CanGoOnWhenItHasBegunAndItsDriveIsBoundAgain)
{
    const TransferSample sample("baidu", Tree, Time, 1);
    TransferRun program(sample, Time);
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    sample.Service->FailNext({.Path = "/folders", .After = Fault::NoAnswer});
    ClickShown("确认互传");
    AwaitShown("已完成项和缓存保留；重试会复用原任务编号。");
    sample.Client.QuarkUnbind("s", {});
    ClickShown("重试未完成项目（先核验）");
    AwaitShown("等待扫码并确认授权");
    BindQuark(sample.Client.Requests(), "s");
    Press(Qt::Key_Escape);
    // Once the drive is bound, the target folder is read again, but the transfer waits for the
    // click that follows.
    AwaitShown("目标目录已读取，可重试未完成项目。");
    ClickShown("重试未完成项目（先核验）");
    AwaitShown("互传完成，共 3 个文件。");
    sample.ExpectCopied();
}

TEST_F(OneTransfer, KeepsItsFilesWhereTheUserWants)
{
    const TransferSample sample("baidu", Tree, Time, 1);
    TransferRun program(sample, Time);
    const QString wanted = sample.Disk.filePath("大盘");
    MakeFolder(wanted);
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    AwaitEnabled("确认互传");
    PresetAnswers answers;
    // The first answer cannot exist, as /dev/null is not a folder. It has to leave the user free
    // to choose again, which takes the second answer.
    answers.Files = {{"/dev/null/gone"}, {wanted}};
    ClickShown("更换临时缓存目录…");
    AwaitShown("文件或文件夹已移动或删除");
    ClickShown("更换临时缓存目录…");
    AwaitShown(wanted + "/.Tarvane互传缓存/");
    EXPECT_EQ(program.State.Settings.TransferCacheDirectory, wanted);
    sample.Service->FailNext({.Path = "/source/"});
    ClickShown("确认互传");
    AwaitShown("重试未完成项目（先核验）");
    EXPECT_EQ(QDir(wanted + "/.Tarvane互传缓存").entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), 1);
    ClickShown("重试未完成项目（先核验）");
    AwaitShown("互传完成，共 3 个文件。");
}

/// A refused transfer has changed nothing, and its window goes without a question.
TEST_F(OneTransfer, BeginsOnlyWhenItIsFree)
{
    // The sample gets no number of free transfers, and the service asks for a quota when the
    // transfer is confirmed. Nothing has begun by then, so closing the window leaves no transfer
    // behind.
    const TransferSample sample("baidu", Tree, Time);
    TransferRun program(sample, Time);
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    ClickShown("确认互传");
    AwaitShown("当前服务仍要求互传额度。请在服务更新后重试。");
    Press(Qt::Key_Escape);
    EXPECT_FALSE(program.Transfers.HasTransfer());
}

TEST_F(OneTransfer, LooksForAnUploadWhoseOutcomeIsOpen)
{
    const TransferSample sample("baidu", {{"项目/a.pdf", 1000}}, Time, 1);
    TransferRun program(sample, Time);
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    // The answer to the end of the upload is lost, and the next three questions about the task are
    // told that it is still uploading. The program has to go on asking until it gets the true
    // state.
    sample.Service->FailNext({.Path = "upload/finish", .After = Fault::NoAnswer});
    for (int asked = 0; asked < 3; asked++)
        sample.Service->FailNext(
            {.What = Fault::Kind::Reply, .Path = "/tasks/", .Status = 200, .Json = R"({"status":"uploading"})"});
    ClickShown("确认互传");
    AwaitShown("互传完成，共 1 个文件。");
    sample.ExpectCopied();
}

TEST_F(OneTransfer, TellsInTheMainWindowHowItEndedWhileHidden)
{
    const TransferSample sample("baidu", Tree, Time, 1);
    TransferRun program(sample, Time);
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = "/source/", .Duration = 200ms});
    ClickShown("确认互传");
    AwaitShown("取消当前互传");
    Press(Qt::Key_Escape);
    const auto text = [&] { return program.State.Notices.Current().Text; };
    EXPECT_TRUE(text().startsWith("互传任务已保留"));
    EXPECT_TRUE(WaitFor([&] { return text().startsWith("互传完成，共 3 个文件。"); }));
}

TEST_F(OneTransfer, LeavesTimeToReadWhyTheProgramDoesNotEnd)
{
    const TransferSample sample("baidu", Tree, SystemClock, 1);
    TransferRun program(sample);
    program.Transfers.Transfer(sample.Find("baidu", "项目"));
    // The first file is held for 500 ms and the second for as long as the test needs. So the
    // progress moves to 1/3 while the refusal is shown, and the refusal has to survive that
    // change.
    sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = "/source/", .Duration = 500ms});
    sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = "/source/"}); // of the second file
    ClickShown("确认互传");
    AwaitShown("下载到本地");
    const Activity* transfer = program.State.Work.RefusingExit();
    transfer->Show(transfer->ExitRefusal);
    AwaitShown("已完成 1/3");
    AwaitShown(transfer->ExitRefusal);
    ClickShown("取消当前互传");
    AwaitShown("互传已取消，已完成项保留；可重试剩余项目。");
}

/// The first program that runs has the transfers.
TEST_F(OneTransfer, LeavesTransfersToTheFirstProgram)
{
    const TransferSample sample("baidu", Tree, Time);
    // Claims the folder before TransferRun is made on it, which makes that run the second program
    // there.
    FirstProgram first(sample.Disk.path());
    EXPECT_TRUE(first.IsThis());
    TransferRun second(sample, Time);
    second.Transfers.Transfer(sample.Find("baidu", "项目"));
    EXPECT_FALSE(second.Transfers.HasTransfer());
    EXPECT_EQ(second.State.Notices.Current().Text, "Tarvane已在运行，请在已打开的窗口中操作。");
}

}
}
