/*
 * Runs whole downloads through the program's window against a sample service and checks what is
 * left: the file, the record in download.json, the coupons and what the user was told. A test
 * queues faults first, starts a download, waits for a text and then acts through the panel or the
 * modal question. A held file stops after its first bytes, which leaves time to pause, cancel or
 * restart. Service and folder outlive a restart, so the new program goes on from the record. That
 * record is there while a download can be continued and is gone once it is saved or cancelled.
 */
#include "base/Digest.h"
#include "base/ErrorSink.h"
#include "base/Files.h"
#include "tests/desktop/mainwindow/downloads/ProgramRun.h"
#include "tests/platform/HangingDrive.h"
#include "tests/platform/desktop/FakeOpener.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

using namespace std::chrono_literals;

class DownloadControllerTest : public testing::Test
{
protected:
    DownloadControllerTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        Start();
    }

    void Start()
    {
        // The old program has to end before the new one reads the folder, or two of them would
        // work on one record.
        Program.reset();
        Program = std::make_unique<ProgramRun>(Service, Folder.path());
    }

    const DocumentDetail& Document(size_t position) const { return Service->Catalogue().Documents()[position]; }
    void Download(size_t position) { Program->Downloads.DownloadRow(Document(position)); }

    /// What lies in the download folder.
    QStringList Files() const { return QDir(Program->State.Settings.DownloadDirectory).entryList(QDir::Files); }
    bool IsKept() const { return QFile::exists(Folder.filePath("download.json")); }
    // Needs the folder to hold this file and nothing else. The assertion comes first because an
    // empty list has no first name, and it leaves only this function, not the test. The digest is
    // compared with that of the document's first version.
    void ExpectSaved(size_t position) const
    {
        ASSERT_EQ(Files().size(), 1);
        EXPECT_EQ(
            Digest::Of(Digest::Sha256, ReadFile(Program->State.Settings.DownloadDirectory + "/" + Files()[0])).toHex(),
            Document(position).Versions[0].Sha256.toLatin1());
        EXPECT_FALSE(IsKept());
    }
    // Asks the service over a connection of its own, so it gives the real balance and not what the
    // program believes.
    int Coupons() const { return ProgramRun::Connect(Service)->Coupons("s", {}).AvailableBalance; }

    /// The next file comes to a halt after its first bytes.
    void Hold(std::chrono::milliseconds duration = 1h)
    {
        // An hour is longer than a test runs, so the file stays held until the test pauses or
        // cancels it. With a short duration it goes on by itself.
        Service->FailNext({.What = Fault::Kind::Silence, .Path = "/file/", .Duration = duration, .After = 1'000});
    }

    const QTemporaryDir Folder;
    const std::shared_ptr<SampleService> Service =
        std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Session = "s"});
    // Declared last and so destroyed first, while the folder and the service are still there.
    std::unique_ptr<ProgramRun> Program;
};

TEST_F(DownloadControllerTest, SavesADocument)
{
    Download(2);
    EXPECT_TRUE(Program->State.Work.BlocksUpdate()) << "from the click on";
    Program->Await("下载完成");
    ExpectSaved(2);
    const DownloadRecord& saved = Program->Saved;
    EXPECT_EQ(QFileInfo(saved.Target).fileName(), Files()[0]);
    EXPECT_EQ(saved.Document, Document(2).Id);
    EXPECT_EQ(saved.Sha256, Document(2).Versions[0].Sha256);
    EXPECT_EQ(Program->State.Status.Get(), "文件已保存 · 今日公共资料下载剩余 4/5");
    EXPECT_TRUE(Program->Shown().contains("打开文件夹")) << "the notice offers it";
    Program->State.User.SignOut();
    EXPECT_EQ(Program->State.Status.Get(), Program->State.ConnectedText) << "the next user has downloads of their own";
}

TEST_F(DownloadControllerTest, TellsAfterOlderNoticesWhatTheUserHasNotSeenYet)
{
    NotificationHost& notices = Program->State.Notices;
    for (const bool isSeen : {true, false}) {
        // Two downloads end behind an older notice. They are awaited through Saved, as the older
        // notice keeps their own from being shown.
        for (const size_t document : {2, 3}) {
            Program->State.Notify("an older one");
            Download(document);
            ASSERT_TRUE(WaitFor([&] { return Program->Saved.Document == Document(document).Id; }));
        }
        // Opening the panel counts as having seen the result, so nothing may follow the older
        // notice. Otherwise a single notice comes up for both downloads.
        if (isSeen) {
            Click(Program->Frame, "下载任务");
            Press(Qt::Key_Escape);
        }
        EXPECT_EQ(notices.Current().Text, "an older one");
        notices.Clear();
        Settle();
        EXPECT_EQ(notices.Current().Text, isSeen ? "" : "下载完成");
    }
    notices.Clear();
    Settle();
    EXPECT_FALSE(notices.IsShown()) << "once is enough";

    Program->State.Notify("an older one");
    Download(2);
    ASSERT_TRUE(WaitFor([&] { return Program->Saved.Document == Document(2).Id; }));
    Program->State.User.SignOut();
    notices.Clear();
    Settle();
    EXPECT_FALSE(notices.IsShown()) << "the next user has downloads of their own";
}

TEST_F(DownloadControllerTest, OpensWhatItHasSaved)
{
    FakeOpener opener;
    opener.Install();
    QStringList opened;
    Program->Downloads.Opened += [&](const QString& file) { opened += file; };

    Download(2);
    Program->Await("下载完成");
    const QString file = Program->Saved.Target, elsewhere = Folder.filePath("elsewhere");
    // With the file moved away, the button has to say so and must not report anything as opened.
    // Once the file is back under its name, the same button works.
    QFile::rename(file, elsewhere);
    Program->ClickInPanel("打开文件");
    Program->Await("文件或文件夹已移动或删除，请在下载文件夹中确认。");
    EXPECT_TRUE(opened.isEmpty());
    QFile::rename(elsewhere, file);
    Program->ClickInPanel("打开文件");
    Program->Await("已保存到");
    EXPECT_EQ(opened, QStringList(file));
}

TEST_F(DownloadControllerTest, GoesOnAfterAPauseAndARestart)
{
    Hold();
    Download(2);
    Program->Await("正在下载");
    EXPECT_EQ(Program->State.Work.RefusingExit()->ExitRefusal, "下载任务仍在运行，请等待完成，或暂停任务后再退出。");
    Click(Program->Frame, "下载任务");
    // Reaches the pause button with the keyboard alone.
    Press(Qt::Key_Tab);
    Press(Qt::Key_Return);
    Program->Await("已暂停");
    EXPECT_EQ(Program->State.Work.RefusingExit(), nullptr);
    ASSERT_EQ(Files().size(), 1);
    // An unfinished file carries an ending of five characters. Without it this is the name the
    // file would get at the end, and another file now takes that name.
    const QString taken = Program->State.Settings.DownloadDirectory + "/" + Files()[0].chopped(5);
    ReplaceFile(taken, "another file");

    // In the first round the file is held again, so the next Start cuts off a running download.
    // The second round finds it paused all the same and lets it finish.
    for (const bool isFirst : {true, false}) { // the second time it wasn't paused: the session ended
        Start();
        Program->Await("已暂停");
        if (isFirst)
            Hold();
        Program->ClickInPanel("继续下载");
        Program->Await(isFirst ? "正在下载" : "下载完成");
    }
    EXPECT_EQ(ReadFile(taken), "another file");
    // The other file had to survive with its content. It is removed here because ExpectSaved
    // allows only one file in the folder.
    QFile::remove(taken);
    ExpectSaved(2);
}

TEST_F(DownloadControllerTest, OutlivesWhatTheNetworkDoes)
{
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "/file/", .Status = 403}); // the address has expired
    // The refusal queued before this is overcome without the user. Only the break after 1,000
    // bytes ends in a failure that needs a click.
    Service->FailNext({.What = Fault::Kind::Disconnect, .Path = "/file/", .After = 1'000});
    Download(2);
    Program->Await("下载失败 · 下载连接中断，请检查网络后重试。");
    Click(Program->Frame, "重试下载");
    Program->Await("下载完成");
    ExpectSaved(2);
}

TEST_F(DownloadControllerTest, LetsGoOfADriveThatDoesNotAnswer)
{
    Hold();
    Download(2);
    Program->Await("正在下载");
    Program->ClickInPanel("暂停");
    Program->Await("已暂停");
    // From here on the folder of the paused download doesn't answer, so continuing gets stuck
    // while it prepares.
    HangingDrive drive(Program->State.Settings.DownloadDirectory);
    if (!drive.IsMounted())
        GTEST_SKIP() << "Nothing can be mounted here";
    Program->ClickInPanel("继续下载");
    Program->Await("正在准备");
    Program->ClickInPanel("暂停");
    // Checked right after the click: the program may be closed even though the drive has not
    // answered yet.
    EXPECT_EQ(Program->State.Work.RefusingExit(), nullptr);
    Program->Await("已暂停");
    drive.End();
    Program->ClickInPanel("继续下载");
    Program->Await("下载完成");
    ExpectSaved(2); // and nothing is left of what was there before
}

TEST_F(DownloadControllerTest, LeavesADriveBehindThatDoesNotAnswer)
{
    // Downloads now go to the drive, and the former folder is remembered for the second half of
    // the test.
    const QString folder = std::exchange(Program->State.Settings.DownloadDirectory, Folder.filePath("drive"));
    MakeFolder(Folder.filePath("drive"));
    HangingDrive drive(Folder.filePath("drive"));
    if (!drive.IsMounted())
        GTEST_SKIP() << "Nothing can be mounted here";
    Download(2);
    Program->Await("正在准备");
    Program->ClickInPanel("暂停");
    Program->Await("已暂停");
    EXPECT_TRUE(IsKept()) << "it outlives the program";
    Program->ClickInPanel("继续下载");
    Program->Await("正在准备");
    Program->ClickInPanel("取消");
    EXPECT_EQ(Program->State.Work.RefusingExit(), nullptr);
    // The cancelled download still hangs on the drive, while the next one starts in the usual
    // folder.
    Program->State.Settings.DownloadDirectory = folder;
    Program->Await("已取消");
    Hold();
    Download(2);
    Program->Await("正在下载");
    // Now the drive answers and the abandoned work can end. By this time the record belongs to the
    // new download and has to stay.
    drive.End();
    Settle();
    EXPECT_TRUE(IsKept()) << "what was left behind there doesn't touch the record of this one";
    EXPECT_EQ(Files().size(), 1);
}

TEST_F(DownloadControllerTest, LeavesNothingOfWhatWasCancelledAtTheEnd)
{
    Hold();
    Download(2);
    Program->Await("正在下载");
    Program->Downloads.Current().Cancel();
    // Taken before the program goes, as the setting goes with it.
    const QDir folder(Program->State.Settings.DownloadDirectory);
    Program.reset();
    // The cancelled download cleans up in the background, so the folder is looked at only after
    // the tasks have finished, with a minute as the limit.
    EXPECT_TRUE(FinishTasks(1min));
    EXPECT_TRUE(folder.entryList(QDir::Files).isEmpty());
    EXPECT_FALSE(IsKept());
}

TEST_F(DownloadControllerTest, FollowsTheUserToAnotherFolder)
{
    // "a" is a file, so no folder "a/b" can be made below it. The retry must take the folder from
    // the settings as they are then, not the one that failed.
    ReplaceFile(Folder.filePath("a"), "no folder");
    const QString usable = std::exchange(Program->State.Settings.DownloadDirectory, Folder.filePath("a/b"));
    Download(2);
    Program->Await("下载失败 · 下载文件夹不存在，也无法创建。");
    Program->State.Settings.DownloadDirectory = usable;
    Click(Program->Frame, "重试下载");
    Program->Await("下载完成");
    ExpectSaved(2);
}

TEST_F(DownloadControllerTest, AsksBeforeItSpendsACoupon)
{
    const int coupons = Coupons();
    // The user first declines, which costs nothing and leaves nothing, and then agrees.
    for (const bool isAgreed : {false, true}) {
        Download(1);
        EXPECT_TRUE(WaitFor([&] { return QApplication::activeModalWidget(); }));
        const QWidget& question = *QApplication::activeModalWidget();
        EXPECT_TRUE(Find(question, "获取资料"));
        EXPECT_TRUE(Describe(ListShown(&question)).contains("》 " + Document(1).DocumentNo + "\n该资料的实施日期"));
        // The service handles the request but its answer is lost, so the coupon may be spent
        // without the program knowing. The retry must not spend another: the balance ends at one
        // less, not two.
        if (isAgreed)
            Service->FailNext({.Path = "download-ticket", .After = Fault::NoAnswer});
        Click(question, isAgreed ? "确认用券" : "取消");
        Program->Await(isAgreed ? "重试不会重复用券。" : "已取消");
        if (isAgreed)
            Click(Program->Frame, "重试下载");
        Program->Await(isAgreed ? "下载完成" : "已取消");
        EXPECT_EQ(Coupons(), isAgreed ? coupons - 1 : coupons);
        EXPECT_FALSE(IsKept());
        EXPECT_EQ(Files().size(), isAgreed ? 1 : 0);
    }
    // With the file gone, the document is fetched again. It is already paid for, so no question is
    // answered here and the balance stays.
    QFile::remove(Program->State.Settings.DownloadDirectory + "/" + Files()[0]);
    Download(1);
    // A file can be there before it is complete, so the wait also asks that no work is running.
    EXPECT_TRUE(WaitFor([&] { return !Files().isEmpty() && !Program->State.Work.AnyRunning(); }));
    EXPECT_EQ(Coupons(), coupons - 1) << "once is enough";
}

TEST_F(DownloadControllerTest, AsksNobodyElseForTheUsersCoupons)
{
    const int coupons = Coupons();
    Download(1);
    ASSERT_TRUE(WaitFor([] { return QApplication::activeModalWidget(); }));
    // Another user signs in while the question is open. It has to close by itself and count as a
    // refusal, or the answer would spend the wrong user's coupon.
    Program->State.User.SignIn("s", {.Id = "b"});
    EXPECT_TRUE(WaitFor([] { return !QApplication::activeModalWidget(); }));
    Program->Await("已取消");
    EXPECT_EQ(Coupons(), coupons);
}

TEST_F(DownloadControllerTest, GoesOnWhenTheUserHasBoughtCoupons)
{
    const auto client = ProgramRun::Connect(Service);
    // The membership is paid with coupons and uses up all of them, so the next download finds
    // none.
    client->BuyCoupons(
        "s", {.PackageId = "membership:monthly", .RequestId = QUuid::createUuid(), .PaymentMethod = "coupon"}, {});
    ASSERT_EQ(Coupons(), 0);
    bool isBuying = false;
    // Stands in for the purchase window. The delay ends early when the purchase is no longer
    // wanted, so a pause during those 100 ms keeps it from buying, and the balance below is still
    // 0.
    Program->Downloads.BuyCoupons = [&](std::stop_token wanted) -> Task<bool> {
        isBuying = true;
        co_await Delay(&Program->Frame, 100ms, wanted);
        const QString order = client->BuyCoupons("s", {.PackageId = "trial", .RequestId = QUuid::createUuid()}, {}).Id;
        for (int query = 0; query < 2; query++)
            client->QueryCouponOrder("s", order, {});
        co_return true;
    };
    const auto answer = [](const QString& text) {
        ASSERT_TRUE(WaitFor([] { return QApplication::activeModalWidget(); }));
        Click(*QApplication::activeModalWidget(), text);
    };
    Download(1);
    answer("查看购买选项");
    EXPECT_TRUE(isBuying);
    Program->ClickInPanel("暂停");
    Program->Await("已暂停");
    EXPECT_EQ(Coupons(), 0);
    Program->ClickInPanel("继续下载");
    answer("查看购买选项");
    // Having bought coupons is not consent to spend one, so the question comes a second time.
    answer("确认用券");
    Program->Await("下载完成");
    // The first attempt was paused before it bought, so one package came in and one coupon went
    // out.
    EXPECT_EQ(Coupons(), 9);
}

TEST_F(DownloadControllerTest, LeadsFromTheDailyLimitToWhatHelps)
{
    QStringList wanted;
    Program->Downloads.SubmissionsWanted += [&] { wanted += "去投稿"; };
    Program->Downloads.MembershipWanted += [&] { wanted += "查看会员权益"; };
    const QStringList offers{"去投稿", "查看会员权益"};
    for (const QString& offer : offers) {
        // The first refusal leads to the question about a coupon. The second refuses the confirmed
        // coupon too, and only then do the other offers appear.
        for (int i = 0; i < 2; i++)
            Service->FailNext({.What = Fault::Kind::Reply,
                               .Path = "download-ticket",
                               .Status = 409,
                               .Code = "PUBLIC_DOWNLOAD_DAILY_LIMIT"});
        Download(2);
        ASSERT_TRUE(WaitFor([] { return QApplication::activeModalWidget(); }));
        Click(*QApplication::activeModalWidget(), "确认用券");
        Program->Await(offer);
        Click(Program->Frame, offer);
    }
    EXPECT_EQ(wanted, offers);
}

TEST_F(DownloadControllerTest, AsksAgainWhenTheServiceTakesNoCoupons)
{
    // Four refusals in a row with two questions between them. After the second confirmed coupon
    // the program stops asking and ends with a notice.
    for (const char* code : {"PUBLIC_DOWNLOAD_DAILY_LIMIT", "COUPON_INSUFFICIENT", "MEMBER_PUBLIC_DOWNLOAD_DAILY_LIMIT",
                             "MEMBER_PUBLIC_DOWNLOAD_DAILY_LIMIT"})
        Service->FailNext({.What = Fault::Kind::Reply, .Path = "download-ticket", .Status = 409, .Code = code});
    Download(2);
    for (int question = 0; question < 2; question++) {
        ASSERT_TRUE(WaitFor([&] { return QApplication::activeModalWidget(); }));
        EXPECT_TRUE(Find(*QApplication::activeModalWidget(),
                         "《" + Document(2).Title + "》 " + Document(2).DocumentNo + "\n重下或续传同一资料不再扣券。"));
        Click(*QApplication::activeModalWidget(), "确认用券");
    }
    Program->Await("知道了");
    EXPECT_EQ(Program->State.Status.Get(), "今日公共资料下载额度已用完");
    Click(Program->Frame, "下载任务");
    EXPECT_TRUE(Program->Shown().contains("下载失败"));
    EXPECT_FALSE(Program->Shown().contains("重试下载")) << "it would fail again today";
}

TEST_F(DownloadControllerTest, KeepsAtTheDailyLimitWhatHasBegun)
{
    // Refuses a ticket twice, before and after the coupon is confirmed, so whatever it starts or
    // continues ends at the limit.
    const auto meetLimit = [this](const std::function<void()>& download) {
        for (int i = 0; i < 2; i++)
            Service->FailNext({.What = Fault::Kind::Reply,
                               .Path = "download-ticket",
                               .Status = 409,
                               .Code = "MEMBER_PUBLIC_DOWNLOAD_DAILY_LIMIT"});
        download();
        ASSERT_TRUE(WaitFor([] { return QApplication::activeModalWidget(); }));
        Click(*QApplication::activeModalWidget(), "确认用券");
        Program->Await("知道了");
    };
    meetLimit([this] { Download(2); });
    // Nothing of document 2 had arrived when it met the limit, so after the restart it doesn't
    // stand in the way of document 3.
    Start();
    Hold();
    Download(3);
    Program->Await("正在下载");
    Program->ClickInPanel("暂停");
    Program->Await("已暂停");
    // This time part of the file is already there. The limit must leave the download in place:
    // another one is turned away, and the next program still finds it paused.
    meetLimit([this] { Program->ClickInPanel("继续下载"); });
    Download(2);
    Program->Await("请先继续或取消当前下载任务。");
    Start();
    Program->Await("已暂停");
    Program->ClickInPanel("继续下载");
    Program->Await("下载完成");
    ExpectSaved(3);
}

TEST_F(DownloadControllerTest, CancelsWhatRunsAndWhatWaits)
{
    // Once the download is cancelled while it runs and once while it is paused. A second download
    // is turned away in both cases, with a different text for each.
    for (const bool isWaiting : {false, true}) {
        Program->State.Notices.Clear(); // or the first time's would be awaited
        Hold();
        Download(2);
        Program->Await("正在下载");
        Download(3);
        Program->Await("请先完成或取消当前下载。");
        if (isWaiting) {
            Program->ClickInPanel("暂停");
            Program->Await("已暂停");
            Download(3);
            Program->Await("请先继续或取消当前下载任务。");
        }
        EXPECT_TRUE(IsKept());
        Program->ClickInPanel("取消");
        Program->Await("已取消");
        EXPECT_TRUE(Files().isEmpty());
        EXPECT_FALSE(IsKept());
    }
}

TEST_F(DownloadControllerTest, TellsOfAFileThatWasCompleteWhenTheProgramWasKilled)
{
    Download(2);
    Program->Await("下载完成");
    const DownloadRecord file = Program->Saved;
    // Puts the record of the finished file back, as if the program had ended after the last byte
    // but before removing it. The next one must report the file as saved and then drop the record.
    file.Keep(DownloadRecord::Filename(Folder.path()));
    Start();
    EXPECT_TRUE(WaitFor([&] { return Program->Saved == file; }));
    EXPECT_FALSE(IsKept());
}

TEST_F(DownloadControllerTest, EndsWithoutItsUser)
{
    // 300 ms leave time to sign out in the middle of the file, which then goes on by itself.
    Hold(300ms);
    Download(2);
    Program->Await("正在下载");
    Program->State.User.SignOut();
    Program->Await("下载完成");
    ExpectSaved(2);
    // The user who started it is gone, so the status leaves out the number of downloads left
    // today.
    EXPECT_EQ(Program->State.Status.Get(), "文件已保存，可在下载任务中打开");
}

TEST_F(DownloadControllerTest, TellsTheNextUserNothingOfAFailure)
{
    for (int i = 0; i < 2; i++)
        Service->FailNext({.What = Fault::Kind::Reply,
                           .Path = "download-ticket",
                           .Status = 409,
                           .Code = "MEMBER_PUBLIC_DOWNLOAD_DAILY_LIMIT"});
    Download(2);
    ASSERT_TRUE(WaitFor([] { return QApplication::activeModalWidget(); }));
    Click(*QApplication::activeModalWidget(), "确认用券");
    Program->Await("知道了");
    Click(Program->Frame, "下载任务");
    Program->State.User.SignIn("s", {.Id = "b"});
    // A download that ended at the limit is not passed on, so the next user finds no task.
    Program->Await("暂无下载任务");

    Service->FailNext({.Path = "download-ticket"});
    Download(2);
    Program->Await("连接失败，请检查网络后重试。");
    Program->State.User.SignIn("s", {.Id = "c"});
    // After a lost connection the download can still be continued. The next user finds it merely
    // paused, without the earlier user's error.
    Program->Await("已暂停");
    EXPECT_EQ(Program->State.Status.Get(), Program->State.ConnectedText);
    EXPECT_FALSE(Program->Shown().contains("连接失败"));
}

TEST_F(DownloadControllerTest, WaitsForASignIn)
{
    Account& user = Program->State.User;
    int asked = 0;
    user.SignInWanted += [&] { asked++; };
    user.SignOut();
    Download(2);
    EXPECT_TRUE(WaitFor([&] { return asked == 1; }));
    user.SignIn("old", {.Id = "a"}); // the service doesn't know this session
    user.GrantWishes();
    EXPECT_TRUE(WaitFor([&] { return asked == 2; }));
    // The refused session signs the user out, and the download goes on waiting for the next
    // sign-in.
    EXPECT_FALSE(user.IsSignedIn());

    // Keeps the request of the session "older" under way until the same user has signed in again.
    // Its refusal then comes when a valid session is there, and the download uses that one instead
    // of asking a third time.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "download-ticket", .Duration = 200ms});
    user.SignIn("older", {.Id = "a"});
    user.GrantWishes();
    user.SignIn("s", {.Id = "a"}); // before the old session is refused
    Program->Await("下载完成");
    ExpectSaved(2);
    EXPECT_EQ(asked, 2) << "it went on by itself";
}

TEST_F(DownloadControllerTest, NeverGoesOnAtAnothersExpense)
{
    Account& user = Program->State.User;
    user.SignIn("old", {.Id = "a"}); // the service doesn't know this session
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "download-ticket", .Duration = 200ms});
    Download(2);
    ASSERT_TRUE(WaitFor([this] { return Program->State.Work.AnyRunning(); }));
    // The same course as above but with another user id. The download must end here, as going on
    // would charge it to the second user.
    user.SignIn("s", {.Id = "b"}); // before the old session is refused
    EXPECT_TRUE(WaitFor([this] { return !Program->State.Work.AnyRunning(); }));
    EXPECT_TRUE(Program->Saved.Target.isEmpty());
}

TEST_F(DownloadControllerTest, WaitsForTheBaiduDrive)
{
    int asked = 0;
    Program->State.User.BaiduWanted += [&] { asked++; };
    // Only one ticket is refused, so the request repeated after GrantWishes goes through.
    Service->FailNext(
        {.What = Fault::Kind::Reply, .Path = "download-ticket", .Status = 409, .Code = "BAIDU_REAUTH_REQUIRED"});
    Download(2);
    EXPECT_TRUE(WaitFor([&] { return asked == 1; }));
    Program->State.User.GrantWishes();
    Program->Await("下载完成");
    ExpectSaved(2);
}

}
}
