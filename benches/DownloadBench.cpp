/*
 * Runs each download as a process of its own and prints median times, their ratios to curl and a
 * peak of memory. The server lives in this process, and its environment is set before the first
 * child starts, so that the children inherit it. Within a round the library's document, the Quark
 * file and curl take turns at the same path, which is cleared after each.
 */
#include "base/Text.h"
#include "benches/Figures.h"
#include "core/LibraryClient.h"
#include "sampleservice/SampleService.h"
#include "tests/e2e/LargeFiles.h"
#include "tests/e2e/TlsServer.h"

#include <QTemporaryDir>

#include <cstdio>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Quillmere;

namespace {

struct Run
{
    double Seconds;
    double MemoryMiB; // at its peak
};

// Runs the command to its end. The time includes starting the process, and a command that fails
// ends the bench.
Run Measure(const std::vector<QByteArray>& command)
{
    std::vector<char*> arguments;
    // execvp wants pointers to mutable text but doesn't change it. The pointers stay owned by the
    // command's byte arrays.
    for (const QByteArray& argument : command)
        arguments.push_back(const_cast<char*>(argument.constData()));
    arguments.push_back(nullptr);

    const auto start = std::chrono::steady_clock::now();
    // The arguments are complete before the fork, so the child needs no memory of its own before
    // it becomes the other program. A lock that another thread held at this moment would stay
    // locked in the child.
    const pid_t child = fork();
    if (child == 0) {
        execvp(arguments[0], arguments.data());
        // Reached only if the program couldn't be started. _exit leaves out the exit handlers and
        // buffers copied from the parent, and the status makes the parent stop.
        _exit(127);
    }
    int status = 0;
    rusage usage{};
    // Unlike a sum or maximum over all children, this gives the usage of this child alone.
    wait4(child, &status, 0, &usage);
    if (status != 0) {
        std::fprintf(stderr, "%s failed\n", arguments[0]);
        std::exit(1);
    }
    // Linux reports the peak in KiB, so 51200 becomes 50 MiB.
    return {std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(), usage.ru_maxrss / 1024.0};
}

}

/// 1 GiB over TLS on loopback: a document's and a Quark file's download, checked and on disk before they take their
/// names, against `curl -o` followed by `sync`, through the same server and proxy.
int main(int, char** program)
{
    const Deployment deployment = Deployment::OfBuild();
    const auto service = std::make_shared<SampleService>(
        deployment, SampleOptions{.Catalogue = {.LargeFileBytes = 1 << 30}, .Session = "s"});
    const TlsServer server(service->Connect(std::chrono::hours(1)), SampleHosts);
    server.SetEnvironment();

    const DocumentDetail& document = service->Catalogue().Documents()[2];
    const LibraryClient client(service->ConnectAll(), deployment);
    // The address is fetched once, outside the measured time, and serves all five runs of curl.
    const QByteArray address =
        client.DownloadAddress(document.Id, document.Versions[0].Id, "s", false, {}).DownloadUrl.toUtf8();
    const QByteArray ids[] = {GuidText(document.Id).toUtf8(),
                              GuidText(LargeQuarkFile(client.Requests(), "s")).toUtf8()};
    const QTemporaryDir folder(QDir::currentPath() + "/download-bench-XXXXXX");
    const QByteArray file = folder.filePath("file").toUtf8();
    const QByteArray downloader = QFileInfo(program[0]).absolutePath().toUtf8() + "/downloader";

    std::vector<double> documents, quarkFiles, curl, memory;
    for (int i = 0; i < 5; i++) {
        documents.push_back(Measure({downloader, "library", "s", ids[0], file}).Seconds);
        QFile::remove(file);
        const Run run = Measure({downloader, "quark", "s", ids[1], file});
        quarkFiles.push_back(run.Seconds);
        // The memory figure stems from the Quark download alone.
        memory.push_back(run.MemoryMiB);
        QFile::remove(file);
        // The second "sh" becomes $0, so agent, file and address arrive as $1 to $3. Passed this
        // way, special characters in them aren't read by the shell. With && a failure of either
        // command fails the whole.
        curl.push_back(
            Measure({"sh", "-c", "curl -sS --cacert \"$SSL_CERT_FILE\" -A \"$1\" -o \"$2\" \"$3\" && sync \"$2\"", "sh",
                     deployment.FileServerUserAgent, file, address})
                .Seconds);
        QFile::remove(file);
    }
    std::printf("download_1gib %.2f s\n", Median(documents));
    std::printf("quark_download_1gib %.2f s\n", Median(quarkFiles));
    std::printf("download_1gib_curl_and_sync %.2f s\n", Median(curl));
    std::printf("download_against_curl %.2f times\n", Median(documents) / Median(curl));
    std::printf("quark_download_against_curl %.2f times\n", Median(quarkFiles) / Median(curl));
    std::printf("download_peak_memory %.0f MiB\n", Median(memory));
}
