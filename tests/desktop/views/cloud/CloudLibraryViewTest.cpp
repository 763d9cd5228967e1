/*
 * Drives the cloud files view by clicks and keys against a fake service, and reads back the text
 * on show, the browser's state and what the service was asked to do. FailNext arranges a fault for
 * a coming request, so it has to stand before the action that sends that request. A silence of 50
 * ms makes an answer late, which lets a test act while a request is under way; where a late answer
 * must change nothing, the test then waits 100 ms before it looks. Several tests run once for
 * Quark and once for Baidu, as both drives have to behave alike.
 */
#include "desktop/views/cloud/CloudFilesPanel.h"
#include "tests/desktop/views/cloud/CloudFixture.h"

using namespace std::chrono_literals;

namespace Quillmere {

TEST_F(CloudFixture, EachDriveKeepsItsPlaceAndSearch)
{
    // The folder's own list comes late, so the path has to be right without it. The list at the
    // top has already shown this folder directly below, and that is enough to leave no gap in the
    // path.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "files", .Duration = 50ms});
    Open("工程资料");
    EXPECT_FALSE(Shown().contains("未知层级")) << "its parent's list has told where it lies";
    Open("设计阶段");
    Await("技术资料");
    Search("QV/T"); // the names have "QV_T"
    Await("3 项");

    Click(Frame, "夸克网盘");
    Await("夸克 · 示例夸克用户 · 已绑定 · 7 项");
    EXPECT_EQ(State.SearchText.Get(), "");
    Click(Frame, "百度网盘");
    Await("3 项");
    EXPECT_EQ(State.SearchText.Get(), "QV/T");
    Click(Frame, "上一级");
    Await("设计阶段");
    EXPECT_EQ(State.SearchText.Get(), "") << "it was for the folder below";

    // 技术资料 lies in 设计阶段, which was left by going up. So Backspace goes back to the folder visited
    // before, while Alt+Up climbs: twice leads from 设计阶段 over 工程资料 to the top, where 标准汇编 is.
    Press(Qt::Key_Backspace);
    Await("技术资料");
    Press(Qt::Key_Up, Qt::AltModifier);
    Press(Qt::Key_Up, Qt::AltModifier);
    Await("标准汇编");
    // A text of 31 characters is refused with a message of its own instead of a result.
    Search(QString("规").repeated(31));
    Await("搜索词过长");
}

TEST_F(CloudFixture, NoPageIsSkippedWhateverIsCancelled)
{
    // The folder has 240 files and comes in pages of 100, so the counts to expect are 100, 200
    // and, with the last 40, 240.
    for (const char* drive : {"夸克网盘", "百度网盘"}) {
        Click(Frame, drive);
        Open("标准汇编");
        Await("已加载 100 项");
        Service->FailNext({.What = Fault::Kind::Silence, .Path = "files", .Duration = 50ms});
        Click(Frame, "加载更多"); // and its answer comes late
        // The refresh overtakes the request for the second page. It must take over the wish for
        // more, or the list would end at 100 files although the user has asked for 200.
        Drives.Refresh();
        Await("已加载 200 项"); // which the user has asked for
        // Longer than the silence of 50 ms, so the overtaken answer has had its time. If it were
        // still added, the same page would be there twice or the next one would start at the wrong
        // place, and the final 240 would not come out.
        QTest::qWait(100);
        Service->FailNext({.What = Fault::Kind::Reply, .Path = "files"});
        Click(Frame, "加载更多");
        Await("重试");
        EXPECT_TRUE(Shown().contains("200 项")) << "what is here stays";
        Click(Frame, "重试");
        Await("240 项");
        EXPECT_FALSE(Shown().contains("加载更多"));
    }
}

TEST_F(CloudFixture, KeepsItsPlaceWhenItIsReadAnew)
{
    const ListView& list = Drives.Browser().Panel()->Shown();
    const ListItems<CloudFile>& files = Drives.Browser().Files();
    for (const char* drive : {"夸克网盘", "百度网盘"}) {
        Click(Frame, drive);
        Open("标准汇编");
        Await("已加载 100 项");
        Click(Frame, "加载更多");
        Await("已加载 200 项");
        // The click gives the list the keyboard, and End then selects the last of the 200 files,
        // at index 199. That file is on the second page, so reading the first page alone would
        // lose both the selection and the scroll offset.
        Click(list.ElementOf(0));
        Press(Qt::Key_End);
        const int offset = list.Offset();
        const QString last = files[199].Name;
        Drives.RenewDrive(Drives.Browser().Drive().Provider);
        // Checked with no wait in between: the old rows have to stay until the new ones can
        // replace them in one go, as an emptied list would lose its offset.
        EXPECT_EQ(files.Count(), 200) << "until the others are here";
        ASSERT_TRUE(WaitFor([&] { return !Drives.Browser().IsLoading(); }));
        EXPECT_EQ(files.SelectedItems().at(0).Name, last);
        EXPECT_EQ(list.Offset(), offset);

        // With the first file selected and the list at its top, nothing beyond the first page is
        // in use any more. The failed refresh leaves all 200 rows, and only the retry that
        // succeeds shortens the list to 100.
        Press(Qt::Key_Home);
        Service->FailNext({.Path = "files"});
        Drives.Refresh();
        Await("重试");
        EXPECT_EQ(files.Count(), 200);
        Click(Frame, "重试");
        Await("已加载 100 项"); // no more are in sight
        EXPECT_EQ(files.Selected(), std::vector{0});

        Click(Frame, "上一级");
        Await("工程资料");
        EXPECT_EQ(files.SelectedItems().at(0).Name, "标准汇编") << "which the user comes from";
    }
}

TEST_F(CloudFixture, KeepsWhatIsSelectedAndUsedWhileItIsReadAnew)
{
    const CloudBrowser& browser = Drives.Browser();
    const ListItems<CloudFile>& files = browser.Files();
    for (const char* drive : {"夸克网盘", "百度网盘"}) {
        Click(Frame, drive);
        Open("标准汇编");
        Await("已加载 100 项");
        Press(Qt::Key_A, Qt::ControlModifier);
        const std::vector<CloudFile> selected = files.SelectedItems();
        // The folder is made through the client, past the view, so the list learns of it only by
        // the refresh. It has 241 entries from then on.
        Client->DriveOf(browser.Drive().Provider)
            .MakeFolder(Token, {.ParentId = browser.Place().Folder, .Name = "新", .RequestId = "new"}, {});
        Service->FailNext({.What = Fault::Kind::Silence, .Path = "files", .Duration = 50ms});
        Drives.Refresh();
        EXPECT_TRUE(Find(Frame, "新建文件夹")->isEnabled()) << "the list is still here";
        ASSERT_TRUE(WaitFor([&] { return !browser.IsLoading(); }));
        EXPECT_EQ(files[0].Name, "新");
        // The new folder takes index 0 and the 100 selected files move to 1 to 100. The last of
        // them is now the first entry of the second page, so the refresh has to read two pages to
        // keep the selection whole.
        EXPECT_EQ(files.SelectedItems(), selected) << "though the new folder has moved the last one down";

        Press(Qt::Key_Home);
        Service->FailNext({.What = Fault::Kind::Silence, .Path = "files", .Duration = 50ms});
        Drives.Refresh();
        // Asked for while the refresh is still waiting for its answer. The wish must outlast the
        // refresh, or the list would stop short of the 241 entries.
        Click(Frame, "加载更多");
        Await("241 项");
    }
}

TEST_F(CloudFixture, TellsWhereItIsWhenNothingCanBeRead)
{
    Open("工程资料");
    Await("设计阶段");
    // One failure is for opening 设计阶段 and the other for going back up, so that neither folder can
    // be read.
    for (int i = 0; i < 2; i++)
        Service->FailNext({.Path = "files"});
    Open("设计阶段");
    Await("暂时无法读取网盘");
    Click(Frame, "上一级");
    // The message is the same for both folders, so waiting for its text would succeed at once on
    // the old one. The end of loading is what tells that the second failure has arrived.
    ASSERT_TRUE(WaitFor([&] { return !Drives.Browser().IsLoading(); }));
    EXPECT_TRUE(Shown().contains("暂时无法读取网盘"));
    EXPECT_FALSE(Shown().contains("设计阶段"));
}

TEST_F(CloudFixture, ShowsNothingOfAnotherDriveOrUser)
{
    Open("标准汇编");
    Await("已加载 100 项");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "drive/files", .Duration = 50ms});
    Drives.Refresh();
    Click(Frame, "夸克网盘");
    // The answer for the Baidu folder comes after 50 ms, when Quark is already on show. Only after
    // that time does the check below prove that it was dropped.
    QTest::qWait(100);
    Await("夸克 · 示例夸克用户 · 已绑定 · 7 项");

    // The second user comes with the same session, which the service knows, so the drive can be
    // read for them. The third comes with one that it doesn't know, while an answer for the second
    // is still on its way; neither that answer nor the old list may appear.
    User.SignIn(Token, {.Id = "second"});
    Await("夸克 · 示例夸克用户 · 已绑定 · 7 项");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "quark/files", .Duration = 50ms});
    Drives.Refresh();
    User.SignIn("of another user", {.Id = "third"});
    QTest::qWait(100);
    Await("请重新登录"); // the service doesn't know that session
    EXPECT_FALSE(Shown().contains("标准汇编"));
    EXPECT_EQ(Drives.Actions().Uploads().IsRunning(), false);
}

TEST_F(CloudFixture, ARefusedListingLeadsOnAndThenGoesOn)
{
    int signIns = 0, authorisations = 0;
    User.SignInWanted += [&] { signIns++; };
    User.BaiduWanted += [&] { authorisations++; };
    Open("标准汇编");
    Await("已加载 100 项");
    // A copy, as the refused request below signs the user out and the same user is needed for
    // signing in again.
    const AccountUser user = *User.User();

    Service->FailNext({.What = Fault::Kind::Reply, .Path = "drive/files", .Status = 401, .Code = "UNAUTHORIZED"});
    Drives.Refresh();
    Await("请重新登录");
    EXPECT_FALSE(User.IsSignedIn());
    EXPECT_EQ(signIns, 0) << "nothing opens by itself";
    Click(Frame, "扫码登录");
    EXPECT_EQ(signIns, 1);
    User.SignIn(Token, user);
    Await("已加载 100 项");

    // The status is 401 as before, and only the code differs. It decides what follows:
    // UNAUTHORIZED ends the session, while this one keeps the user signed in and makes the same
    // button ask for the drive's authorisation instead.
    Service->FailNext(
        {.What = Fault::Kind::Reply, .Path = "drive/files", .Status = 401, .Code = "BAIDU_REAUTH_REQUIRED"});
    Drives.Refresh();
    Await("网盘授权已过期");
    EXPECT_TRUE(User.IsSignedIn());
    Click(Frame, "扫码登录");
    EXPECT_EQ(authorisations, 1);
    User.SignIn(Token, user);
    Await("已加载 100 项");

    // Unbinding through the client leaves the view unaware until DriveChanged is raised. The read
    // that follows fails, and even then the old rows must go, unlike after a failed refresh of the
    // same drive, which keeps them.
    Client->UnbindBaidu(Token);
    Service->FailNext({.Path = "drive/files"});
    User.DriveChanged("baidu");
    Await("暂时无法读取网盘");
    EXPECT_FALSE(Shown().contains("100 项")) << "they were the other drive's";
    Drives.Refresh();
    Await("请先登录Tarvane并完成百度网盘授权。");
    Click(Frame, "扫码登录");
    EXPECT_EQ(authorisations, 2);

    Click(Frame, "夸克网盘");
    Open("工程资料");
    Choose("设计阶段", CloudCommand::Account);
    AwaitShown("确认解绑");
    // The dialog is closed before the service has answered. The view must still take in the result
    // and offer to bind the drive again.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "unbind", .Duration = 50ms});
    ClickShown("确认解绑");
    Press(Qt::Key_Escape); // the answer comes after that
    Await("绑定或重新授权夸克");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "quark", .Duration = 50ms});
    Frame.Activated(); // by the next click
    Click(Frame, "绑定夸克");
    AwaitShown("夸克网盘授权");
    // The binding is made directly at the service, so the open dialog has no part in it. Once it
    // is closed, the view has to find out by itself that the drive is bound.
    BindQuark(Client->Requests(), Token); // elsewhere
    Press(Qt::Key_Escape);
    Await("夸克 · 示例夸克用户 · 已绑定 · 7 项"); // at its top, as it may be another account's
    Press(Qt::Key_Down);
    Press(Qt::Key_Return);
    Await("设计阶段"); // the keyboard went on in the list
}

/// Something else may be selected meanwhile.
TEST_F(CloudFixture, AMenuIsAboutWhatWasSelectedWhenItOpened)
{
    std::vector<CloudFile> wanted;
    const auto take = [&](const CloudFile& file) { wanted.push_back(file); };
    // Nobody listens to DownloadRequested yet, so the command has nobody to carry it out and isn't
    // offered.
    EXPECT_FALSE(Drives.Actions().IsOffered(CloudCommand::Download));
    Drives.Actions().DownloadRequested += take;
    Click(Frame, "工程资料");
    Press(Qt::Key_Down, Qt::ShiftModifier);
    Press(Qt::Key_Return);
    Await("设计阶段");
    EXPECT_TRUE(wanted.empty()) << "a folder is entered";

    Press(Qt::Key_Down);
    Press(Qt::Key_Down);
    Press(Qt::Key_Return);
    ASSERT_EQ(wanted.size(), 1u);
    EXPECT_FALSE(wanted[0].IsDirectory);

    // The choice names a file that exists but a folder that isn't the open one. Run compares the
    // place and does nothing, so the count stays at 1.
    const CloudChoice elsewhere{wanted, {User.User()->Id, &CloudDrive::Baidu, "another folder"}};
    Drives.Actions().Run(CloudCommand::Download, elsewhere);
    EXPECT_EQ(wanted.size(), 1u);
}

/// The user tries again, and the program knows better.
TEST_F(CloudFixture, AChangeWhoseAnswerIsLostReachesTheDriveOnce)
{
    struct Change
    {
        CloudCommand Command;
        const char* Name;
        const char* Request;
        const char* Selected;      // before
        const char* SelectedAgain; // as it is called then
    };
    const Change changes[] = {
        {CloudCommand::Rename, "甲", "rename", "设计阶段", "甲"},
        {CloudCommand::NewFolder, "乙", "folders", "甲", "乙"},
    };
    for (const char* drive : {"夸克网盘", "百度网盘"}) {
        Click(Frame, drive);
        Open("工程资料");
        Await("设计阶段");
        for (const Change& change : changes) {
            // Ctrl+A selects the name that the dialog proposes, so that typing replaces it instead
            // of adding to it.
            const auto confirm = [&](const QString& selected) {
                Choose(selected, change.Command);
                Press(Qt::Key_A, Qt::ControlModifier);
                Type(change.Name);
                Press(Qt::Key_Return);
            };
            // Baidu's renaming goes through the request "manage", while the other changes here
            // have a request of their own. A fault set for the wrong path would not be met.
            const bool isManaged = drive == QString("百度网盘") && change.Command == CloudCommand::Rename;
            // The service carries the change out and only its answer is lost, which is why the new
            // name turns up in the list although the dialog can't confirm it.
            Service->FailNext({.Path = isManaged ? "manage" : change.Request, .After = Fault::NoAnswer});
            const int before = Writes;
            confirm(change.Selected);
            AwaitShown("操作结果待核验");
            Press(Qt::Key_Escape);
            Await(change.Name);
            // The same change once more: 甲 is renamed to 甲, or a second 乙 is asked for. The number
            // of writes has grown by just one after both attempts, so the second was recognised as
            // the first.
            confirm(change.SelectedAgain);
            AwaitShown("请求 ID");
            Press(Qt::Key_Escape);
            EXPECT_EQ(Writes, before + 1) << drive << change.Name;
        }
    }
    Service->FailNext({.Path = "manage", .After = Fault::NoAnswer});
    Choose("乙", CloudCommand::Delete);
    ClickShown("确认删除");
    AwaitShown("操作结果待核验");
    Press(Qt::Key_Escape);
    Await("甲");
    EXPECT_TRUE(WaitFor([&] { return !Shown().contains("乙"); }));
}

TEST_F(CloudFixture, TellsWhatHasBecomeOfTheQuarkDrivesTasks)
{
    Click(Frame, "夸克网盘");
    Choose("空文件夹", CloudCommand::Tasks);
    AwaitShown("暂无任务");
    Press(Qt::Key_Escape);
    Choose("空文件夹", CloudCommand::NewFolder);
    Type("甲");
    Press(Qt::Key_Return);
    AwaitShown("任务状态：已完成");
    Press(Qt::Key_Escape);
    // Taken after the folder was made, so that later only writes caused by asking for the task's
    // state would show.
    const int writes = Writes;
    Choose("空文件夹", CloudCommand::Tasks);
    AwaitShown("新建目录 · 已完成");
    // Two faults for three clicks: the first click gets a made-up uncertain state, the second a
    // failed connection, and the third the service's real answer. The loop below expects them in
    // this order.
    Service->FailNext({.What = Fault::Kind::Reply,
                       .Path = "quark/tasks/",
                       .Status = 200,
                       .Json = R"({"kind":"folder","status":"uncertain"})"});
    Service->FailNext({.Path = "quark/tasks/"});
    for (const char* state : {"新建目录 · 结果待核验", "连接失败，请检查网络后重试。", "新建目录 · 已完成"}) {
        ClickShown("核验状态");
        AwaitShown(state);
    }
    EXPECT_EQ(Writes, writes) << "it only asks";
}

TEST_F(CloudFixture, FindsFilesByTheNameOfOne)
{
    bool wantsSearchBox = false;
    Drives.SearchBoxWanted += [&] { wantsSearchBox = true; };
    const ListItems<CloudFile>& files = Drives.Browser().Files();
    // A copy, as the search replaces the list that the file comes from.
    const CloudFile file = files[files.Count() - 1];
    Drives.Actions().Run(CloudCommand::Search, {{file}, Drives.Browser().Place()});
    EXPECT_TRUE(WaitFor([&] { return files.Count() == 1; })) << qPrintable(Shown());
    EXPECT_EQ(files[0].Name, file.Name);
    // The section from 0 to -2 leaves out what follows the last dot: "a.b.pdf" is searched for as
    // "a.b".
    EXPECT_EQ(State.SearchText.Get(), file.Name.section('.', 0, -2));
    EXPECT_TRUE(wantsSearchBox);
}

TEST_F(CloudFixture, MovesIntoTheFolderThatTheUserChooses)
{
    Choose("空文件夹", CloudCommand::NewFolder); // at the top it comes into the program's own folder
    Type("归档");
    Press(Qt::Key_Return);
    AwaitShown("文件夹已创建到Tarvane上传目录");
    Press(Qt::Key_Escape);

    const auto choose = [&](CloudCommand command, const QString& confirmation, const QString& end,
                            const QString& folders = "当前目录没有子文件夹。") {
        Choose("空文件夹", command);
        AwaitShown("归档");
        ClickShown("归档");
        AwaitShown("Tarvane > 归档");
        // The chosen folder's own subfolders have to be on show before the confirmation is
        // clicked. They also tell whether an earlier copy has arrived there.
        AwaitShown(folders);
        ClickShown(confirmation);
        AwaitShown(end);
        Press(Qt::Key_Return);
        EXPECT_EQ(QApplication::activeWindow(), &Frame) << "the dialog's button had the focus";
    };
    // The first copy is carried out but its answer is lost. The second attempt finds 空文件夹 already
    // there and still succeeds, as it repeats the first. With that settled, the third is a new
    // copy and is refused because of the name.
    Service->FailNext({.Path = "manage", .After = Fault::NoAnswer});
    choose(CloudCommand::Copy, "复制到此目录", "结果待核验");
    choose(CloudCommand::Copy, "复制到此目录", "操作成功。",
           "空文件夹"); // and not that there is one of this name already
    choose(CloudCommand::Copy, "复制到此目录", "网盘未接受操作", "空文件夹");
    Open("apps");
    Open("Tarvane");
    Open("归档");
    Await("1 项");
    // The copy has to go first, or the move below would meet a folder of the same name. 归档 is then
    // empty again, as choose expects by default.
    Choose("空文件夹", CloudCommand::Delete);
    ClickShown("确认删除");
    AwaitShown("已删除");
    Press(Qt::Key_Escape);
    Click(Frame, "我的网盘");
    Await("空文件夹");
    choose(CloudCommand::Move, "移动到此目录", "操作成功。");
    EXPECT_TRUE(WaitFor([&] { return !Shown().contains("空文件夹"); }));
    Open("apps");
    Open("Tarvane");
    Open("归档");
    Choose("空文件夹", CloudCommand::Copy);
    AwaitShown("复制到此目录");
    User.SignOut(); // a slow one, begun before
    EXPECT_TRUE(WaitFor([this] { return QApplication::activeWindow() == &Frame; })) << "the dialog was theirs";
}

TEST_F(CloudFixture, UploadsIntoTheOpenFolderIfThatCanBe)
{
    QStringList ways;
    Drives.Actions().UploadRequested += [&](const QStringList&, const std::vector<CloudLocation>& way) {
        QStringList names;
        for (const CloudLocation& folder : way)
            names += folder.Name;
        ways += names.join('/');
    };
    const auto upload = [&] {
        PresetAnswers answers;
        answers.Files = {{"/etc/hostname"}};
        Click(Frame, "上传");
    };
    Drives.Refresh(); // which offers the button
    ASSERT_TRUE(WaitFor([&] { return !Drives.Browser().IsLoading(); }));
    upload();
    Open("工程资料");
    Await("设计阶段");
    upload();
    // Files can't go to the top itself, so an upload from there is led to the program's folder.
    // From any other folder the whole path is handed on, beginning with the drive's top.
    EXPECT_EQ(ways, QStringList({"Tarvane", "我的网盘/工程资料"}));
}

TEST_F(CloudFixture, TellsHowAnUploadEnded)
{
    QStringList paths;
    for (const char* name : {"一.txt", "二.txt", "三.txt"}) {
        paths += Folder.filePath(name);
        QFile file(paths.back());
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(name);
    }
    Click(Frame, "夸克网盘");
    Await("已绑定");
    const auto upload = [&](const QStringList& files) {
        PresetAnswers answers;
        answers.Files = {files};
        ASSERT_TRUE(WaitFor([&] { return !Drives.Browser().IsLoading(); })); // the list is read again after each
        Click(Frame, "上传");
    };
    // Holds the upload at its start, long enough to see that the program refuses to exit and that
    // no second upload can be begun.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "upload/start", .Duration = 50ms});
    upload(paths.first(2));
    EXPECT_TRUE(State.Work.RefusingExit());
    EXPECT_FALSE(Find(Frame, "上传")->isEnabled());
    Await("一.txt：已完成；二.txt：已完成");
    Await("9 项");
    EXPECT_TRUE(Shown().contains("一.txt：已完成；二.txt：已完成")) << "also after the folder was read again";
    EXPECT_FALSE(State.Work.RefusingExit());

    // The middle file doesn't exist. The one before it is uploaded, the one after it isn't begun,
    // and so the folder grows from 9 entries to 10 only.
    upload({paths[2], Folder.filePath("缺.txt"), paths[0]});
    Await("缺.txt：未完成（上传中断，请先核对网盘文件，再重新上传。）；三.txt：已完成；一.txt：尚未开始");
    Await("10 项");

    // An hour is longer than the test can wait, so only the cancelling can end this upload.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "upload/start", .Duration = 1h});
    upload(paths.last(1));
    Choose("工程资料", CloudCommand::CancelUpload);
    Await("上传已中断");
    EXPECT_TRUE(State.Notices.IsShown());
    User.SignOut();
    EXPECT_FALSE(State.Notices.IsShown());
}

}
