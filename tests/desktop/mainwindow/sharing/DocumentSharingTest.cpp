/*
 * Checks the sharing of a single library document: when the user is asked, when a coupon is spent,
 * and what is said after a failure. Each test shares a document by its position in the sample
 * catalogue, answers the dialog and compares the balance, which starts at 12. Faults queued in
 * Service steer the requests, and their order has to match the order in which the program sends
 * them.
 */
#include "desktop/mainwindow/sharing/DocumentSharing.h"

#include "base/ErrorSink.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"
#include "ui/Button.h"
#include "ui/Window.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

/// Each link costs a coupon.
class DocumentSharingTest : public testing::Test
{
protected:
    DocumentSharingTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        State.User.SignIn("s", Client->Me("s", {}));
        // Post-increment makes the first purchase succeed and each later one fail.
        Sharing.BuyCoupons = [this](std::stop_token) -> Task<bool> { co_return Purchases++ == 0; };
        Frame.Show();
        Settle();
    }

    void Share(size_t position) { Sharing.Share(Service->Catalogue().Documents()[position]); }
    int Balance() const { return Client->Coupons("s", {}).Balance; }
    const QTemporaryDir Folder;
    // The type is written in full, because within the class the short name belongs to this member.
    const Quillmere::Deployment Deployment = Quillmere::Deployment::OfBuild();
    const std::shared_ptr<SampleService> Service =
        std::make_shared<SampleService>(Deployment, SampleOptions{.Drives = {.FreeLinks = 0}, .Session = "s"});
    const std::shared_ptr<LibraryClient> Client = std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment);
    Window Frame{{.Size = {960, 600}}, new Button("主窗口")};
    MainWindowState State{.Frame = Frame, .DataFolder = Folder.path(), .AccountClient = Client, .Client = Client};
    DocumentSharing Sharing{State};
    int Purchases = 0;
};

TEST_F(DocumentSharingTest, SpendsACouponOnlyWhenTheUserAgrees)
{
    Share(2);
    AwaitShown("生成资料分享链接");
    ClickShown("取消");
    // Dialogs are direct children of the main window, as is its button, which the - 1 takes off.
    const auto dialogs = [this] { return Frame.findChildren<QWidget*>(Qt::FindDirectChildrenOnly).size() - 1; };
    EXPECT_TRUE(WaitFor([&] { return dialogs() == 0; }));
    EXPECT_EQ(Balance(), 12);

    Share(2);
    AwaitShown("生成资料分享链接");
    ClickShown("确认用券");
    AwaitShown("分享信息已复制到剪贴板。");
    const QString text = State.Shell.ReadText();
    EXPECT_TRUE(text.startsWith(Service->Catalogue().Documents()[2].Title + "\n链接：https://")) << qPrintable(text);
    EXPECT_EQ(text.count('\n'), 3);
    EXPECT_EQ(Balance(), 11);
    Press(Qt::Key_Escape);

    // The link exists by now, so the text comes without the question and without another coupon.
    Share(2);
    AwaitShown("分享信息已复制到剪贴板。");
    EXPECT_EQ(State.Shell.ReadText(), text);
    Press(Qt::Key_Escape);
    Share(1);
    AwaitShown("券下载资料不能生成外部分享链接。");
    EXPECT_EQ(Balance(), 11);
}

TEST_F(DocumentSharingTest, MakesWhatIsUnderWayWhateverTheUserDoes)
{
    Share(2);
    AwaitShown("生成资料分享链接");
    // The question whether there is a link takes this 404. The request that makes the link takes
    // the next fault: it is held for 200 ms, which leaves time to look at the refusals, and its
    // answer is lost.
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "/share", .Status = 404}); // there is none yet
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "/share", .Duration = 200ms, .After = Fault::NoAnswer});
    ClickShown("确认用券");
    EXPECT_TRUE(WaitFor([&] { return State.Work.RefusingSignOut() != nullptr; }));
    EXPECT_EQ(State.Work.RefusingExit()->ExitRefusal, "分享链接仍在创建，请等待结果后再退出。");
    Press(Qt::Key_Escape);
    EXPECT_TRUE(WaitFor([&] { return !State.Work.AnyRunning(); }));
    Share(2);
    AwaitShown("分享信息已复制到剪贴板。");
    EXPECT_EQ(Balance(), 11);
    State.User.SignOut();
    EXPECT_TRUE(WaitFor([&] { return QApplication::activeWindow() == &Frame; }));

    int asked = 0;
    State.User.SignInWanted += [&] { asked++; };
    Share(2);
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(State.Notices.Current().Text, "请先登录Tarvane，再点击分享。");
    State.User.SignIn("s", {.Id = "a"});
    EXPECT_FALSE(State.Notices.IsShown());
}

TEST_F(DocumentSharingTest, TellsWhatAFailureHasCost)
{
    const auto share = [this] {
        Share(2);
        AwaitShown("生成资料分享链接");
        ClickShown("确认用券");
    };
    // A file in the place of the folder for records keeps the record from being written. That
    // happens before a link is requested, so the balance stays at 12. removeRecursively also
    // succeeds when there is no such folder.
    QFile obstacle(Folder.filePath("commands"));
    ASSERT_TRUE(QDir(obstacle.fileName()).removeRecursively() && obstacle.open(QIODevice::WriteOnly));
    share();
    AwaitShown("无法保存分享记录，本次未创建链接，也未用券。");
    EXPECT_EQ(Balance(), 12);
    Press(Qt::Key_Escape);

    obstacle.remove();
    // These are queued before the document is shared, so one 404 goes to the question before the
    // dialog and the other to the one after the click. The lost answer is then left for the
    // request that makes the link and costs the coupon.
    for (int i = 0; i < 2; i++) // there is none yet
        Service->FailNext({.What = Fault::Kind::Reply, .Path = "/share", .Status = 404});
    Service->FailNext({.Path = "/share", .After = Fault::NoAnswer});
    share();
    AwaitShown("重试不会重复用券。");
    EXPECT_EQ(Balance(), 11);
    Press(Qt::Key_Escape);
}

TEST_F(DocumentSharingTest, TellsWhatIsUncertainAndAsksForTheBaiduDrive)
{
    Share(40); // the service takes its time with this one
    AwaitShown("生成资料分享链接");
    ClickShown("确认用券");
    AwaitShown("分享请求结果尚未确认，请勿反复创建。");
    Press(Qt::Key_Escape);
    Share(40);
    AwaitShown("分享请求结果尚未确认，请勿反复创建。");
    EXPECT_EQ(Balance(), 11) << "nobody is asked twice for one link";
    Press(Qt::Key_Escape);

    int asked = 0;
    State.User.BaiduWanted += [&] { asked++; };
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "/share", .Status = 409, .Code = "BAIDU_REAUTH_REQUIRED"});
    Share(2);
    EXPECT_TRUE(WaitFor([&] { return asked == 1; }));
    // The share that was held up goes on by itself as far as its question, without another call of
    // Share.
    State.User.GrantWishes();
    AwaitShown("生成资料分享链接");
    Press(Qt::Key_Escape);
}

}
}
