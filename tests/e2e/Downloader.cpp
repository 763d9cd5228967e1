#include "core/LibraryClient.h"
#include "core/commerce/SpendingRecords.h"
#include "core/drives/ShareImport.h"
#include "core/pipelines/CloudTransferJournal.h"
#include "sampleservice/Connections.h"

#include <QFileInfo>

#include <cstdio>

using namespace Quillmere;

namespace {

void DownloadShare(const ShareImports& imports, const QString& session, const QString& jobFile)
{
    ShareImport import = ShareImport::Load(imports.Drive(), jobFile);
    imports.Download([&] { return session; }, import, QFileInfo(jobFile).path(), {}, {});
}

void ContinueTransfer(const LibraryClient& client, const QString& session, const QString& folder)
{
    CloudTransferJournal journal = CloudTransferJournal::Load(folder);
    const auto agree = [](const CouponQuote& quote) { return quote; };
    client.TransferCloud([&] { return session; }, journal, folder, {.Confirm = agree}, {});
}

}

/// Downloads one file, or all of a share, or copies from drive to drive, as any program does; for tests that kill it
/// and for measurements: downloader library|quark SESSION ID FILE downloader share SESSION DRIVE JOB-FILE downloader
/// transfer SESSION DRIVE FOLDER
int main(int, char** arguments)
{
    const std::string_view source = arguments[1];
    const QString session = arguments[2], target = arguments[4];
    const QUuid id(arguments[3]);
    const Deployment deployment = Deployment::OfBuild();
    Connections connections(deployment);
    const LibraryClient client(connections.Connect(), deployment);
    try {
        if (source == "share") {
            DownloadShare(client.ImportsInto(arguments[3]), session, target);
        } else if (source == "transfer") {
            ContinueTransfer(client, session, target);
        } else if (source == "quark") {
            client.QuarkDownload([&] { return session; }, id, target, {}, {});
        } else {
            const DocumentDetail document = client.Detail(id, {});
            client.Download({.DocumentId = id, .Version = document.Versions[0], .Destination = target}, session, {});
        }
        return 0;
    } catch (const Exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
