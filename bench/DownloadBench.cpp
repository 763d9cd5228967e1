/*
 * Compares the program's download client with `curl` on the same file, served by a sample service
 * over local TLS. Each run times one download by either side and deletes the file in between. The
 * medians give a speed and a ratio, and the process's peak memory is printed with them.
 */
#include "core/LibraryClient.h"
#include "sampleservice/Connections.h"
#include "sampleservice/SampleService.h"
#include "tests/e2e/TlsServer.h"

#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include <cstdio>

#include <sys/resource.h>

using namespace Quillmere;

template <class Action>
static double Seconds(Action action)
{
    // The steady clock isn't moved when the system time is set during a run.
    const auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Downloads 1 GiB over TLS on loopback, alternately by the program's client and by `curl` and `sync`. Takes the folder
/// for the files.
int main(int, char** arguments)
{
    const Deployment deployment = Deployment::OfBuild();
    const auto service = std::make_shared<SampleService>(
        deployment, SampleOptions{.Catalogue = {.DocumentCount = 3, .LargeFileBytes = 1 << 30}, .Session = "s"});
    const TlsServer server(service->Connect(std::chrono::hours(1)), {"library.tarvane.test", "*.files.tarvane.test"});
    server.SetEnvironment();
    Connections connections(deployment);
    const LibraryClient client(connections.ConnectToService(), connections.ConnectToFileServers(), deployment);

    // Without an argument `arguments[1]` is null, and the files go to a new folder in the current
    // directory. The disk chosen here is part of what is measured.
    const QTemporaryDir folder(QString::fromLocal8Bit(arguments[1] ? arguments[1] : ".") + "/download-bench-XXXXXX");
    const QString file = folder.filePath("file");
    // The speed below is worked out from 1024 MiB, so the first version of this document has to be
    // the 1 GiB file.
    const DocumentDetail& document = service->Catalogue().Documents()[2];
    const FileVersion& version = document.Versions[0];
    std::vector<double> own, curl;
    // Taking turns spreads a change in the machine's load over both sides instead of favouring
    // one.
    for (int run = 0; run < 5; run++) {
        own.push_back(Seconds(
            [&] { client.Download({.DocumentId = document.Id, .Version = version, .Destination = file}, "s", {}); }));
        QFile::remove(file);
        // Fetched before the clock starts, so `curl` is timed for the transfer and the `sync`
        // alone.
        const QString address = client.DownloadAddress(document.Id, version.Id, "s", false, {}).DownloadUrl;
        curl.push_back(Seconds([&] {
            QProcess::execute("curl", {"--silent", "--fail", "--user-agent", deployment.FileServerUserAgent, "--cacert",
                                       server.CertificateFile(), "--output", file, address});
            // `curl` may end while data is still in the system's cache; this adds the time until
            // it is on the disk.
            QProcess::execute("sync", {file});
        }));
        QFile::remove(file);
    }
    std::ranges::sort(own);
    std::ranges::sort(curl);
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    std::printf("download-speed %.0f MiB/s\n", 1024 / own[2]);
    std::printf("download-speed-against-curl %.2f times\n", curl[2] / own[2]);
    // Linux gives this value in KiB. It covers the whole life of this process, but not its
    // children such as `curl`.
    std::printf("download-peak-memory %.0f MiB\n", double(usage.ru_maxrss) / 1024);
}
