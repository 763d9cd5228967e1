#include "benches/Figures.h"
#include "benches/StoredImports.h"
#include "core/quark/QuarkShareLinks.h"
#include "platform/Folders.h"
#include "ui/Application.h"
#include "ui/Kit.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QScreen>
#include <QTemporaryDir>
#include <QThread>

#include <cstdio>

using namespace Quillmere;

namespace {

constexpr int Runs = 11;

/// The frame of the program's windows, with a few texts in it.
int ShowShell(QApplication& application)
{
    PrepareUi(application);
    Window window({.Title = "Tarvane", .Size = {1320, 800}},
                  AppShell::Create(WorkspaceVisuals::Text("Tarvane", true), WorkspaceVisuals::Empty("暂无资料")));
    window.Show();
    return QApplication::exec();
}

/// Whether a window covers the display: the middle of an empty one is black, and every window is brighter.
bool IsCovered()
{
    QScreen* screen = QGuiApplication::primaryScreen();
    const QPoint middle = screen->geometry().center();
    return qGray(screen->grabWindow(0, middle.x(), middle.y(), 1, 1).toImage().pixel(0, 0)) > 128;
}

void WaitUntil(bool isCovered)
{
    while (IsCovered() != isCovered)
        QThread::msleep(1);
}

/// The time from the start of the process to its first frame.
double MillisecondsOf(const QString& program, const QStringList& arguments)
{
    QProcess process;
    process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    QElapsedTimer timer;
    timer.start();
    process.start(program, arguments);
    WaitUntil(true);
    const double milliseconds = double(timer.nsecsElapsed()) / 1e6;
    process.terminate();
    process.waitForFinished();
    WaitUntil(false);
    return milliseconds;
}

}

/// How soon the program's window appears, beside an empty one, and with many imports of share links behind it.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    if (argc > 1)
        return ShowShell(application);
    const QTemporaryDir fresh, used;
    qputenv("XDG_DATA_HOME", used.path().toLocal8Bit());
    StoreImports(QuarkShareDrive(), DataFolder() + "/QuarkShares", 1'000);
    const QString program = application.applicationDirPath() + "/Quillmere";

    std::vector<double> empty, shell, whole, withImports;
    for (int run = 0; run <= Runs; run++) {
        empty.push_back(MillisecondsOf(application.applicationDirPath() + "/empty-window", {}));
        shell.push_back(MillisecondsOf(application.applicationFilePath(), {"shell"}));
        for (auto [data, times] : {std::pair(&fresh, &whole), std::pair(&used, &withImports)}) {
            qputenv("XDG_DATA_HOME", data->path().toLocal8Bit());
            times->push_back(MillisecondsOf(program, {}));
        }
    }
    for (auto* times : {&empty, &shell, &whole, &withImports})
        times->erase(times->begin()); // not yet warm
    std::printf("empty_window_first_frame %.1f ms\n", Median(empty));
    std::printf("shell_to_empty_window %.2f times\n", Median(shell) / Median(empty));
    std::printf("program_first_frame %.1f ms\n", Median(whole));
    std::printf("program_first_frame_with_1000_imports %.1f ms\n", Median(withImports));
    std::printf("program_to_empty_window %.2f times\n", Median(whole) / Median(empty));
    return 0;
}
