#include "base/Digest.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"
#include "sampleservice/SampleService.h"
#include "tests/e2e/TlsServer.h"

#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <random>

namespace Quillmere {

namespace {

/// Passes requests on and remembers where those for files began.
class Witness : public HttpClient
{
public:
    explicit Witness(std::shared_ptr<HttpClient> inner) : m_inner(std::move(inner)) {}

    std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
    {
        if (request.Url.contains("/file/")) {
            const QByteArray range = ValueOf(request.Headers, "Range"); // "bytes=1000-"
            LastStart = range.isNull() ? 0 : range.sliced(6).chopped(1).toLongLong();
        }
        return m_inner->Send(request, stop);
    }

    void Dispose() override { m_inner->Dispose(); }

    std::atomic<qint64> LastStart = -1;

private:
    const std::shared_ptr<HttpClient> m_inner;
};

}

/// A hundred times the plug is pulled at a random moment. No byte that reached the disk is asked for again, and every
/// file that gets its name is right.
TEST(KilledDownload, GoesOnWhereItWas)
{
    const auto service = std::make_shared<SampleService>(
        Deployment::OfBuild(), SampleOptions{.Catalogue = {.LargeFileBytes = 32 << 20}, .Session = "s"});
    const auto witness = std::make_shared<Witness>(service->Connect(std::chrono::hours(1)));
    const TlsServer server(witness, {"library.tarvane.test", "*.files.tarvane.test", "*.cdn.tarvane.test"});
    server.SetEnvironment();

    const DocumentDetail& document = service->Catalogue().Documents()[2];
    const QTemporaryDir folder;
    const QString target = folder.filePath("a.bin");
    std::minstd_rand random(1);
    int kills = 0, resumed = 0, complete = 0;
    while (kills < 100 || complete == 0) {
        const qint64 onDisk = QFileInfo(target + ".part").size();
        witness->LastStart = -1;
        QProcess program;
        program.setProcessChannelMode(QProcess::ForwardedChannels);
        program.start(DOWNLOADER, {"s", GuidText(document.Id), target});
        bool hasFinished = false;
        while (witness->LastStart < 0 && !hasFinished) // most of a run is its start, which has little to lose
            hasFinished = program.waitForFinished(1);
        const int life = kills < 100 ? int(random() % 60) : 60'000;
        hasFinished = hasFinished || program.waitForFinished(life);
        if (hasFinished) {
            ASSERT_EQ(program.exitCode(), 0);
        } else {
            program.kill();
            program.waitForFinished();
            kills++;
        }
        if (hasFinished || QFile::exists(target)) { // the kill may have come just after the end
            EXPECT_EQ(Digest::Of(Digest::Sha256, ReadFile(target, 1 << 30)).toHex(),
                      document.Versions[0].Sha256.toLatin1());
            QFile::remove(target);
            complete++;
        }
        if (witness->LastStart >= 0) {
            EXPECT_EQ(witness->LastStart, onDisk);
            resumed += onDisk > 0;
        }
    }
    EXPECT_GT(resumed, 10);
    std::printf("%d kills, %d resumed, %d complete\n", kills, resumed, complete);
}

}
