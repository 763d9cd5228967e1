#include "base/Files.h"
#include "benches/Figures.h"
#include "platform/FileTransfers.h"

#include <QDir>
#include <QProcess>
#include <QTemporaryDir>

#include <cstdio>

using namespace Quillmere;

namespace {

/// The median time of our copy of a folder against that of `cp -r`, taken in turns.
void Compare(const char* name, const QString& folder)
{
    std::vector<double> ours, theirs;
    for (int run = 0; run < 7; run++) {
        const QTemporaryDir target(QDir::currentPath() + "/copy-bench-XXXXXX");
        FileProgress progress;
        double start = Milliseconds();
        TransferFiles({{folder, target.filePath("ours")}}, progress, {});
        ours.push_back(Milliseconds() - start);
        start = Milliseconds();
        QProcess::execute("cp", {"-r", folder, target.filePath("theirs")});
        theirs.push_back(Milliseconds() - start);
    }
    std::printf("copy_%s %.0f ms\n", name, Median(ours));
    std::printf("copy_%s_cp %.0f ms\n", name, Median(theirs));
    std::printf("copy_%s_against_cp %.2f times\n", name, Median(ours) / Median(theirs));
}

}

int main()
{
    const QTemporaryDir source(QDir::currentPath() + "/copy-bench-XXXXXX");
    for (int i = 0; i < 10'000; i++) {
        const QString folder = source.filePath(QString("small/%1").arg(i / 100));
        MakeFolder(folder);
        QFile file(folder + QString("/GB 50204-%1.pdf").arg(i));
        file.open(QIODevice::WriteOnly);
        file.write(QByteArray(4000 + i % 4000, 'a'));
    }
    MakeFolder(source.filePath("large"));
    QFile file(source.filePath("large/a.bin"));
    file.open(QIODevice::WriteOnly);
    for (int i = 0; i < 1024; i++)
        file.write(QByteArray(1 << 20, char(i)));
    file.close();
    Compare("10000_files", source.filePath("small"));
    Compare("1gib", source.filePath("large"));
}
