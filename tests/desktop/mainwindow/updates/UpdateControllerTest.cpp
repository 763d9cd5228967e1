/*
 * Runs the update controller against an installation and a release service that both live under
 * Root. Publish puts a release where the service finds it, the controller downloads it, and a
 * shell script in the launcher's place records the arguments of the restart. Leaving the program
 * is merely counted in Exits, and IsBusy plays the work that a restart would interrupt.
 */
#include "desktop/mainwindow/updates/UpdateController.h"

#include "desktop/mainwindow/updates/UpdateSettings.h"
#include "platform/Processes.h"
#include "tests/desktop/mainwindow/FrameFixture.h"
#include "tests/updates/TestInstallation.h"

#include <QCoreApplication>

namespace Quillmere {
namespace {

/// An installed program, whose launcher only writes down what it is asked.
class UpdateControllerTest : protected TestInstallation, public FrameFixture
{
protected:
    // The script writes to asking and then renames it, so asked appears with its full content and
    // can't be read half written. TestInstallation is the first base, so Root is there when
    // FrameFixture takes its folder from it.
    UpdateControllerTest()
        : TestInstallation("#!/bin/sh\n", {{"Tarvane", "#!/bin/sh\necho $* > asking && mv asking asked\n", true}}),
          FrameFixture({.Folder = Root + "/service"})
    {
        State.Work.Add({.IsRunning = [this] { return IsBusy; }});
        Open({.Root = Root});
    }

    /// Makes everything as at the program's start, with the settings before the user.
    void Open(const Launch& launch)
    {
        // The old settings were built on the old controller, so they have to go before it is
        // replaced.
        delete Frame.Content();
        Updates = std::make_unique<UpdateController>(
            State, launch, UpdateSource{Deployment::OfBuild(), Service->ConnectAll().FileServers}, [this] { Exits++; });
        auto* settings = new VStack(0);
        AddUpdateSettings(*settings, *Updates);
        Frame.SetContent(settings);
        Settle();
    }
    void Publish(qint64 sequence) const { MakeRelease(sequence).Publish(Root + "/service"); }

    QString Shown() { return Describe(ListShown(&Frame)); }
    void AwaitText(const QString& text)
    {
        Await([=, this] { return Shown().contains(text); });
    }
    void Press(const QString& button) { Click(Frame, button); }

    /// The launcher was asked to install what was downloaded, and the program ends.
    void ExpectRestart()
    {
        Await([this] { return QFile::exists(Root + "/asked"); });
        const qint64 process = QCoreApplication::applicationPid();
        // The script joins its arguments with blanks, so this split is right as long as none of
        // them contains one.
        const QStringList asked = QString(ReadFile(Root + "/asked")).trimmed().split(' ');
        EXPECT_EQ(asked.mid(0, 3),
                  QStringList({"--apply", QString::number(process), QString::number(*StartTimeOf(process))}));
        // Applies what the fourth argument names; 2 is the sequence that the tests publish.
        EXPECT_EQ(Files.Apply(asked.value(3), SystemClock.Now()).Current, 2);
        EXPECT_EQ(Exits, 1);
    }

    bool IsBusy = false;
    int Exits = 0;
    std::unique_ptr<UpdateController> Updates;
};

TEST_F(UpdateControllerTest, UpdatesByItselfOnceNothingWouldBeInterrupted)
{
    bool isPaused = true;
    State.Work.AddForUpdates([&] { return isPaused; });
    auto* payment = new Window({.Title = "支付", .Size = {200, 100}, .Owner = &Frame}, new Border({}));
    payment->Show();
    IsBusy = true;
    Publish(2);
    Updates->Start();
    // Three things hold the restart back and are removed one by one: the running work, the pause
    // and the open window. Each wait without an exit shows that what is left still suffices.
    const auto expectPatience = [this] {
        AwaitText("更新已就绪，等待当前任务完成或操作窗口关闭后自动重启。");
        QTest::qWait(2100);
        EXPECT_EQ(Exits, 0);
    };
    expectPatience();
    EXPECT_EQ(State.Notices.Current().Text, "Tarvane更新已就绪，当前任务完成并关闭操作窗口后将自动重启。");
    IsBusy = false;
    expectPatience();
    isPaused = false;
    expectPatience();
    payment->Close();
    ExpectRestart();
}

TEST_F(UpdateControllerTest, LeavesEachStepToTheUserAfterAFailedUpdate)
{
    Publish(2);
    Open({.Root = Root, .HasRecovered = true});
    EXPECT_FALSE(Shown().contains("下载更新"));
    Updates->Start();
    AwaitText("发现新版 1.2");
    // After a recovered start the release is found but not fetched: no staging folder may appear
    // in this time.
    QTest::qWait(300);
    EXPECT_FALSE(QFile::exists(Root + "/staging"));

    Press("下载更新");
    AwaitText("更新已下载并验证。准备好后可重启安装。");
    EXPECT_FALSE(Shown().contains("下载更新"));
    Press("检查更新");
    AwaitText("发现新版 1.2");
    // A restart asked for by hand is refused during work and not put off, so the button has to be
    // pressed again afterwards.
    IsBusy = true;
    Press("重启并更新"); // the same release: it needn't be downloaded again
    AwaitText("请先完成文件操作，并完成或取消正在下载、暂停或等待重试的任务。");
    EXPECT_EQ(Exits, 0);
    IsBusy = false;
    Press("重启并更新");
    ExpectRestart();
}

TEST_F(UpdateControllerTest, TellsWhyThereIsNoUpdate)
{
    Press("检查更新");
    AwaitText("暂时无法检查或验证更新，请稍后重试。当前版本仍可使用。");
    // Sequence 1 counts as up to date and 2 as new. Before this the test has published nothing,
    // which is told as a failed check.
    Publish(1);
    Press("检查更新");
    AwaitText("当前已是最新可用版本。");

    Publish(2);
    Press("检查更新");
    AwaitText("发现新版 1.2");
    Service->FailNext({.Path = "/updates/packages/"});
    Press("下载更新");
    AwaitText("更新下载或校验失败，请检查网络、目录权限和可用空间后重试。");
    Press("下载更新");
    AwaitText("更新已下载并验证。");
    // Without the launcher the restart fails and the program stays. Once the staged files are gone
    // too, the same button leads back to the download.
    QFile::remove(Root + "/Tarvane");
    Press("重启并更新");
    AwaitText("无法启动更新，当前版本已保留。请检查安装目录或重新下载完整软件包。");
    EXPECT_EQ(Exits, 0);
    QDir(Root + "/staging").removeRecursively();
    Press("重启并更新");
    AwaitText("下载更新");
}

TEST_F(UpdateControllerTest, LeavesAProgramAloneThatIsNotInstalled)
{
    Publish(2);
    // No Root is given, so the program counts as not installed, and Start leaves the controller
    // idle although a release is waiting.
    Open({});
    Updates->Start();
    EXPECT_TRUE(Shown().contains("当前为独立运行版本。"));
    EXPECT_TRUE(Updates->IsIdle());
}

}
}
