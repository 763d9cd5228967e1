#include "benches/Lists.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/views/cloud/CloudFilesPanel.h"
#include "desktop/views/cloud/CloudLibraryView.h"
#include "sampleservice/SampleService.h"
#include "ui/Application.h"

#include <QTemporaryDir>

using namespace Quillmere;

namespace {

constexpr int FileCount = 20'000;

/// While all parts of the folder come, one after another.
UiTurns LoadAll(CloudFilesPanel& view)
{
    UiTurns turns;
    const ItemRows& files = view.Shown().Items();
    while (files.Count() < FileCount) {
        const int count = files.Count();
        turns.Measure([&] { view.MoreWanted(); });
        while (files.Count() == count)
            turns.Measure([] {});
    }
    return turns;
}

}

/// Whether the window answers while a folder with 20,000 files is read, and scrolls by as list and as tiles: no turn
/// may take more than 16 ms, and the first rows are there as soon after the reply.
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

    Print("cloud_first_rows", TimeFirstRows(frame, view.Shown(), repliedAt, [&] { drives.Refresh(); }));
    LoadAll(view).PrintAs("cloud_20000_files");
    ScrollTo(view.Shown(), FileCount - 1).PrintAs("cloud_scroll_list");
    view.TilesWanted(true);
    ScrollTo(view.Shown(), FileCount - 1).PrintAs("cloud_scroll_tiles");
    delete frame.Content();
    FinishTasks();
    return 0;
}
