/*
 * Drives a Connection against the sample service and checks what it reports and what it leaves in
 * MainWindowState. The fixture turns the signals Beginning, Made and Failed into words in Told,
 * and ExpectTold compares these with the expected order. One test makes the first attempt fail and
 * starts again; the other has running work refuse the attempt.
 */
#include "desktop/mainwindow/Connection.h"

#include "core/service/Categories.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"
#include "ui/Window.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

class ConnectionTest : public testing::Test
{
protected:
    ConnectionTest()
    {
        Link.Beginning += [this] { Told += "beginning"; };
        Link.Made +=
            [this](const CategoryCatalog& catalog) { Told += catalog.Industries.IsEmpty() ? "empty" : "made"; };
        // The word is "failed" only if the status already shows the same reason when the signal
        // comes; otherwise the reason itself lands in Told and the comparison shows it.
        Link.Failed += [this](const QString& reason) { Told += reason == State.Status.Get() ? "failed" : reason; };
    }

    std::shared_ptr<LibraryClient> CreateClient() const
    {
        return std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment);
    }
    void ExpectTold(const QStringList& expected)
    {
        // Waits for the number of words only, so that a wrong word shows up in the comparison. An
        // empty list is met at once.
        EXPECT_TRUE(WaitFor([&] { return Told.size() >= expected.size(); }));
        EXPECT_EQ(Told, expected);
        Told.clear();
    }

    const Quillmere::Deployment Deployment = Quillmere::Deployment::OfBuild();
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(Deployment);
    Window Frame{{}};
    MainWindowState State{.Frame = Frame, .DataFolder = {}, .AccountClient = CreateClient()};
    Connection Link{State, [this] { return CreateClient(); }};
    QStringList Told;
};

TEST_F(ConnectionTest, CanBeTriedAgain)
{
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "categories"});
    Link.Start();
    // Starting during an attempt adds nothing: only one "beginning" is told.
    Link.Start();
    const std::shared_ptr<LibraryClient> first = State.Client;
    ExpectTold({"beginning", "failed"});
    EXPECT_TRUE(State.OffersReconnect);
    EXPECT_FALSE(Link.IsMade());
    EXPECT_FALSE(State.DownloadEnabled);

    Link.Start();
    EXPECT_EQ(State.Status.Get(), "正在连接…");
    ExpectTold({"beginning", "made"});
    EXPECT_NE(State.Client, first);
    EXPECT_EQ(State.Status.Get(), "● 已连接");
    EXPECT_FALSE(State.OffersReconnect);
    EXPECT_TRUE(State.DownloadEnabled);
}

TEST_F(ConnectionTest, LeavesTheClientToARunningDownload)
{
    State.Work.Add({.IsRunning = [] { return true; }, .ReconnectRefusal = "请先完成或取消当前下载。"});
    Link.Start();
    EXPECT_EQ(State.Notices.Current().Text, "请先完成或取消当前下载。");
    ExpectTold({});
}

}
}
