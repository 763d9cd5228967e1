#include "base/Digest.h"
#include "base/Files.h"
#include "tests/base/Failure.h"
#include "tests/e2e/TlsSample.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(TlsServer, LeadsRealClientsToTheSampleService)
{
    TlsSample sample;
    const LibraryClient& client = sample.Client;
    const DocumentDetail document = client.Detail(sample.Service->Catalogue().Documents()[2].Id, {});
    const QTemporaryDir folder;
    const DocumentDownload download{
        .DocumentId = document.Id, .Version = document.Versions[0], .Destination = folder.filePath("a.pdf")};
    sample.Service->FailNext({.Path = "/file/", .After = 1000});
    EXPECT_EQ(Failure([&] { client.Download(download, "s", {}); }), ErrorKind::Service);
    EXPECT_EQ(ReadFile(folder.filePath("a.pdf.part")).size(), 1000);
    const QByteArray file = ReadFile(client.Download(download, "s", {}));
    EXPECT_EQ(Digest::Of(Digest::Sha256, file).toHex(), document.Versions[0].Sha256.toLatin1());
}

/// Each request that writes opens a connection, and long tests send tens of thousands.
TEST(TlsServer, KeepsNothingOfClosedConnections)
{
    constexpr int count = 100;
    const auto openFiles = [] { return QDir("/proc/self/fd").count(); };
    TlsSample sample;
    const auto before = openFiles();
    for (int i = 0; i < count; i++)
        sample.Client.QuoteCoupons("s", {.ServiceType = "transfer", .RequestIds = {"a"}}, {});
    EXPECT_LT(openFiles(), before + count / 2);
}

}
