#include "tests/e2e/TlsServer.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/HttpThread.h"
#include "core/LibraryClient.h"
#include "core/service/HttpClients.h"
#include "sampleservice/SampleService.h"
#include "tests/base/Failure.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

using namespace std::chrono_literals;

TEST(TlsServer, LeadsRealClientsToTheSampleService)
{
    const Deployment deployment = Deployment::OfBuild();
    const auto service = std::make_shared<SampleService>(deployment, SampleOptions{.Session = "s"});
    const TlsServer server(service->Connect(1h), {"library.tarvane.test", "*.files.tarvane.test"});
    server.SetEnvironment();
    HttpThread thread;
    const LibraryClient client(CreateHttpClients(thread), deployment);

    const DocumentDetail document = client.Detail(service->Catalogue().Documents()[2].Id, {});
    const QTemporaryDir folder;
    const DocumentDownload download{
        .DocumentId = document.Id, .Version = document.Versions[0], .Destination = folder.filePath("a.pdf")};
    service->FailNext({.Path = "/file/", .After = 1000});
    EXPECT_EQ(Failure([&] { client.Download(download, "s", {}); }), ErrorKind::Service);
    EXPECT_EQ(ReadFile(folder.filePath("a.pdf.part")).size(), 1000);
    const QByteArray file = ReadFile(client.Download(download, "s", {}));
    EXPECT_EQ(Digest::Of(Digest::Sha256, file).toHex(), document.Versions[0].Sha256.toLatin1());
}

}
