/*
 * Copies 10,000 small files and then one large file, by the library's own transfer and by cp, and
 * prints the medians and their ratio. Source and targets lie in temporary folders below the
 * current directory, so that directory decides which disk is measured.
 */
#include "base/Files.h"
#include "benches/Figures.h"
#include "core/local/LocalFileTransfers.h"
#include "core/local/LocalLibraryStore.h"

#include <QDir>
#include <QProcess>
#include <QTemporaryDir>

#include <cstdio>

using namespace Quillmere;

namespace {

/// Prints the median time of a paste against that of `cp -r`, taken in turns.
void Compare(const char* name, const QString& path)
{
    std::vector<double> ours, theirs;
    for (int run = 0; run < 7; run++) {
        // A new folder for each run means that neither copy meets files of an earlier one. It is
        // removed at the end of the run.
        const QTemporaryDir folder(QDir::currentPath() + "/copy-bench-XXXXXX");
        for (const char* target : {"ours", "theirs"})
            MakeFolder(folder.filePath(target));
        LocalLibraryStore store(folder.filePath("record"));
        store.AddRoot(folder.path());
        FileProgress progress;
        double start = Milliseconds();
        // Planning counts towards the time, as cp also has to walk the source before it can copy
        // it.
        const LocalTransferPlan plan =
            LocalFileTransfers::Plan(store, {path}, folder.filePath("ours"), false, LocalConflictChoice::Fail);
        store.Transfer(plan.Items, progress, {});
        ours.push_back(Milliseconds() - start);
        start = Milliseconds();
        // This time includes starting the process.
        QProcess::execute("cp", {"-r", path, folder.filePath("theirs")});
        theirs.push_back(Milliseconds() - start);
    }
    std::printf("copy_%s %.0f ms\n", name, Median(ours));
    std::printf("copy_%s_cp %.0f ms\n", name, Median(theirs));
    std::printf("copy_%s_against_cp %.2f times\n", name, Median(ours) / Median(theirs));
}

// Writes the content the given number of times, so that a large file needs only a small buffer: 1
// MiB written 1024 times makes 1 GiB.
void Write(const QString& path, const QByteArray& content, int times = 1)
{
    QFile file(path);
    file.open(QIODevice::WriteOnly);
    for (int i = 0; i < times; i++)
        file.write(content);
}

}

int main()
{
    const QTemporaryDir source(QDir::currentPath() + "/copy-bench-XXXXXX");
    MakeFolder(source.filePath("small"));
    // Sizes run from 4000 to 7999 bytes and then start again.
    for (int i = 0; i < 10'000; i++)
        Write(source.filePath(QString("small/GB 50204-%1.pdf").arg(i)), QByteArray(4000 + i % 4000, 'a'));
    Write(source.filePath("large"), QByteArray(1 << 20, 'a'), 1024);
    Compare("10000_files", source.filePath("small"));
    Compare("1gib", source.filePath("large"));
}
