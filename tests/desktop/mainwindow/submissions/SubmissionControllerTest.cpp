/*
 * Checks the queue that uploads a user's files to the library: that each file arrives once in
 * spite of pauses, restarts, lost answers and changes of user, and that the window tells what
 * became of it. Client talks to the sample service through a wrapper that counts the requests for
 * submissions, and the tests use this count both to act in the middle of an upload and to limit
 * what may be sent again. The queue survives Start because Folder and Client stay the same, but
 * the user has to sign in again afterwards.
 */
#include "desktop/mainwindow/submissions/SubmissionController.h"

#include "base/ErrorSink.h"
#include "base/Files.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/panels/NavigationPane.h"
#include "sampleservice/SampleService.h"
#include "tests/base/FakeHttpClient.h"
#include "tests/desktop/ForwardClock.h"
#include "tests/platform/HangingDrive.h"
#include "tests/ui/Hands.h"
#include "ui/Kit.h"
#include "ui/Prompts.h"

#include <QApplication>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <set>
#include <thread>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

/// One run of the program: a window with nothing but its submissions.
struct SubmissionProgram
{
    SubmissionProgram(const std::shared_ptr<LibraryClient>& client, const QString& folder)
        : State{.Frame = Frame, .DataFolder = folder, .AccountClient = client}, Submissions(State)
    {
        State.Settings.DownloadDirectory = folder;
        State.SubmissionsEnabled = true;
        Frame.SetContent(Submissions.Entry());
        Frame.Show();
        Settle();
    }
    ~SubmissionProgram()
    {
        Frame.Close();
        Settle();
        // The entry comes from Submissions, which is destroyed before Frame. Deleting it here
        // keeps it from outliving its controller.
        delete Frame.Content();
    }

    Window Frame{{.Size = {960, 600}}};
    MainWindowState State;
    SubmissionController Submissions;
};

class SubmissionControllerTest : public testing::Test
{
protected:
    SubmissionControllerTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        Start();
        SignIn(First);
    }

    // Ends the program and begins another on the same folder and client. Nobody is signed in
    // afterwards, so a test that goes on with a user has to call SignIn.
    void Start()
    {
        Program.reset();
        EXPECT_TRUE(FinishTasks(1min)); // as with the end of the process
        Program = std::make_unique<SubmissionProgram>(Client, Folder.path());
        Program->State.User.SignInWanted += [this] { SignIns++; };
    }
    LoginPoll LogIn(const QString& email) const
    {
        return Client->EmailAccount("login", {.Email = email, .Password = "secret123"}, {}, {});
    }
    void SignIn(const LoginPoll& login) const { Program->State.User.SignIn(login.SessionToken, *login.User); }

    QString Write(const QString& name, const QByteArray& content) const
    {
        ReplaceFile(Folder.filePath(name), content);
        return Folder.filePath(name);
    }
    QStringList WriteTexts(int count) const
    {
        QStringList paths;
        for (int i = 0; i < count; i++)
            paths += Write(QString("标准 %1.txt").arg(i), "Text " + QByteArray::number(i));
        return paths;
    }

    /// Waits for a text of this form in the window in front, and returns it.
    static QString AwaitForm(const QString& form)
    {
        const auto text = [&] {
            const QWidget* window = QApplication::activeWindow();
            return QRegularExpression(form).match(window ? Describe(ListShown(window)) : "").captured();
        };
        EXPECT_TRUE(WaitFor([&] { return !text().isEmpty(); }));
        return text();
    }
    /// Submits all that waits, however much that is.
    void Submit() const { ClickShown(AwaitForm("提交 \\d+ 个文件")); }
    /// What the service has got from the user, by name. It reviews the first before the last are there.
    std::multiset<QString> SubmittedBy(const LoginPoll& user) const
    {
        // A multiset keeps a file that has arrived twice as two names. A record that is still
        // uploading counts under an empty name, and its manifest is not touched. The first empty
        // page marks the end.
        std::multiset<QString> names;
        for (int page = 1;; page++) {
            const SubmissionPage found = Client->Submissions(user.SessionToken, page, "", {});
            for (const SubmissionRecord& record : found.Items)
                names.insert(record.Status == "uploading" ? "" : record.Manifest->Filename);
            if (found.Items.IsEmpty())
                return names;
        }
    }
    // SentParts counts from the start of the test and is not reset, so each later call needs a
    // higher number to wait for anything.
    void AwaitParts(int count) const
    {
        ASSERT_TRUE(WaitFor([&] { return SentParts >= count; })) << SentParts;
    }
    void AwaitIdle() const
    {
        // Looks at the entry in the main window, which shows this text during an upload whether or
        // not the submission window is open.
        ASSERT_TRUE(WaitFor([&] { return !Describe(ListShown(&Program->Frame)).contains("投稿上传中…"); }));
        Settle();
    }
    void Refuse(const QByteArray& path, int status, const QString& code) const
    {
        Service->FailNext({.What = Fault::Kind::Reply, .Path = path, .Status = status, .Code = code});
    }

    // Puts a client that counts requests in front of the service's own one for submissions. It is
    // called while Client is being set up, so Service and SentParts have to be declared before
    // Client. The counter is atomic, as tests also submit from several threads at once.
    HttpClients Connect()
    {
        HttpClients http = Service->ConnectAll();
        http.Submissions = std::make_shared<FakeHttpClient>(
            [this, client = http.Submissions](const HttpRequest& request) -> FakeReply {
                SentParts++;
                const auto reply = client->Send(request, {});
                return {reply->Status, ReadAll(*reply, {}), reply->Headers};
            });
        return http;
    }

    const QTemporaryDir Folder;
    ForwardClock Time;
    std::atomic<int> SentParts = 0;
    const WorkersEnd End;
    const std::shared_ptr<SampleService> Service =
        std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Delay = 2ms}, Time);
    const std::shared_ptr<LibraryClient> Client = std::make_shared<LibraryClient>(Connect(), Deployment::OfBuild());
    const LoginPoll First = LogIn("a@b.cn"), Second = LogIn("c@b.cn");
    int SignIns = 0;
    std::unique_ptr<SubmissionProgram> Program;
};

TEST_F(SubmissionControllerTest, SubmitsEachFileOnceWhateverHappens)
{
    Program->Submissions.Open({.Paths = WriteTexts(100)});
    AwaitShown("已添加 100 个文件");
    Submit();
    AwaitParts(5);
    Press(Qt::Key_Escape); // closes the window
    const Activity* upload = Program->State.Work.RefusingExit();
    upload->Show(upload->ExitRefusal);
    AwaitShown("投稿仍在上传，请在“我的投稿”中暂停队列后退出。");
    Press(Qt::Key_Escape);
    Service->FailNext({.Path = "complete", .After = Fault::NoAnswer});

    AwaitParts(20);
    ClickShown("投稿上传中…");
    Program->Submissions.Open({.Paths = {Write("a.txt", "a")}});
    AwaitShown("请等待当前投稿上传完成，或暂停后再添加文件。");
    ClickShown("暂停上传");
    AwaitIdle();
    ClickAgain(900); // "清理已完成" is there now
    EXPECT_LT(SentParts, 100);

    Submit();
    AwaitParts(40);
    // Another user takes over in the middle of the upload. The first user's queue is kept for
    // their return, and the second sees none of it.
    SignIn(Second);
    Program->Submissions.Open();
    AwaitShown("暂无投稿记录");
    Program->Submissions.Open({.Paths = {Write("b.txt", "b")}});
    AwaitShown("上传队列 · 1");
    Submit();
    AwaitShown("已提交，待处理");
    AwaitIdle();
    EXPECT_EQ(SubmittedBy(Second), std::multiset<QString>{"b.txt"});

    SignIn(First);
    Program->Submissions.Open();
    AwaitShown("上传队列 · 100");
    Submit();
    AwaitParts(60);
    Start(); // while it submits
    SignIn(First);
    Program->Submissions.Open();
    AwaitShown("上传队列 · 100");
    Submit();
    Press(Qt::Key_Escape);
    const QString end = "投稿队列已结束，可打开“我的投稿”查看逐文件结果。";
    EXPECT_TRUE(WaitFor([&] { return Program->State.Notices.Current().Text == end; }));

    const std::multiset<QString> submitted = SubmittedBy(First);
    EXPECT_EQ(submitted.size(), 100u);
    EXPECT_EQ(std::set<QString>(submitted.begin(), submitted.end()).size(), 100u);
    // A file this small takes one part: 100 of the first user and b.txt make 101. The pause
    // button, the change of user and the restart may each cost two parts that are sent again, so
    // the limit is 101 + 6 = 107.
    EXPECT_LE(SentParts, 101 + 2 * 3) << "with those under way at each of three pauses";
}

TEST_F(SubmissionControllerTest, GoesOnWhenAnExpiredSessionIsRenewed)
{
    Program->Submissions.Open({.Paths = WriteTexts(12)});
    AwaitShown("已添加 12 个文件");
    Submit();
    AwaitParts(2);
    Refuse("preflight", 401, "UNAUTHORIZED");
    ASSERT_TRUE(WaitFor([&] { return SignIns > 0; }));
    EXPECT_FALSE(Program->State.User.IsSignedIn());
    AwaitShown("已暂停，可继续恢复");
    // A new session of the same user is enough: the queue goes on without another click on the
    // submit button.
    SignIn(LogIn("a@b.cn"));
    AwaitIdle();
    AwaitShown("已处理 12");
    EXPECT_EQ(SubmittedBy(First).size(), 12u);
}

TEST_F(SubmissionControllerTest, TellsWhatHasBecomeOfSubmissions)
{
    // 31 plain files and two with names of their own make 33 records, with one thread for each.
    // The path is captured by value, as the loop's reference ends with its turn. Clearing the
    // vector joins the threads, so the submissions have ended before the window opens.
    std::vector<std::jthread> submissions; // each makes a key
    for (const QString& path : WriteTexts(31) + QStringList{Write("退回 1.txt", "r"), Write("重复 1.txt", "d")})
        submissions.emplace_back([=, this] {
            Client->SubmitFile([&] { return First.SessionToken; }, {.Path = path, .RightsConfirmed = true}, {});
        });
    submissions.clear();

    Program->Submissions.Open();
    AwaitShown("共 33 条");
    Time.Ahead = 1min; // the reviewers are through
    ClickShown("投稿记录");
    AwaitShown("已发布");
    AwaitShown("第 1 / 2 页");
    ClickShown("下一页");
    AwaitShown("第 2 / 2 页");

    // Selects an entry in the box that shows the given text at the moment, so the second call has
    // to name what the first one chose.
    const auto choose = [](const char* from, int index) {
        static_cast<ComboBox*>(Find(*QApplication::activeWindow(), from))->Select(index);
    };
    choose("全部投稿", 3);
    AwaitShown("共 1 条");
    ClickShown("详情");
    AwaitShown("审核说明：示例退回：标题含有“退回”。");
    Press(Qt::Key_Escape);

    QString wanted;
    Program->State.DocumentsWanted += [&](const QString& text) { wanted = text; };
    choose("已退回", 2);
    // Of the 33 one was returned and one is a duplicate, which leaves 31.
    AwaitShown("共 31 条");
    DoubleClick(*QApplication::activeWindow(), AwaitForm("标准 \\d+.txt"));
    AwaitShown("奖励已到账：4 张Tarvane券");
    ClickShown("查看资料");
    EXPECT_TRUE(WaitFor([&] { return !wanted.isEmpty(); }));
    EXPECT_EQ(wanted, Service->Catalogue().Documents()[0].DocumentNo);
}

TEST_F(SubmissionControllerTest, TellsWhatIsWrongWithTheService)
{
    Refuse("config", 503, "HTTP_503");
    Program->Submissions.Open({.Paths = WriteTexts(1)});
    AwaitShown("上传队列 · 1");
    AwaitShown("暂时无法刷新投稿服务，请检查网络后重试；本机队列已保留。");
    AwaitEnabled("提交 1 个文件"); // it waits for the network itself
    // The service answers, but with submissions switched off. The fault holds for one request, so
    // the second refresh gets the real answer and the button comes back.
    Service->FailNext({.What = Fault::Kind::Reply,
                       .Path = "config",
                       .Status = 200,
                       .Json = R"({"version":"1","mode":"x","features":{"search":true,"submissions":false}})"});
    ClickShown("刷新");
    AwaitShown("服务器暂未开放新投稿，仍可查看已有记录。");
    EXPECT_FALSE(Find(*QApplication::activeWindow(), "提交 1 个文件")->isEnabled());
    ClickShown("刷新");
    AwaitEnabled("提交 1 个文件");
}

TEST_F(SubmissionControllerTest, LooksAtPdfsBeforeTheyAreSubmitted)
{
    const QString path = Write("GB 1-2020.PDF", "%PDF-1.4\n");
    Program->Submissions.Open({.Paths = {path, Write("a.txt", "a")}});
    AwaitShown("上传队列 · 2");
    ClickShown("本机预检");
    AwaitShown("暂无本机预检记录。提交前，客户端会先读取并校验 PDF。");
    ReplaceFile(path, "%PDF-1.5 changed\n");
    ClickShown("打开本机原文件");
    AwaitShown("文件已移动或修改，请重新选择原文件。");
    Press(Qt::Key_Escape);
    // The old content is back, yet the file has been written since it was added and still counts
    // as changed. So the PDF is held back, and the text file is the one that is processed.
    ReplaceFile(path, "%PDF-1.4\n");
    Submit();
    AwaitShown("已处理 1");
    AwaitShown("文件已移动或修改，请取消该项后重新添加");
    ClickShown("移除");
    AwaitShown("已从上传队列取消；服务端已有记录仍保留");
    ClickShown("清理已完成");
    AwaitShown("选择要分享的资料");
}

TEST_F(SubmissionControllerTest, OpensWhileADriveHangs)
{
    const QString folder = Folder.filePath("drive");
    MakeFolder(folder);
    const HangingDrive drive(folder);
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    // The download folder and the chosen file both lie on the drive that hangs, and the window has
    // to come up all the same.
    Program->State.Settings.DownloadDirectory = folder + "/下载";
    Program->Submissions.Open({.Paths = {folder + "/a.pdf"}});
    AwaitShown("选择要分享的资料");
    ClickShown("投稿记录");
    AwaitShown("暂无投稿记录");

    const FolderPage files = Client->DriveOf("baidu").Read(First.SessionToken, {.Text = "1002-2026"}, {"", ""}, {});
    Program->Submissions.Open({.InDrive = {files.Items[0]}});
    Submit();
    EXPECT_TRUE(WaitFor([&] { return Program->State.Work.RefusingExit(); }));
    Program->State.User.SignOut();
    // Checked without waiting, as signing out has to lift the refusal at once.
    EXPECT_FALSE(Program->State.Work.RefusingExit()) << "nobody could pause it any more";
}

TEST_F(SubmissionControllerTest, LeavesTheKeyboardWhereFilesWereAdded)
{
    PresetAnswers answers;
    answers.Files = {WriteTexts(1)};
    Program->Submissions.Open();
    AwaitShown("暂无投稿记录");
    const QWidget& window = *QApplication::activeWindow();
    Find(window, "添加文件")->Focus();
    Press(Qt::Key_Space);
    AwaitShown("提交 1 个文件");
    EXPECT_TRUE(Find(window, "上传队列 · 1")->HasFocus());
}

TEST_F(SubmissionControllerTest, FollowsTheUserToAnotherCacheFolder)
{
    const FolderPage drive = Client->DriveOf("baidu").Read(First.SessionToken, {.Text = "1002-2026"}, {"", ""}, {});
    const QString link = Folder.filePath("link");
    // Leads to the very folder that is accepted further down. The link itself is what makes it
    // unfit for temporary files.
    QFile::link(Folder.path(), link);
    Program->State.Settings.DownloadDirectory = link;
    Program->Submissions.Open({.InDrive = {drive.Items[0]}});
    AwaitShown("上传队列 · 1");
    Submit();
    AwaitShown("临时目录包含链接，请更换缓存目录。");
    AwaitIdle();
    // The changed setting counts for the next attempt, so the file that waits in the queue need
    // not be added again.
    Program->State.Settings.DownloadDirectory = Folder.path();
    Submit();
    AwaitShown("已收录，已跳过上传");
}

TEST_F(SubmissionControllerTest, BelongsToTheFirstProgram)
{
    // The fixture's own program already runs on Folder, so this test needs another folder in which
    // first can be the first one.
    const QTemporaryDir folder;
    SubmissionProgram first(Client, folder.path()), second(Client, folder.path());
    EXPECT_TRUE(first.State.First.IsThis());
    second.State.User.SignIn(First.SessionToken, *First.User);
    second.Submissions.Open();
    EXPECT_EQ(second.State.Notices.Current().Text, "Tarvane已在运行，请在已打开的窗口中操作。");
}

}
}
