#include "base/Clock.h"
#include "base/Files.h"
#include "benches/Figures.h"
#include "tests/updates/ReleaseKey.h"
#include "tools/release/Release.h"
#include "updates/UpdateInstallation.h"

#include <QDir>
#include <QProcess>
#include <QTemporaryDir>

using namespace Quillmere;

namespace {

constexpr int Runs = 21;

/// The time from the start of a process to the first line of the installed program.
double MillisecondsOf(const QString& program, const QString& root)
{
    const double start = Milliseconds(CLOCK_REALTIME);
    QProcess::execute(program, {});
    return ReadFile(root + "/started").toDouble() / 1e6 - start;
}

/// A version of 100 MiB. Half of it is one file, as it is when a program brings its libraries along.
std::vector<ZipFile> LargeVersion(const QByteArray& script)
{
    std::vector<ZipFile> files{{"Quillmere", script, true}, {"THIRD-PARTY-NOTICES.txt", ""}};
    for (const int size : {50, 20, 10, 10, 5, 5})
        files.push_back({QString("file%1").arg(files.size()), QByteArray(size << 20, 'x')});
    return files;
}

}

/// What the launcher adds to the start of a version, which it has to check.
int main()
{
    const QTemporaryDir folder;
    const QString root = QDir(folder.path()).canonicalPath();
    const QByteArray script = "#!/bin/sh\ndate +%s%N >" + root.toUtf8() + "/started\n";
    const Release release(LargeVersion(script), {.Version = "1.0", .IssuedAt = SystemClock.Now()}, ReleaseKey(),
                          Deployment::OfBuild());
    release.Install(ReadProgram(LAUNCHER), root);
    const QString program = UpdateInstallation(root, Deployment::OfBuild()).Program(1);

    std::vector<double> added;
    for (int run = 0; run < Runs; run++)
        added.push_back(MillisecondsOf(root + "/Tarvane", root) - MillisecondsOf(program, root));
    std::printf("launcher_adds_to_start %.1f ms\n", Median(added));
}
