/*
 * Compares a download in the desktop window with one by the console client. The program has two
 * roles: without arguments it runs the server and starts the downloads, and with a folder and a
 * document's id it is the desktop side of one download. That child prints three numbers, which the
 * parent splits and collects. The desktop thus starts afresh for each run, as the console client
 * does.
 */
#include "base/Text.h"
#include "benches/Figures.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/downloads/DownloadController.h"
#include "desktop/panels/NavigationPane.h"
#include "sampleservice/Connections.h"
#include "sampleservice/SampleService.h"
#include "tests/e2e/TlsServer.h"
#include "ui/Application.h"
#include "ui/Window.h"

#include <QApplication>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <algorithm>
#include <cstdio>

using namespace Quillmere;

namespace {

constexpr int Runs = 9;

/// Downloads in a window that shows its task. Prints how long that takes, the longest turn of the UI thread, and how
/// much of its processor one took at the most.
int Download(QApplication& application, const QString& folder, const QUuid& document)
{
    PrepareUi(application);
    const Deployment deployment = Deployment::OfBuild();
    Connections connections(deployment);
    const auto client = std::make_shared<LibraryClient>(connections.Connect(), deployment);
    Window frame({.Size = {1320, 800}});
    MainWindowState state{.Frame = frame, .DataFolder = folder, .AccountClient = client, .Client = client};
    state.DownloadEnabled = true;
    state.Settings.DownloadDirectory = folder;
    state.User.SignIn("s", {.Id = "a"});
    DownloadController downloads(state);
    frame.SetContent(new VStack(8, {downloads.Entries().Navigation(), downloads.Entries().Status()}));
    frame.Show();
    application.processEvents();
    downloads.Entries().OpenPanel();

    bool isSaved = false;
    // The handler runs within the download's events, and the loop below ends after the turn that
    // set the flag.
    downloads.Saved += [&](const DownloadRecord&) { isSaved = true; };
    DocumentSummary row;
    row.Id = document;
    const double start = Milliseconds();
    downloads.DownloadRow(row);
    double longest = 0, busiest = 0;
    while (!isSaved) {
        // The two clocks tell waiting from work: a turn that is long on the wall clock but short
        // in processor time was held up by something other than its own computing.
        const double turn = Milliseconds(), work = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        application.processEvents();
        longest = std::max(longest, Milliseconds() - turn);
        busiest = std::max(busiest, Milliseconds(CLOCK_THREAD_CPUTIME_ID) - work);
        // The pause keeps the loop from taking a whole core, and lies outside both measurements.
        QThread::usleep(500);
    }
    // The parent reads these by position, split at single spaces: total, longest turn, most
    // processor time, in milliseconds. Other output on this channel would shift them.
    std::printf("%f %f %f", Milliseconds() - start, longest, busiest);
    // The controller was declared after the frame and is destroyed before it, so the tasks are
    // finished and the frame gives up the panes while both still exist.
    frame.Close();
    FinishTasks();
    frame.SetContent(nullptr);
    return 0;
}

/// What the program prints.
QByteArray Run(const QString& program, const QStringList& arguments, const QByteArray& input = {})
{
    QProcess process;
    // Errors of the child go straight to this program's error output and stay out of the returned
    // bytes.
    process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    process.start(program, arguments);
    process.write(input);
    // A child that reads its input to the end would otherwise wait forever.
    process.closeWriteChannel();
    // There is no time limit, as a download may take long. A failed child ends the whole bench, so
    // no figure comes from a broken run.
    if (!process.waitForFinished(-1) || process.exitCode() != 0) {
        std::fprintf(stderr, "%s failed\n", qPrintable(program));
        std::exit(1);
    }
    return process.readAllStandardOutput();
}

}

/// 1 GiB over TLS on loopback, in the desktop program's main window and in the console client, alternately.
int main(int count, char** arguments)
{
    QApplication application(count, arguments);
    if (count > 1)
        return Download(application, arguments[1], QUuid(arguments[2]));

    const auto service = std::make_shared<SampleService>(
        Deployment::OfBuild(), SampleOptions{.Catalogue = {.LargeFileBytes = 1 << 30}, .Session = "s"});
    const TlsServer server(service->Connect(std::chrono::hours(1)), {"library.tarvane.test", "*.files.tarvane.test"});
    server.SetEnvironment();
    const QTemporaryDir data(QDir::currentPath() + "/desktop-download-bench-XXXXXX");
    // Processes started from here on inherit this, so the console client's login below and its
    // later downloads share one data folder.
    qputenv("XDG_DATA_HOME", data.path().toLocal8Bit());
    Run(CLI_PROGRAM, {"auth", "login", "a@b.cn", "--password-stdin"}, "secret123\n");

    const QString document = GuidText(service->Catalogue().Documents()[2].Id);
    std::vector<double> desktop, console, turns, work;
    for (int i = 0; i < Runs; i++) {
        // It goes with the end of the run, so no more than two copies of the large file lie on the
        // disk at once.
        const QTemporaryDir folder(data.filePath("XXXXXX"));
        const QList<QByteArray> told = Run(application.applicationFilePath(), {folder.path(), document}).split(' ');
        desktop.push_back(told[0].toDouble());
        turns.push_back(told[1].toDouble());
        work.push_back(told[2].toDouble());
        // This includes the start of the console client, whereas the desktop's own figure begins
        // only when its window is up and the download is asked for.
        const double start = Milliseconds();
        Run(CLI_PROGRAM, {"download", document, "--out", folder.filePath("console")});
        console.push_back(Milliseconds() - start);
    }
    // The best runs are those that the machine's other work has disturbed least.
    std::printf("desktop_download_1gib %.2f s\n", std::ranges::min(desktop) / 1000);
    std::printf("desktop_download_against_console %.2f times\n", std::ranges::min(desktop) / std::ranges::min(console));
    // For the turns the worst of all runs counts, since a single long one is what a user would
    // notice.
    std::printf("desktop_download_longest_turn %.1f ms\n", std::ranges::max(turns));
    std::printf("desktop_download_longest_turn_cpu %.1f ms\n", std::ranges::max(work));
    return 0;
}
