#include "benches/Lists.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/views/cloud/CloudFilesPanel.h"
#include "desktop/views/cloud/CloudLibraryView.h"
#include "desktop/views/transfers/CloudTransferWorkspace.h"
#include "sampleservice/SampleService.h"
#include "ui/Application.h"

#include <QTemporaryDir>

using namespace Quillmere;

namespace {

constexpr int FileCount = 20'000;

/// Loads all parts of the folder, one after another.
UiTurns LoadAll(CloudFilesPanel& view)
{
    UiTurns turns;
    const ItemRows& files = view.Shown().Items();
    while (files.Count() < FileCount)
        turns.Measure([&] { view.MoreWanted(); }); // does nothing while one is on its way
    return turns;
}

/// Measures the window while a transfer of 10,000 files reports on every tenth of them.
UiTurns FollowTransfer()
{
    constexpr int count = 10'000;
    std::vector<CloudTransferItem> items{{-1, CloudFile{.Name = "0", .IsDirectory = true}}};
    for (int i = 1; i <= count; i++)
        items.push_back({0, CloudFile{.Name = QString("%1.pdf").arg(i), .SizeBytes = 1}});
    const auto text = [] { return new TextBlock("0"); };
    auto* view = new CloudTransferWorkspace({"百度网盘", "夸克网盘", text(), text(), text(), text(), text(), text(),
                                             text(), text(), text(), text(), text(), text(), text(), text()});
    Window window({.Size = {1320, 800}}, view);
    window.Show();

    UiTurns turns;
    turns.Measure([&] { view->BindPlan({.Items = items, .TotalBytes = count}); });
    for (int i = 1; i <= count; i += 10) {
        for (const char* phase : {"下载", "上传"}) {
            turns.Measure(
                [&] { view->Progress({phase, items[size_t(i)].File->Name, i - 1, count, i - 1, count, i, 1, 1}); });
        }
    }
    return turns;
}

}

/// Whether the window answers while a folder with 20,000 files is read, and scrolls by as list and as tiles, and while
/// a large transfer runs: no turn may take more than 16 ms, and the first rows are there as soon after the reply.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    PrepareUi(application);
    const Deployment deployment = Deployment::OfBuild();
    const auto service = std::make_shared<SampleService>(
        deployment, SampleOptions{.Drives = {.Files = Sample::ManyFiles("0", FileCount)}, .Session = "s"});
    std::atomic<double> repliedAt = 0;
    HttpClients http = service->ConnectAll();
    http.Service = Watch(http.Service, "drive/files?", repliedAt);
    const auto client = std::make_shared<LibraryClient>(http, deployment);

    const QTemporaryDir data;
    Window frame({.Size = {1320, 800}});
    MainWindowState state{.Frame = frame, .DataFolder = data.path(), .AccountClient = client};
    state.User.SignIn("s", client->Me("s", {}));
    CloudLibraryView drives({.View = state.ForViews(),
                             .Client = client,
                             .User = state.User,
                             .Writes = state.Writes,
                             .AsTiles = state.Preferences.CloudTiles});
    auto& view = static_cast<CloudFilesPanel&>(*drives.Root());
    frame.SetContent(&view);
    frame.Show();
    drives.Activate();
    while (view.Shown().Items().Count() == 0)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    view.OpenWanted(0);

    const auto comeBack = [&] { // a folder that is only read anew keeps its rows until the new ones are here
        view.UpWanted();
        while (drives.Browser().IsLoading())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        view.BackWanted();
    };
    Print("cloud_first_rows", TimeFirstRows(frame, view.Shown(), repliedAt, comeBack));
    LoadAll(view).PrintAs("cloud_20000_files");
    ScrollTo(view.Shown(), FileCount - 1).PrintAs("cloud_scroll_list");
    view.TilesWanted(true);
    ScrollTo(view.Shown(), FileCount - 1).PrintAs("cloud_scroll_tiles");
    FollowTransfer().PrintAs("cloud_transfer");
    delete frame.Content();
    FinishTasks();
    return 0;
}
