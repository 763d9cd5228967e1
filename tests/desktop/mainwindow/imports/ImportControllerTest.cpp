/*
 * Plays whole imports of shared links, from the clipboard over the drive to the local folder, once
 * for each of the two drives. A sample service offers shares that work, need a code, fail, hang or
 * are too large, and faults are queued on it to disturb single requests. Tests mostly call
 * Configure, which leaves a signed-in program with the drive set up, then copy a link and wait for
 * texts in the windows. The outcome is counted in three places: records in the data folder, shares
 * on the drive and files on the disk.
 */
#include "base/ErrorSink.h"
#include "base/Files.h"
#include "core/drives/ShareImport.h"
#include "tests/core/QuarkBinding.h"
#include "tests/desktop/mainwindow/imports/ImportProgram.h"
#include "ui/ComboBox.h"
#include "ui/Prompts.h"

#include <QDir>
#include <QDirIterator>
#include <QTemporaryDir>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

const std::vector<Sample::SampleFile> Files = {{"资料/图纸/一.pdf", 1'000}, {"资料/二.bin", 300'000}};
// In the order of sort(), which goes by character code and not by value: 一 is U+4E00, 三 U+4E09 and
// 二 U+4E8C.
const QStringList All{"一.pdf", "三.pdf", "二.bin"}; // with those of the next share

/// Each drive in turn, with a user whose session is "s".
class Imports : public testing::TestWithParam<const ImportDrive*>
{
protected:
    Imports()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        // Keeps what the program writes as its state inside the test's own folder, apart from that
        // of the real user.
        qputenv("XDG_STATE_HOME", Folder.filePath("state").toUtf8());
        // The clipboard outlasts a test, and a link left in it by the one before could be taken as
        // a new one.
        Copy("nothing");
    }
    ~Imports() override { qunsetenv("XDG_STATE_HOME"); }

    void Start()
    {
        // Ends the old program before the new one begins. While another still runs on the same
        // folder, a program refuses to handle imports.
        Program.reset();
        Program = std::make_unique<ImportProgram>(Service, Folder.path());
    }
    void SignIn() { Program->State.User.SignIn("s", User); }
    /// The user has set the drive up before.
    void Configure(bool downloads = true)
    {
        BindQuark(Client.Requests(), "s");
        AppSettings settings;
        settings.ShareClipboardRecognition = true;
        // IsOn and its like are pointers to members of AppSettings, so the same lines set the
        // fields of whichever drive is tested.
        settings.*Drive.IsOn = true;
        settings.*Drive.Downloads = downloads;
        settings.*Drive.Owner = User.Id;
        // Has to be the id that the service gives now; with another one, an import stops and the
        // drive is switched off.
        settings.*Drive.Binding = Client.ImportsInto(Provider).Context("s", {}).BindingId;
        settings.*Drive.Local = Folder.filePath("下载");
        settings.Save(AppSettings::Filename(Folder.path()));
        Start();
        SignIn();
    }

    QString Link(const QString& share) const { return LinkTo(Drive, share); }
    void ShowTasks()
    {
        Program->Imports.ShowTasks(Provider);
        Settle();
    }

    /// Begins an import that comes to a halt in the middle of a file.
    void ImportHalfAFile()
    {
        // 500 is half of the 1'000 bytes of 一.pdf. The silence lasts an hour, far longer than a
        // test waits, so the import stays where it is until something else ends it.
        Service->FailNext({.What = Fault::Kind::Silence, .Path = "/file/", .Duration = 1h, .After = 500});
        Copy(Link("goodone"));
        ShowTasks();
        AwaitShown("正在下载");
        const auto hasHalf = [this] {
            QDirIterator files(Folder.filePath("下载"), {"*.part"}, QDir::Files, QDirIterator::Subdirectories);
            // Exactly 500: a larger file would mean that the halt hasn't worked.
            return files.hasNext() && files.nextFileInfo().size() == 500;
        };
        ASSERT_TRUE(WaitFor(hasHalf));
    }

    /// The names of the downloaded files, without their folders.
    QStringList Downloaded(const QString& folder = "下载") const
    {
        QStringList names;
        for (QDirIterator files(Folder.filePath(folder), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
             files.hasNext();)
            names += QFileInfo(files.next()).fileName();
        names.sort();
        return names;
    }
    // There is one record for each import, finished or not.
    qsizetype CountRecords() const
    {
        return QDir(Folder.filePath(Drive.Folder)).entryList({"*.json"}, QDir::Files).size();
    }
    /// How many shares lie in the drive's folder.
    qsizetype CountSaved() const
    {
        const CloudAnswer files = Drive.ReadFolders(Program->State.AccountClient, "s", {.Folder = "root"}, {});
        return std::ranges::count_if(files.Page.Items,
                                     [](const CloudFile& file) { return file.Name.startsWith("分享导入_"); });
    }

    const ImportDrive& Drive = *GetParam();
    const QString Provider = Drive.Share().Provider;
    const QTemporaryDir Folder;
    // Client is made from Service and User is asked from Client, so the three have to stay in this
    // order.
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(
        Deployment::OfBuild(),
        SampleOptions{.Drives = {.Shares = {{.Id = "goodone", .Files = Files},
                                            {.Id = "another", .Files = {{"三.pdf", 2'000}}},
                                            {.Id = "hascode", .Files = {{"四.pdf", 3'000}}, .Passcode = "8k2m"},
                                            {.Id = "breaks1", .Files = Files, .FailsToSave = true},
                                            {.Id = "endless", .Files = Files, .SavingTime = 24h},
                                            {.Id = "toobig1", .Files = {{"大.bin", qint64(1) << 50}}}}},
                      .Session = "s"});
    const LibraryClient Client{Service->ConnectAll(), Deployment::OfBuild()};
    const AccountUser User = Client.Me("s", {});
    std::unique_ptr<ImportProgram> Program;
};

// Names the tests after the provider instead of a bare index, so that a failure tells which drive
// it concerns.
INSTANTIATE_TEST_SUITE_P(, Imports, testing::Values(&ImportDrive::Baidu, &ImportDrive::Quark),
                         [](const auto& test) { return std::string(test.param->Share().Provider.toStdString()); });

TEST_P(Imports, LeadANewUserFromTheLinkToTheFiles)
{
    Client.UnbindBaidu("s");
    AppSettings settings;
    // No folder can be made below /proc, not even by root, so the choice of a local folder is sure
    // to be found unusable.
    settings.*Drive.Local = "/proc/none";
    settings.Save(AppSettings::Filename(Folder.path()));
    Start();
    Copy("给你：" + Link("goodone"));
    AwaitShown("已发现分享链接，请配置或开启对应网盘的自动保存。");
    ClickShown("去配置");
    AwaitShown("已发现 1 条分享");
    // This choice brings the local folder into play, and its check fails at once.
    dynamic_cast<ComboBox*>(Program->FindFor(Drive, "保存到网盘"))->Select(1);
    AwaitShown("请检查文件夹是否可访问");
    PresetAnswers answers;
    // Answers the file dialog that the next click opens; it has to be in place before the click.
    answers.Files = {{Folder.filePath("下载")}};
    ClickShown("选择文件夹");
    AwaitShown(Folder.filePath("下载"));
    Click(Program->FindFor(Drive, "配置并开启"));
    AwaitShown("登录Tarvane");
    Type("user@example.test");
    Press(Qt::Key_Tab);
    Type("x");
    Press(Qt::Key_Return);
    AwaitShown("授权"); // which the sample service grants
    AwaitShown(Drive.Name + QString("网盘保存位置"));
    AwaitShown("工程资料");
    ClickShown("工程资料");
    AwaitShown("我的网盘 > 工程资料");
    ClickShown("保存并开启");
    // The link was copied once, before there was an account or a drive. It has been kept through
    // the whole setup and needs no second copy.
    Program->Await("已完成：" + QString(Drive.Name) + "转存及本地下载均完成。");
    EXPECT_EQ(Downloaded(), (QStringList{"一.pdf", "二.bin"}));
    EXPECT_EQ(CountSaved(), 0) << "they lie in the folder that was chosen";

    ShowTasks();
    AwaitShown("共 1 条");
    Copy(Link("another")); // needs no click
    AwaitShown("共 2 条");
    ASSERT_TRUE(WaitFor([&] { return Downloaded() == All; }));
}

TEST_P(Imports, TakeCarelessCopiesOnce)
{
    Configure();
    Copy(Link("goodone"));
    Program->Await("已识别 1 个");
    // Three links but two shares, of which the first is already known: just one record is added.
    Copy(Link("goodone") + "\n" + Link("another") + "\n" + Link("goodone"));
    ASSERT_TRUE(WaitFor([&] { return Downloaded() == All; }));
    Copy("再来一次 " + Link("another"));
    Program->Await("此分享已在任务中。");
    EXPECT_EQ(CountRecords(), 2);
    EXPECT_EQ(Downloaded(), All);
    ClickShown("查看任务");
    AwaitShown("共 2 条");

    Program->State.Shell.CopyOwnLink("我的：" + Link("hascode"));
    // Without this pause the next copy would replace the user's own link before the program had
    // read it, and the test would prove nothing.
    QTest::qWait(400);                             // the clipboard's reading waits for the last of several changes
    Copy("甲.pdf\t" + Link("hascode") + "\tab12"); // from a table
    // That nothing happens can't be awaited, so a fixed time has to pass before the count.
    QTest::qWait(400);
    EXPECT_EQ(CountRecords(), 2) << "what the user shares with others isn't for themselves";
}

TEST_P(Imports, TellWhyOneStopsAndGoOnWithTheNext)
{
    struct Case
    {
        const char* Share;
        const char* Stage;
        const char* Reason;
    };
    // Each share stops at another point: at the inspection, while it is saved, while its result is
    // checked, and before saving begins because the disk lacks space.
    const Case cases[] = {
        {"unknown", "分享尚未完成解析或访问检查", "分享需要提取码、已失效或受访问限制"},
        {"breaks1", "网盘转存未完成", "分享处理未完成"},
        {"endless", "网盘操作结果尚未确认", "核验仍在等待"},
        {"toobig1", "尚未开始转存", "本机可用空间不足"},
    };
    Configure();
    ShowTasks();
    for (const Case& one : cases) {
        Copy(Link(one.Share));
        AwaitShown(one.Reason);
        AwaitShown(one.Stage);
    }
    Copy(Link("another"));
    AwaitShown("已完成：");
    // None of the four stopped imports has left a file behind, and none has kept the fifth from
    // running.
    EXPECT_EQ(Downloaded(), QStringList("三.pdf"));
}

TEST_P(Imports, AskForThePasscode)
{
    Configure();
    ShowTasks();
    Copy(Link("hascode"));
    AwaitShown("继续任务");
    QWidget* const tasks = QApplication::activeWindow();
    Press(Qt::Key_Tab); // from the settings to the passcode
    // This has the wrong form and is turned down with a message of its own. 8k2n further down has
    // the right form but is the wrong code, which gives the other message.
    Type("8k-2m");
    ClickShown("继续任务");
    AwaitShown("提取码格式不正确，请检查后重试。");
    for (const char* code : {"8k2n", "8k2m"}) { // where the focus is
        // Selects the old text so that the new code replaces it; otherwise it would be added to
        // the end.
        Press(Qt::Key_A, Qt::ControlModifier);
        Type(code);
        Press(Qt::Key_Return);
        // As a QByteArray the text is compared; two plain pointers would be compared by address.
        if (code == QByteArray("8k2n"))
            AwaitShown("提取码不正确，或分享已失效。");
    }
    AwaitShown("已完成：");
    EXPECT_EQ(Downloaded(), QStringList("四.pdf"));
    EXPECT_EQ(QApplication::activeWindow(), tasks);

    // Copied again with its code, a link that lacked it goes on by itself.
    Program->State.ChangeSettings([&](AppSettings& settings) { settings.*Drive.Downloads = false; });
    Copy(Link("hascode"));
    AwaitShown("继续任务");
    Copy(Link("hascode") + "?pwd=8k2m");
    AwaitShown("已完成：已转存到");
    // The link with the code has gone on in the waiting record and hasn't made a third.
    EXPECT_EQ(CountRecords(), 2);
}

TEST_P(Imports, TakeAPasscodeThatComesLater)
{
    Configure(false);
    // Two seconds are time enough to copy the link again with its code while the request hangs.
    const Fault slow{.What = Fault::Kind::Silence, .Path = "shares/context", .Duration = 2s};
    const auto copyWithoutAndWith = [&](qsizetype records) {
        Copy(Link("hascode"));
        // The first copy must have become a record before the second replaces it in the clipboard.
        ASSERT_TRUE(WaitFor([&] { return CountRecords() == records; }));
        Copy(Link("hascode") + "?pwd=8k2m");
    };
    Service->FailNext(slow);
    // This import gets the slow request and holds up the queue, so the code arrives while its own
    // task hasn't begun.
    Copy(Link("another"));
    ASSERT_TRUE(WaitFor([this] { return CountRecords() == 1; }));
    copyWithoutAndWith(2); // it waits for its turn
    EXPECT_TRUE(WaitFor([this] { return CountSaved() == 2; }));

    // Changes what is wanted, so that the same share makes a new record, the third. This time the
    // slow request is its own.
    Program->State.ChangeSettings([&](AppSettings& settings) { settings.*Drive.Downloads = true; });
    Service->FailNext(slow);
    copyWithoutAndWith(3); // it is at work
    EXPECT_TRUE(WaitFor([this] { return Downloaded() == QStringList("四.pdf"); }));
}

TEST_P(Imports, GoOnAfterARestartAndWithANewSession)
{
    Configure();
    ImportHalfAFile();
    Copy(Link("another")); // waits for its turn
    ASSERT_TRUE(WaitFor([this] { return CountRecords() == 2; }));
    // A running import holds back an update but not the exit, since the next run can go on with
    // it.
    EXPECT_TRUE(Program->State.Work.BlocksUpdate());
    EXPECT_FALSE(Program->State.Work.RefusingExit());
    Start();
    SignIn();
    ASSERT_TRUE(WaitFor([&] { return Downloaded() == All; }));
    // Two and not three: the interrupted import goes on with its download and doesn't save the
    // share to the drive a second time.
    EXPECT_EQ(CountSaved(), 2);

    // A refused session is no failure.
    ASSERT_TRUE(WaitFor([&] { return !Program->State.Work.AnyRunning(); }));
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "shares/inspect", .Status = 401});
    Copy(Link("hascode") + "?pwd=8k2m");
    ASSERT_TRUE(WaitFor([&] { return !Program->State.User.IsSignedIn(); }));
    SignIn();
    EXPECT_TRUE(WaitFor([this] { return Downloaded().contains("四.pdf"); }));
    EXPECT_EQ(CountSaved(), 3);
}

TEST_P(Imports, OutliveLostConnections)
{
    Configure();
    using enum Fault::Kind;
    // The faults run through the steps of an import: some lose the connection or the answer, some
    // reply with an error, the last breaks a file after 500 bytes. A start whose answer is lost
    // may still have begun the saving.
    for (const Fault& fault :
         {Fault{.Path = "shares/context"}, Fault{.Path = "shares/inspect", .After = Fault::NoAnswer},
          Fault{.What = Reply, .Path = "/start"}, Fault{.Path = "/start", .After = Fault::NoAnswer},
          Fault{.What = Reply, .Path = "download-ticket"}, Fault{.Path = "/file/", .After = 500}})
        Service->FailNext(fault);
    Copy(Link("goodone"));
    Program->Await("已完成：");
    EXPECT_EQ(Downloaded(), (QStringList{"一.pdf", "二.bin"}));
    // Although the start was tried several times, the share lies on the drive once.
    EXPECT_EQ(CountSaved(), 1);
}

TEST_P(Imports, AskTheirUserAfterTenMinutesWithoutAConnection)
{
    Configure();
    ShowTasks();
    // More failures than the attempts are expected to use up; if they ran out, the import would
    // succeed and the message never come.
    for (int i = 0; i < 100; i++)
        Service->FailNext({.Path = "shares/context"});
    Copy(Link("goodone"));
    AwaitShown("连接失败，请检查网络后重试。");
    // Measured by the program's own Time: it keeps trying for ten minutes, then stops within the
    // next two.
    EXPECT_GE(Program->Time.Uptime(), 10min);
    EXPECT_LT(Program->Time.Uptime(), 12min);
}

TEST_P(Imports, WaitWhileTheirUserIsAway)
{
    Configure();
    ImportHalfAFile();
    Program->State.User.SignIn("other", {.Id = "other"});
    // The other user sees none of the tasks, and the import comes to rest without being given up.
    AwaitShown("共 0 条");
    ASSERT_TRUE(WaitFor([&] { return !Program->State.Work.AnyRunning(); }));
    SignIn();
    AwaitShown("已完成：");
    // Once the owner is back, the import goes on after the saving, which isn't repeated.
    EXPECT_EQ(CountSaved(), 1);
}

TEST_P(Imports, PauseWhenTheUserSwitchesThemOff)
{
    Configure();
    ImportHalfAFile();
    DoubleClick(*QApplication::activeWindow(), "暂停自动处理"); // which doesn't switch them on again
    AwaitShown("已暂停");
    // While the processing is paused a link is still noticed and listed, but it has to wait.
    // Switching it on again then finishes both, the halted and the new one.
    Copy(Link("another"));
    AwaitShown("已识别 1 条");
    AwaitShown("请先为当前" + QString(Drive.Name) + "账号配置并启用分享链接识别。");
    ClickShown("继续自动处理");
    ASSERT_TRUE(WaitFor([&] { return Downloaded() == All; }));
    AwaitShown("共 2 条");
}

TEST_P(Imports, BeginOnlyWhileLinksAreToBeRecognised)
{
    Configure();
    Program->State.SettingsWanted(SettingsTab::ShareLinks);
    Settle();
    ClickShown("自动识别剪贴板中的分享链接");
    AwaitShown("自动识别已关闭");
    Copy(Link("another"));
    QTest::qWait(400); // the clipboard's reading waits for the last of several changes
    EXPECT_EQ(CountRecords(), 0);
    ClickShown("自动识别剪贴板中的分享链接");
    EXPECT_TRUE(WaitFor([&] { return CountRecords() == 1; })) << "the link is still in the clipboard";
}

TEST_P(Imports, NoticeThatTheDriveIsAnother)
{
    Configure();
    // An id that differs from the one the service reports, as if the drive had been bound to
    // another account since the setup.
    Program->State.ChangeSettings([&](AppSettings& settings) { settings.*Drive.Binding = "before"; });
    Copy(Link("goodone"));
    Program->Await("账号已变更，请重新配置分享链接识别。");
    Program->State.SettingsWanted(SettingsTab::ShareLinks);
    Program->Await("配置并开启");
    // The drive is switched off, so that nothing is saved to an account the user hasn't chosen for
    // it.
    EXPECT_FALSE(Program->State.Settings.*Drive.IsOn);
}

TEST_P(Imports, LeaveThoseForAFormerDriveAlone)
{
    Configure();
    const auto bind = [this](const QString& drive) {
        Program->State.ChangeSettings([&](AppSettings& settings) { settings.*Drive.Binding = drive; });
        // Makes the queue take up the changed binding at once.
        Program->Imports.Queue(Provider).Follow();
    };
    const QString now = Program->State.Settings.*Drive.Binding;
    bind("before");
    // The refused session stops the import before the service can report its binding. Otherwise
    // the mismatch would be noticed and the drive switched off, as in the test before.
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "shares/context", .Status = 401});
    Copy(Link("goodone"));
    ASSERT_TRUE(WaitFor([&] { return !Program->State.User.IsSignedIn(); }));
    bind(now);
    SignIn();
    Copy(Link("another"));
    Program->Await("已完成：");
    // The first import was recorded for the drive "before" and stays untouched when the user is
    // back. It doesn't switch the drive off either.
    EXPECT_EQ(Downloaded(), QStringList("三.pdf"));
    EXPECT_TRUE(Program->State.Settings.*Drive.IsOn);
}

TEST_P(Imports, ComeBackIntoSightOnceTheyAreSetUp)
{
    Configure();
    Program->State.ChangeSettings([&](AppSettings& settings) { settings.*Drive.Binding = ""; });
    ShowTasks();
    ClickShown("配置并开启");
    AwaitShown("工程资料");
    ClickShown("保存并开启");
    // This button belongs to the tasks, so they are shown again after the folder has been chosen,
    // without another call of ShowTasks.
    AwaitShown("暂停自动处理");
}

TEST_P(Imports, StayOutOfSightWhenTheirUserLeaves)
{
    Configure();
    Program->State.ChangeSettings([&](AppSettings& settings) { settings.*Drive.Binding = ""; });
    ShowTasks();
    ClickShown("配置并开启");
    AwaitShown("工程资料");
    Program->State.User.SignOut();
    Settle();
    // The user leaves in the middle of the choice of a folder. That window closes, and the tasks
    // don't return in its place.
    EXPECT_EQ(QApplication::activeWindow(), &Program->Frame);
}

TEST_P(Imports, KeepLinksThatTheyCannotRecord)
{
    Configure();
    // A file with the name of the records' folder, so the folder can't be made and no record can
    // be written.
    ReplaceFile(Folder.filePath(Drive.Folder), "in the way");
    Copy(Link("goodone"));
    Program->State.SettingsWanted(SettingsTab::ShareLinks);
    // The link isn't lost: it stays among those found, and a notice tells the user that something
    // went wrong.
    AwaitShown("已发现 1 条分享");
    EXPECT_TRUE(Program->State.Notices.IsShown());
    QFile::remove(Folder.filePath(Drive.Folder));
    Copy(Link("another"));
    ASSERT_TRUE(WaitFor([&] { return Downloaded() == All; })) << "with the next, it has another chance";
}

TEST_P(Imports, GoWhereTheUserWants)
{
    Configure();
    Program->State.SettingsWanted(SettingsTab::ShareLinks);
    Settle();
    // The first look at the drive's folders fails, which shows that the choice can be tried again
    // from its own window.
    Service->FailNext({.Path = "shares/context"});
    Click(Program->FindFor(Drive, "更改目录"));
    AwaitShown("连接失败，请检查网络后重试。");
    ClickShown("重试");
    AwaitShown("工程资料");
    ClickShown("工程资料");
    AwaitShown("我的网盘 > 工程资料");
    ClickShown("保存到此目录");
    Program->Await("我的网盘 > 工程资料");
    Copy(Link("another"));
    Program->Await("已完成：");
    EXPECT_EQ(CountSaved(), 0) << "it is in the folder";
}

TEST_P(Imports, StandOnPagesWithTheNewestFirst)
{
    // The records are written before the program starts, so it finds them as its past. The second
    // needs attention and the others are complete.
    for (int i = 1; i <= 25; i++) {
        ShareImport import{.Owner = User.Id,
                           .ShareId = QString("share%1").arg(i, 3, 10, QChar('0')),
                           .LocalRoot = Folder.path(),
                           .Status = i == 2 ? "attention" : "completed"};
        import.Save(Drive.Share(), Folder.filePath(Drive.Folder));
        QTest::qSleep(2); // files tell no smaller difference
    }
    Configure();
    ShowTasks();
    AwaitShown("共 25 条");
    AwaitShown("share025");
    ClickShown("下一页");
    ClickShown("下一页");
    AwaitShown("第 3 / 3 页");
    AwaitShown("share001");
    // With ten to a page, the last one holds share005 to share001. If the one that needs attention
    // were moved to the front, share006 would slip onto this page.
    EXPECT_FALSE(Describe(ListShown(QApplication::activeWindow())).contains("share006"));
    Copy(Link("another"));
    // The new import is the newest, so the view goes back from page 3 to the first, where it
    // stands.
    AwaitShown("第 1 / 3 页");
}

TEST_P(Imports, BelongToTheFirstProgram)
{
    Configure(false);
    // Uses the same data folder while the first program is still running, and has the same user.
    ImportProgram second(Service, Folder.path());
    second.State.User.SignIn("s", User);
    Copy(Link("goodone"));
    Program->Await("已完成：");
    // Both programs could see the link in the clipboard, but one record shows that only one has
    // taken it.
    EXPECT_EQ(CountRecords(), 1);
    const char* reason = "Tarvane已在运行，请在已打开的窗口中操作。";
    second.Imports.ShowTasks(Provider);
    EXPECT_EQ(second.State.Notices.Current().Text, reason);
    // The old notice has to go, or the wait below would find it instead of a new one.
    second.State.Notices.Clear();
    second.State.SettingsWanted(SettingsTab::ShareLinks);
    second.Await(reason);

    Program->State.ChangeSettings([](AppSettings& settings) { settings.StartupPage = 2; });
    Program.reset();
    // The second program read its settings before the first changed the startup page. Saving its
    // own change must not write the old page back.
    second.State.ChangeSettings([](AppSettings& settings) { settings.DefaultIndustryId = 1; });
    EXPECT_EQ(second.State.Settings.StartupPage, 2) << "what the first has changed stays";
    // With the first program gone, the second takes over the imports and finds the record that the
    // first has made.
    second.Imports.ShowTasks(Provider);
    AwaitShown("共 1 条");
}

}
}
