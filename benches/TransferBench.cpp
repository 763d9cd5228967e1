/*
 * Copies 1,000 files between two sample drives in each direction, first one by one with the
 * drives' own calls, then as a planned transfer, and prints both times and their ratio. Each of
 * the four copies has its own source folder, so none profits from content that an earlier one has
 * sent.
 */
#include "base/Files.h"
#include "benches/Figures.h"
#include "core/pipelines/CloudTransferJournal.h"
#include "tests/e2e/TlsSample.h"

#include <QTemporaryDir>

#include <cstdio>

using namespace Quillmere;

namespace {

const CurrentSession Session = [] { return "s"; };

/// 1,000 files in each folder, and no two alike: a drive takes what it knows without having it sent.
std::vector<Sample::SampleFile> Folders()
{
    std::vector<Sample::SampleFile> files;
    for (const char* folder : {"baidu by calls", "baidu by transfer", "quark by calls", "quark by transfer"}) {
        for (int i = 0; i < 1000; i++)
            files.push_back({QString("%1/%2.bin").arg(folder).arg(i), 1 << 20});
    }
    return files;
}

// Looks up a folder by name in one reading of the drive's root and plans its transfer. The folder
// has to be among the items of that reading. `folder` points into `files`, which therefore has to
// live until the plan is made.
CloudTransferPlan PlanOf(const LibraryClient& client, const QString& drive, const QString& name)
{
    const auto read = ReaderOf(client.DriveOf(drive), Session, {"", ""}, {});
    const List<CloudFile> files = read("root", 1, "").Items;
    const auto* folder = std::ranges::find(files, name, &CloudFile::Name);
    return client.PlanCloudTransfer(Session, *folder, {});
}

// The baseline: each file is downloaded whole before its upload starts, and nothing overlaps.
// Folders are skipped, so the files land side by side in "copies". The same path serves each file
// in turn and is cleared after each upload.
void CopyByCalls(const LibraryClient& client, const CloudTransferPlan& plan, const QString& target, const QString& path)
{
    const QString folder = client.DriveOf(target).MakeFolder("s", {.Name = "copies"}, {});
    for (const CloudTransferItem& item : plan.Items) {
        if (item.File->IsDirectory)
            continue;
        client.DriveOf(item.File->Provider).Download(Session, *item.File, path, "", {}, {});
        client.DriveOf(target).Upload(Session, {.Path = path, .ParentId = folder, .Name = item.File->Name}, {});
        QFile::remove(path);
    }
}

// Starts from a fresh journal with the finished plan, so there is no earlier progress to go on
// from.
void Transfer(const LibraryClient& client, const CloudTransferPlan& plan, const QString& folder)
{
    CloudTransferJournal journal{.Target = "root", .Plan = plan};
    client.TransferCloud(Session, journal, folder, {}, {});
}

}

/// 1,000 files of 1 MiB from drive to drive over TLS on loopback: a transfer against the drives' own calls.
int main()
{
    const TlsSample sample({.Files = Folders()});
    const LibraryClient& client = sample.Client;
    BindQuark(client.Requests(), "s");
    const QTemporaryDir disk(QDir::currentPath() + "/transfer-bench-XXXXXX");
    for (const auto& [source, target] : {std::pair("baidu", "quark"), std::pair("quark", "baidu")}) {
        // Both plans are made before the clock starts, so neither time includes listing the
        // source.
        const CloudTransferPlan forCalls = PlanOf(client, source, QString(source) + " by calls");
        const CloudTransferPlan forTransfer = PlanOf(client, source, QString(source) + " by transfer");
        const double start = Milliseconds();
        CopyByCalls(client, forCalls, target, disk.filePath("file"));
        const double middle = Milliseconds();
        Transfer(client, forTransfer, disk.filePath("task"));
        const double end = Milliseconds();
        std::printf("%s_to_%s_1000_files_by_calls %.2f s\n", source, target, (middle - start) / 1000);
        std::printf("%s_to_%s_1000_files %.2f s\n", source, target, (end - middle) / 1000);
        // Below 1 the transfer is faster: 30 s against 60 s by calls would print 0.50.
        std::printf("%s_to_%s_against_calls %.2f times\n", source, target, (end - middle) / (middle - start));
    }
}
