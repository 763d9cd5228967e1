/*
 * Shows the page of shared links in a frame over a simulated service and checks what it displays,
 * copies, opens, reports and uploads. The page loads its list on Activate and refreshes it quietly
 * at the short interval it was given. Tests read it as text and use one-time answers or faults to
 * bring about rare states, after which the service's own list comes back. Sign-in is asked for
 * through an event, which is counted here, and granted by calling SignIn.
 */
#include "desktop/mainwindow/usershares/UserSharesWorkspace.h"

#include "base/ErrorSink.h"
#include "base/Files.h"
#include "core/workbooks/Sheet.h"
#include "tests/desktop/mainwindow/FrameFixture.h"
#include "tests/platform/desktop/FakeOpener.h"
#include "ui/Kit.h"

#include <QApplication>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

class UserSharesWorkspaceTest : public FrameFixture
{
protected:
    UserSharesWorkspaceTest() : FrameFixture({.Session = "s"})
    {
        // Tests provoke failures on purpose, so the sink swallows whatever is reported to it.
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        Frame.SetContent(Page.Root());
        Frame.resize(960, 700);
        State.User.SignInWanted += [this] { SignInsWanted++; };
    }

    void SignIn(const QString& user = "user")
    {
        State.User.SignIn("s", {.Id = user});
        Settle();
    }
    void Open()
    {
        Page.Activate();
        AwaitText("共 ");
    }
    // The cast is unchecked, so the text has to belong to a combo box.
    void Choose(const char* box, int index) { static_cast<ComboBox*>(Find(Frame, box))->Select(index); }

    QString Shown() const { return Describe(ListShown(&Frame)); }
    void AwaitText(const QString& text)
    {
        Await([&] { return Shown().contains(text); });
    }
    /// What the service answers next in place of the list.
    void AnswerNext(const QByteArray& json)
    {
        // A fault with status 200 is an ordinary answer. It serves one request, and the next gets
        // the service's own list again.
        Service->FailNext({.What = Fault::Kind::Reply, .Path = "user-shares", .Status = 200, .Json = json});
    }

    /// Picks a workbook with these rows in the upload window.
    void Import(const std::vector<QStringList>& rows)
    {
        SheetTable table{.Rows = {{"名称", "编号", "链接", "提取码"}}};
        table.Rows.insert(table.Rows.end(), rows.begin(), rows.end());
        ReplaceFile(Folder.filePath("a.xlsx"), MakeWorkbook(table));
        // The answer for the file dialog has to be queued before the click that asks for it.
        Answers.Files.push_back({Folder.filePath("a.xlsx")});
        ClickShown("导入 Excel");
    }

    const QString Baidu = "https://" + Deployment::OfBuild().BaiduShareHost + "/s/1";
    int SignInsWanted = 0;
    PresetAnswers Answers;
    // Declared last and so destroyed first, while the other members and the State it works on
    // still exist.
    UserSharesWorkspace Page{State, 100ms};
};

TEST_F(UserSharesWorkspaceTest, ListsWhatOthersShare)
{
    Open();
    // With 30 shares on a page, 45 need two.
    EXPECT_TRUE(Shown().contains("共 45 条分享资料"));
    EXPECT_TRUE(Shown().contains("第 1 / 2 页"));
    Click(Frame, "下一页");
    AwaitText("第 2 / 2 页");

    // The filters add up: 15 of the 45, then 3 of those 15. The first choice also leads from page
    // 2 back to page 1.
    Choose("全部网盘", 2);
    AwaitText("共 15 条分享资料");
    EXPECT_TRUE(Shown().contains("第 1 / 1 页"));
    Choose("全部状态", 4);
    AwaitText("共 3 条分享资料");
    State.SearchText = " 没有 ";
    Page.Search();
    AwaitText("没有找到符合条件的分享");

    // Leaving and returning clears the search but keeps the filters, hence 3 shares again and not
    // 45.
    Page.Deactivate();
    Page.Activate();
    EXPECT_EQ(State.SearchText.Get(), "");
    AwaitText("共 3 条分享资料");

    // Without a user this shows a hint in place of the list. Only the upload button asks for a
    // sign-in, so the count is 1 after both clicks.
    Click(Frame, "我的分享");
    AwaitText("请先登录后查看我的分享。");
    Click(Frame, "上传分享");
    EXPECT_EQ(SignInsWanted, 1);
    SignIn();
    AwaitText("没有找到符合条件的分享");
}

TEST_F(UserSharesWorkspaceTest, TellsLoadingAndFailureAsSuch)
{
    Service->FailNext({.What = Fault::Kind::Reply,
                       .Path = "user-shares",
                       .Json = R"({"error":{"code":"BUSY","message":"服务正在维护"}})"});
    Page.Activate();
    EXPECT_EQ(Shown().count("正在读取分享资料…"), 2) << "also in place of the list";
    AwaitText("服务正在维护");
    EXPECT_FALSE(Shown().contains("暂无公开的分享资料"));
    AnswerNext(R"({"items":[],"total":0,"page":1,"page_size":30})");
    AwaitText("暂无公开的分享资料"); // the next quiet refresh
    EXPECT_FALSE(Shown().contains("服务正在维护"));
    AwaitText("共 45 条分享资料");
    Service->FailNext({.Path = "user-shares"});
    // Five intervals of 100 ms leave room for the failing refresh.
    QTest::qWait(500);
    EXPECT_TRUE(Shown().contains("共 45 条分享资料")) << "a quiet failure changes nothing";
}

TEST_F(UserSharesWorkspaceTest, ShowsEachShareAsItIs)
{
    SignIn();
    // Markup in a name is shown literally and its line break becomes a blank. 20:00 UTC is already
    // the next day from four hours east on, hence 2026-02-01. 昨天 is no date that could be
    // converted and is shown as it came.
    AnswerNext(QString(R"({"items":[
        {"id":"1","name":"<b>甲</b>\n乙","number":"GB 1","provider":"baidu","link":"%1a","code":"ab12","sharer":"a",
         "shared_on":"2026-01-31T20:00:00Z","review_status":"approved","availability":"accessible","is_mine":false},
        {"id":"2","name":"丙","number":"GB 2","provider":"quark","link":"https://evil.test/s/1a","code":"","sharer":"b",
         "shared_on":"昨天","review_status":"rejected","availability":"accessible","is_mine":false,
         "verification_note":"不告诉"},
        {"id":"3","name":"丁","number":"GB 3","provider":"baidu","link":"%1b","code":"","sharer":"c",
         "shared_on":"2026-01-31","review_status":"approved","availability":"accessible","is_mine":true}],
        "total":3,"page":1,"page_size":30})")
                   .arg(Baidu)
                   .toUtf8());
    Page.Activate();
    AwaitText("共 3 条分享资料");
    for (const char* text : {"<b>甲</b> 乙", "2026-02-01", "昨天", "已停用"})
        EXPECT_TRUE(Shown().contains(text)) << text << qPrintable(Shown());
    // One of the three rows can be reported and all three can be copied: 3 * 1 = 3. Comparing the
    // two counts works however often the description names a button.
    EXPECT_EQ(3 * Shown().count("举报"), Shown().count("复制")) << "neither the user's own nor a withdrawn one";
    Click(Frame, "复制");
    EXPECT_EQ(State.Copied.Text(), Baidu + "a 提取码：ab12");
    EXPECT_TRUE(Shown().contains("分享链接已复制"));
    EXPECT_FALSE(State.Shell.IsOwnLink(Baidu + "a")) << "but somebody else's";
    // Until Install is called the link can't be opened, which brings the message. The click after
    // it succeeds and passes the code along as pwd.
    FakeOpener browser;
    Click(Frame, "打开");
    AwaitText("无法打开默认浏览器，请稍后重试。");
    browser.Install();
    Click(Frame, "打开");
    Await([&] { return browser.Opened() == Baidu + "a?pwd=ab12"; });
}

TEST_F(UserSharesWorkspaceTest, ReportsADeadLink)
{
    Open();
    // Without a user the click merely asks for a sign-in. It isn't remembered, so the report takes
    // a second click.
    Click(Frame, "举报");
    EXPECT_EQ(SignInsWanted, 1);
    SignIn();
    AwaitText("共 45 条分享资料");
    Click(Frame, "举报");
    AwaitShown("确认反馈这条分享无法访问？");
    Service->FailNext({.Path = "reports"});
    ClickShown("确认举报");
    AwaitShown("暂时无法提交举报，请稍后重试。");

    // The delay keeps the report under way long enough to see that the program refuses to exit
    // meanwhile.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "reports", .Duration = 200ms});
    ClickShown("确认举报");
    AwaitShown("正在提交反馈。");
    EXPECT_TRUE(State.Work.RefusingExit());
    AwaitText("举报已收到，将自动复查链接。");
    EXPECT_FALSE(State.Work.AnyRunning());

    Click(Frame, "举报");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "reports", .Duration = 200ms});
    ClickShown("确认举报");
    AwaitShown("正在提交反馈。");
    // The session ends both at the service and in the program while the report is still on its
    // way.
    State.AccountClient->LogOut("s", {});
    State.User.SignOut();
    Await([this] { return !State.Work.AnyRunning(); });
    EXPECT_EQ(SignInsWanted, 1) << "who has left isn't asked to sign in again";
}

TEST_F(UserSharesWorkspaceTest, TakesWhatIsRightInAWorkbookAndOnlyOnce)
{
    SignIn();
    Open();
    Click(Frame, "上传分享");
    AwaitShown("选择 Excel，预览上传内容");
    // The first and last rows are good, the second has a foreign host and the third repeats the
    // first, so 2 are left to submit.
    Import({{"甲", "GB 1", Baidu + "a", "ab12"},
            {"乙", "GB 2", "https://evil.test/s/1a"},
            {"甲", "GB 1", Baidu + "a", "ab12"},
            {"丙", "GB 3", Baidu + "c"}});
    AwaitShown("仅支持百度、夸克官方域名的标准分享链接");
    AwaitShown("与本批次中的相同编号、链接重复");

    // The service has taken them, but its answer is lost. Then the session expires.
    Service->FailNext({.Path = "imports", .After = Fault::NoAnswer});
    ClickShown("提交分享");
    AwaitShown("连接失败，可使用同一批次重试。");
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "imports", .Status = 401, .Code = "UNAUTHORIZED"});
    ClickShown("提交分享");
    Await([this] { return SignInsWanted == 1; });
    EXPECT_FALSE(State.User.IsSignedIn());
    SignIn();
    // The third try with the same batch. The service took both rows on the first, yet they are
    // told as 2 new and 0 repeated, so a batch sent again must be recognised as the same.
    ClickShown("提交分享");
    AwaitShown("提交完成：新增 2 条待核验，修正 0 条，重复 0 条，错误 0 条。");
    AwaitText("共 2 条分享资料"); // the user's own

    // A file that is missing is reported, and the window goes on offering the choice.
    Answers.Files.push_back({Folder.filePath("missing.xlsx")});
    ClickShown("导入 Excel");
    AwaitShown("文件或文件夹已移动或删除");
    AwaitShown("选择 Excel，预览上传内容");
    const QPointer<QWidget> window = QApplication::activeWindow();
    SignIn("another");
    // The pointer turns null when the window is deleted, not when it is just hidden. What one user
    // has prepared must not be left open for the next.
    Await([&] { return !window; });
}

}
}
