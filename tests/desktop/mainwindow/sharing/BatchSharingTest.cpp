/*
 * Drives the window that shares many files at once against a sample service, and checks that each
 * file gets one link and no coupon is spent twice. The tests click through the window, queue
 * faults in Service for requests to come, and read the outcome from shown texts, notices and the
 * coupon balance. Service, Client and Folder last for a whole test, while Start puts a new Program
 * on top of them, so that a batch can be followed across restarts. A fault has to be queued before
 * the request that it is meant for.
 */
#include "desktop/mainwindow/sharing/BatchSharing.h"

#include "base/ErrorSink.h"
#include "base/Text.h"
#include "core/workbooks/Sheet.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "sampleservice/SampleService.h"
#include "tests/base/QuickClock.h"
#include "tests/ui/Hands.h"
#include "ui/Button.h"
#include "ui/Prompts.h"

#include <QApplication>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

constexpr int Count = 500;

/// One run of the program: a window with nothing but its share links.
struct SharingRun
{
    SharingRun(const std::shared_ptr<LibraryClient>& client, const QString& folder, const Clock& clock)
        : State{.Frame = Frame, .DataFolder = folder, .AccountClient = client}, Sharing(State, clock)
    {
        State.User.SignIn("s", client->Me("s", {}));
        Frame.Show();
        Settle();
    }
    ~SharingRun()
    {
        Frame.Close();
        Settle();
    }

    Window Frame{{.Size = {960, 600}}, new Button("主窗口")};
    MainWindowState State;
    BatchSharing Sharing;
};

/// A user with 500 files to share. 480 links are free, each further one costs a coupon.
class BatchSharingTest : public testing::Test
{
protected:
    BatchSharingTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        // The service hands out the folder in pages, and the number of files held so far is the
        // offset of the next page. The loop relies on the folder holding at least Count files, as
        // empty pages would not bring it to an end.
        while (int(Files.size()) < Count) {
            for (const CloudFile& file : Client->CloudFiles("s", FolderId(), "", int(Files.size()), {}).Items)
                Files.push_back(file);
        }
        Start();
    }

    QString FolderId() const
    {
        for (const CloudFile& file : Client->CloudFiles("s", "root", "", 0, {}).Items) {
            if (file.Name == "批量")
                return GuidText(file.Id);
        }
        return {};
    }

    // Replaces the program by a new one on the same folder and client, as after a restart. The old
    // one goes first, and its tasks get up to a minute to finish. The callbacks were connected to
    // the old State, so they are connected anew each time.
    void Start()
    {
        Program.reset();
        EXPECT_TRUE(FinishTasks(std::chrono::minutes(1))); // what was sent arrives, but its answer comes too late
        Program = std::make_unique<SharingRun>(Client, Folder.path(), Time);
        Program->State.User.BaiduWanted += [this] { Authorisations++; };
        Program->State.User.SignInWanted += [this] { SignIns++; };
        Program->Sharing.BuyCoupons = [this](std::stop_token) -> Task<bool> {
            const QString order =
                Client->BuyCoupons("s", {.PackageId = "trial", .RequestId = QUuid::createUuid()}, {}).Id;
            for (int query = 0; query < 2; query++)
                Client->QueryCouponOrder("s", order, {});
            co_return true;
        };
    }

    int Balance() const { return Client->Coupons("s", {}).Balance; }
    /// Waits until the batch has so many.
    void AwaitLinks(int count)
    {
        // Reads the number after 完成 in the window in front. Without a match toInt gives 0, so the
        // wait goes on. The batch may have passed the wanted count between two looks, hence at
        // least and not equal.
        static const QRegularExpression form("完成 (\\d+)");
        const auto shown = [] {
            const QWidget* window = QApplication::activeWindow();
            return window ? Describe(ListShown(window)) : QString();
        };
        const auto made = [&] { return form.match(shown()).captured(1).toInt(); };
        ASSERT_TRUE(WaitFor([&] { return made() >= count; })) << qPrintable(shown());
    }
    /// Goes on with the batch, and agrees to what it costs.
    void GoOn()
    {
        // A batch with unconfirmed links offers another button than one without, and which of them
        // is there can depend on what was under way when it stopped.
        const bool hasUnconfirmed = Describe(ListShown(QApplication::activeWindow())).contains("继续 / 核验结果");
        ClickShown(hasUnconfirmed ? "继续 / 核验结果" : "开始分享");
        AwaitShown("批量生成分享链接");
        ClickShown("确认用券");
    }
    void Refuse(int status, const QString& code)
    {
        Service->FailNext({.What = Fault::Kind::Reply, .Path = "me/drive/shares", .Status = status, .Code = code});
    }
    void LoseAnswer() { Service->FailNext({.Path = "me/drive/shares", .After = Fault::NoAnswer}); }

    const QTemporaryDir Folder;
    const QuickClock Time;
    const WorkersEnd End;
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(
        Deployment::OfBuild(),
        SampleOptions{.Drives = {.Files = Sample::ManyFiles("批量", Count), .FreeLinks = 480}, .Session = "s"}, Time);
    const std::shared_ptr<LibraryClient> Client =
        std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment::OfBuild(), Time);
    std::vector<CloudFile> Files;
    int Authorisations = 0;
    int SignIns = 0;
    std::unique_ptr<SharingRun> Program;
};

TEST_F(BatchSharingTest, MakesOneLinkForEachFileWhateverHappens)
{
    const int balance = Balance();
    Program->Sharing.Share(Files);
    AwaitShown("共 500 项 · 完成 0 · 失败 0 · 待核验 0");
    ClickShown("开始分享");
    AwaitShown("批量生成分享链接"); // 20 coupons, of which 12 are there
    ClickShown("查看购买选项");
    AwaitShown("批量生成分享链接");
    ClickShown("确认用券");
    AwaitLinks(50);
    for (int i = 0; i < 5; i++)
        LoseAnswer();
    const Activity* sharing = Program->State.Work.RefusingExit();
    sharing->Show(sharing->ExitRefusal);
    AwaitShown("分享链接仍在创建，请等待结果后再退出。");

    AwaitLinks(100);
    Refuse(409, "BAIDU_REAUTH_REQUIRED");
    AwaitShown("网盘授权已过期，请重新扫码登录。");
    EXPECT_EQ(Authorisations, 1);
    GoOn();

    AwaitLinks(150);
    // Without its window the batch comes to a stop. The empty list below then opens the batch that
    // exists instead of making a new one.
    Press(Qt::Key_Escape); // closes the window
    EXPECT_TRUE(WaitFor([&] { return !Program->State.Work.AnyRunning(); }));
    Program->Sharing.Share({});
    AwaitLinks(150);
    GoOn();

    AwaitLinks(200);
    // The link may exist, and the question about it is refused as well, so this file counts
    // neither as done nor as failed and stays at 待核验 1.
    LoseAnswer();
    Refuse(409, "BAIDU_REAUTH_REQUIRED"); // to the question what came of it
    AwaitShown("待核验 1");
    Start();
    // The new run counts from 0 again but still knows the file whose outcome is open.
    Program->Sharing.Share(Files);
    AwaitShown("共 500 项 · 完成 0 · 失败 0 · 待核验 1");
    GoOn();

    AwaitLinks(300);
    Start(); // while it shares
    Program->Sharing.Share(Files);
    AwaitShown("共 500 项 · 完成 0");
    GoOn();
    AwaitLinks(500);
    EXPECT_TRUE(WaitFor([&] { return !Program->State.Work.AnyRunning(); }));
    // Of 500 links 480 are free, so 20 cost a coupon. With 12 at hand and 10 bought, 12 + 10 - 20
    // = 2 are left; a link paid twice would leave fewer.
    EXPECT_EQ(Balance(), balance + 10 - 20);

    PresetAnswers answers;
    answers.Files = {{Folder.filePath("links")}};
    ClickShown("导出 Excel");
    AwaitShown("Excel 已导出：" + Folder.filePath("links.xlsx"));
    // A set drops duplicates: 500 different links and the caption make 501 texts, and two files
    // with the same link would make fewer.
    std::set<QString> links;
    for (const SheetRow& row : ReadWorkbook(Folder.filePath("links.xlsx"), Count + 1).Rows)
        links.insert(row.Texts.at(3));
    EXPECT_TRUE(Program->State.Shell.IsOwnLink(*links.begin()));
    EXPECT_EQ(links.size(), size_t(Count + 1)) << "with the caption";
}

/// Files that have a link keep it, also in the next batch.
TEST_F(BatchSharingTest, TriesFailuresAgainAndGoesOnWithAnotherBatch)
{
    std::vector<CloudFile> selected;
    Program->Sharing.Selection = [&] { return selected; };
    Program->Sharing.Share({Files[0], Files[1]});
    AwaitShown("共 2 项");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "shares/reusable", .Duration = 0ms}); // which comes first
    Refuse(409, "SHARE_REJECTED");
    ClickShown("开始分享");
    AwaitShown("共 2 项 · 完成 1 · 失败 1 · 待核验 0");
    ClickShown("重试失败项");
    AwaitShown("共 2 项 · 完成 2 · 失败 0 · 待核验 0");

    ClickShown("新建批次");
    AwaitShown("请在百度网盘中选择 1 至 500 个项目。");
    selected = {Files[1], Files[2]};
    ClickShown("新建批次");
    AwaitShown("共 2 项 · 完成 0 · 失败 0 · 待核验 0");
    ClickShown("开始分享");
    AwaitShown("共 2 项 · 完成 2 · 失败 0 · 待核验 0");
    // Files 0, 1 and 2 have used one free link each, 480 - 3 = 477. Neither the refused attempt
    // nor Files[1] in its second batch has taken another.
    EXPECT_EQ(Client->QuoteCoupons("s", {.ServiceType = "share", .Units = 480}, {}).FreeUnits, 480 - 3);
}

TEST_F(BatchSharingTest, BelongsToItsUser)
{
    BatchSharing& sharing = Program->Sharing;
    Account& user = Program->State.User;
    sharing.Share({});
    EXPECT_EQ(Program->State.Notices.Current().Text, "请先使用 Ctrl / Shift 多选要分享的文件。");
    Files.push_back(Files[0]);
    sharing.Share(Files);
    EXPECT_EQ(Program->State.Notices.Current().Text, "每批最多分享 500 个项目，请减少选择。");

    const AccountUser owner = *user.User();
    // Copied now, because the resize below drops everything from Files[3] on.
    const CloudFile other = Files[3];
    Files.resize(3);
    sharing.Share(Files);
    AwaitShown("共 3 项");
    Refuse(401, "UNAUTHORIZED");
    ClickShown("开始分享");
    AwaitShown("登录已过期，请重新扫码登录。");
    EXPECT_EQ(SignIns, 1);
    user.SignIn("s", owner);
    ClickShown("开始分享");
    AwaitShown("共 3 项 · 完成 3");
    user.SignOut();
    const auto isClosed = [this] { return QApplication::activeWindow() == &Program->Frame; };
    EXPECT_TRUE(WaitFor(isClosed));
    user.SignIn("s", owner);
    // The batch that exists is shown again even though another file is asked for, with a hint that
    // it is the earlier one.
    sharing.Share({other});
    AwaitShown("共 3 项 · 完成 3");
    AwaitShown("这是之前的批次");
    sharing.Share(Files);
    AwaitShown("共 3 项 · 完成 3");

    user.SignIn("t", {.Id = "another"});
    EXPECT_TRUE(WaitFor(isClosed));
    sharing.Share({});
    EXPECT_TRUE(isClosed());
}

}
}
