/*
 * Uploads a file to the sample Quark drive once, then downloads it in turns through the window's
 * controller and by a direct call to the drive's client. Both use the same client and connection
 * settings, so the ratio shows what the window adds. The window's side ends when the controller
 * reports the saved record, the core's side when its call returns.
 */
#include "benches/Figures.h"
#include "core/quark/TaskRecords.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/downloads/DownloadController.h"
#include "desktop/panels/NavigationPane.h"
#include "tests/e2e/TlsSample.h"
#include "ui/Application.h"
#include "ui/Window.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QThread>

using namespace Quillmere;

namespace {

constexpr int Runs = 7;

// Returns the drive's own entry for the uploaded file, as the downloads need it.
CloudFile PutIntoDrive(const LibraryClient& client, const QString& path)
{
    BindQuark(client.Requests(), "s");
    QFile file(path);
    // Resizing gives the file its full length without writing 1 GiB; the unwritten part reads as
    // zeros.
    if (!file.open(QIODevice::WriteOnly) || !file.resize(1 << 30))
        throw Exception(ErrorKind::Io, file.errorString());
    client.QuarkUpload([] { return "s"; }, {.Path = path, .Name = "large"}, {});
    // The folder also receives the downloads, so the source is cleared away first.
    file.remove();
    // The search may also return names that merely contain the text, hence the exact comparison.
    for (const QuarkEntry& entry : client.QuarkFiles("s", {.Text = "large"}, {}).Items) {
        if (entry.Name == "large")
            return ToCloudFile(entry);
    }
    throw Exception(ErrorKind::NotFound, "The file isn't in the drive");
}

}

/// 1 GiB from the Quark drive over TLS on loopback, in a window that shows it and by the core alone, alternately.
int main(int count, char** arguments)
{
    QApplication application(count, arguments);
    PrepareUi(application);
    TlsSample sample;
    const auto client = std::make_shared<LibraryClient>(CreateHttpClients(sample.Thread), sample.Settings);
    const QTemporaryDir folder(QDir::currentPath() + "/drive-download-bench-XXXXXX");
    const CloudFile file = PutIntoDrive(*client, folder.filePath("large"));

    Window frame({.Size = {1320, 800}});
    MainWindowState state{.Frame = frame, .DataFolder = folder.path(), .AccountClient = client};
    state.Settings.DownloadDirectory = folder.path();
    state.User.SignIn("s", {.Id = "a"});
    DownloadController downloads(state);
    frame.SetContent(new VStack(8, {downloads.Entries().Navigation(), downloads.Entries().Status()}));
    frame.Show();
    downloads.Entries().OpenPanel();
    QString saved;
    // An empty target means that nothing has been saved yet, which is what the loop below waits
    // on.
    downloads.Saved += [&](const DownloadRecord& record) { saved = record.Target; };

    std::vector<double> window, core;
    for (int run = 0; run < Runs; run++) {
        window.push_back(Seconds([&] {
            downloads.DownloadFromDrive(file);
            while (saved.isEmpty()) {
                application.processEvents();
                // This spares the processor while the download goes on, at the price of noticing
                // its end about half a millisecond late.
                QThread::usleep(500);
            }
        }));
        // Removes the saved file and empties the target in one step. With the old target left in
        // place, the next run would end at once.
        QFile::remove(std::exchange(saved, {}));
        const QString path = folder.filePath("core");
        // No events are processed here: the call does its work while this thread waits in it.
        core.push_back(Seconds([&] {
            client->DriveOf(file.Provider).Download([] { return "s"; }, file, path, {}, {}, std::stop_token());
        }));
        QFile::remove(path);
    }
    // The best runs are those that the machine's other work has disturbed least.
    std::printf("desktop_quark_download_1gib %.2f s\n", std::ranges::min(window));
    // The ratio compares the best run of each side, which needn't come from the same round.
    std::printf("desktop_quark_download_against_core %.2f times\n", std::ranges::min(window) / std::ranges::min(core));
    // Tasks end before the content goes, while the controller and the frame both still exist.
    frame.Close();
    FinishTasks();
    frame.SetContent(nullptr);
}
