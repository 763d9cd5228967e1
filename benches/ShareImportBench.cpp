#include "benches/StoredImports.h"
#include "benches/UiTurns.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/imports/ImportController.h"
#include "tests/e2e/TlsSample.h"
#include "ui/Application.h"
#include "ui/Window.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

using namespace Quillmere;

namespace {

constexpr int Runs = 5;
const QString Small = "thousand", Large = "tenthousand";

/// The drive has always saved the files already when the program asks.
class EagerClock : public Clock
{
public:
    void Wait(std::chrono::milliseconds, std::stop_token) const override {}
};

/// Does what an import asks of the core, without a window.
void Import(const ShareImports& imports, const QString& binding, const QString& folder)
{
    ShareImport import{.BindingId = binding, .ShareId = Small, .LocalRoot = folder};
    ShareJob job = imports.Inspect("s", {import.RequestId, Small, "", "root", binding}, {});
    while (job.Status != "cloud_saved")
        job = job.Status == "ready" ? imports.Start("s", job.Id, {}) : imports.Job("s", job.Id, {});
    import.Cloud = job;
    imports.Download([] { return "s"; }, import, folder, {}, {});
}

void RequireSuccess(const MainWindowState& state)
{
    const Notification& notice = state.Notices.Current();
    if (notice.Kind == NotificationKind::Warning)
        throw Exception(ErrorKind::Service, notice.Text);
}

}

/// 1,000 small files of a share over TLS on loopback, in a window that shows them and by the core alone, alternately.
/// Then the turns of the UI thread while the files of a share with 10,000 items come for a while.
int main(int count, char** arguments)
{
    QApplication application(count, arguments);
    PrepareUi(application);
    TlsSample sample({.Shares = {{.Id = Small, .Files = Sample::ManyFiles("资料", 1'000)},
                                 {.Id = Large, .Files = Sample::ManyFiles("资料", 9'999)}}});
    const auto client = std::make_shared<LibraryClient>(CreateHttpClients(sample.Thread), sample.Settings);
    BindQuark(client->Requests(), "s");
    const ShareImports& imports = client->ImportsInto("quark");
    const QString binding = imports.Context("s", {}).BindingId;
    const QTemporaryDir folder(QDir::currentPath() + "/share-import-bench-XXXXXX");
    StoreImports(imports.Drive(), folder.filePath("QuarkShares"), 1'000);
    const double reading = Seconds([&] { ReadImports(ImportDrive::Quark, folder.filePath("QuarkShares"), {}); });
    std::printf("share_import_read_1000_records %.0f ms\n", reading * 1000);

    Window frame({.Size = {1320, 800}});
    MainWindowState state{.Frame = frame, .DataFolder = folder.path(), .AccountClient = client};
    state.Settings.QuarkClipboardEnabled = state.Settings.QuarkClipboardDownload = true;
    state.Settings.QuarkClipboardOwner = "a";
    state.Settings.QuarkClipboardBinding = binding;
    state.User.SignIn("s", {.Id = "a"});
    const EagerClock clock;
    ImportController window(state, {.Time = &clock});
    frame.Show();
    int saved = 0;
    window.Saved += [&](const QString&) { saved++; };
    window.ShowTasks("quark");

    const auto copy = [&](const QString& share) {
        state.Shell.CopyText("https://" + sample.Settings.QuarkShareHost + "/s/" + share);
    };
    const auto await = [&](const std::function<bool()>& condition) {
        while (!condition()) {
            RequireSuccess(state);
            application.processEvents();
            QThread::usleep(500);
        }
    };
    std::vector<double> shown, core;
    for (int run = 0; run < Runs; run++) {
        // Into the same folder, it would be the same import.
        state.Settings.QuarkClipboardLocal = folder.filePath(QString("window%1").arg(run));
        copy(Small);
        await([&] { return state.Work.AnyRunning(); }); // the clipboard is read a moment later, which isn't measured
        shown.push_back(Seconds([&] { await([&] { return saved > run; }); }));
        core.push_back(Seconds([&] { Import(imports, binding, folder.filePath(QString("core%1").arg(run))); }));
    }
    // The best runs are those that the machine's other work has disturbed least.
    std::printf("share_import_1000_files %.2f s\n", std::ranges::min(shown));
    std::printf("share_import_against_core %.2f times\n", std::ranges::min(shown) / std::ranges::min(core));

    UiTurns turns;
    copy(Large);
    for (const double end = Milliseconds() + 20'000; Milliseconds() < end;)
        turns.Measure([&] { RequireSuccess(state); });
    turns.PrintAs("share_import_10000");
    frame.Close();
    FinishTasks();
}
