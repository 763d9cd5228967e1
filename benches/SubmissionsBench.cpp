/*
 * Submits 100 files through the submission window to a sample service and measures the UI thread's
 * turns until no work is running. The files are written and the window is ready before the clock
 * starts. The press on the submit button is itself the first measured turn.
 */
#include "base/Files.h"
#include "benches/Lists.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/submissions/SubmissionController.h"
#include "desktop/panels/NavigationPane.h"
#include "sampleservice/SampleService.h"
#include "ui/Application.h"

#include <QTemporaryDir>

using namespace Quillmere;

namespace {

constexpr int Count = 100;
constexpr int Size = 8 << 20;

// The number at the start, padded with spaces to 8 MiB, makes each file's content different. With
// the nine bytes before it a file has 8,388,617 bytes, and the 100 files take about 800 MiB of
// disk.
QStringList WriteFiles(const QTemporaryDir& folder)
{
    QStringList paths;
    for (int i = 0; i < Count; i++) {
        paths += folder.filePath(QString("标准 %1.pdf").arg(i));
        ReplaceFile(paths.back(), "%PDF-1.4 " + QByteArray::number(i).leftJustified(Size, ' '));
    }
    return paths;
}

}

/// How long the main window is busy at a stretch while "我的投稿" submits 100 files.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    PrepareUi(application);
    const QTemporaryDir folder(QDir::currentPath() + "/submissions-bench-XXXXXX");
    const auto service = std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Session = "s"});
    const auto client = std::make_shared<LibraryClient>(service->ConnectAll(), Deployment::OfBuild());
    Window frame({.Size = {1320, 800}});
    MainWindowState state{.Frame = frame, .DataFolder = folder.path(), .AccountClient = client};
    state.SubmissionsEnabled = true;
    state.User.SignIn("s", client->Me("s", {}));
    SubmissionController submissions(state);
    frame.SetContent(submissions.Entry());
    frame.Show();

    submissions.Open({.Paths = WriteFiles(folder)});
    const QString submit = QString("提交 %1 个文件").arg(Count);
    // No window may be active yet, which counts as not offered. `Find` doesn't check that it found
    // the button, so the press below has to wait for this.
    const auto isOffered = [&] {
        const QWidget* window = QApplication::activeWindow();
        return window && Describe(ListShown(window)).contains(submit);
    };
    while (!isOffered())
        application.processEvents();

    UiTurns uploading;
    const double start = Milliseconds();
    uploading.Measure([&] { Find<Button>(*QApplication::activeWindow(), ElementKind::Button, submit)->Press(); });
    // The loop ends at once if nothing is running, so the work has to have started within the turn
    // of the press.
    while (state.Work.AnyRunning())
        uploading.Measure([] {});
    uploading.PrintAs("submissions");
    std::printf("submissions_of_100_files %.2f s\n", (Milliseconds() - start) / 1000);
    frame.Close();
    FinishTasks();
    // `submissions` is declared after `frame` and so destroyed before it; the frame lets go of its
    // entry first.
    frame.SetContent(nullptr);
    return 0;
}
