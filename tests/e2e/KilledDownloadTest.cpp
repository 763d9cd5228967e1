#include "base/Digest.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"
#include "sampleservice/SampleService.h"
#include "tests/e2e/LargeFiles.h"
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

struct Source
{
    const char* Name; // as the downloader takes it
    const char* PartialSuffix;
    qint64 MostAgain; // bytes that were on the disk and are asked for again after a kill
    int Kills;

    friend void PrintTo(const Source& source, std::ostream* out) { *out << source.Name; }
};

class KilledDownload : public testing::TestWithParam<Source>
{
public:
    KilledDownload() { m_server.SetEnvironment(); }

    /// Downloads the file, but for no longer than so many milliseconds after it was asked for: most of a run is its
    /// start, which has little to lose. Returns whether it has ended by itself.
    bool RunFor(int life)
    {
        Server->LastStart = -1;
        QProcess program;
        program.setProcessChannelMode(QProcess::ForwardedChannels);
        program.start(DOWNLOADER, {GetParam().Name, "s", GuidText(m_id), Target});
        bool hasFinished = false;
        while (Server->LastStart < 0 && !hasFinished)
            hasFinished = program.waitForFinished(1);
        hasFinished = hasFinished || program.waitForFinished(life);
        if (!hasFinished) {
            program.kill();
            program.waitForFinished();
        }
        EXPECT_TRUE(!hasFinished || program.exitCode() == 0);
        return hasFinished;
    }

    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(
        Deployment::OfBuild(), SampleOptions{.Catalogue = {.LargeFileBytes = 32 << 20}, .Session = "s"});
    const std::shared_ptr<Witness> Server = std::make_shared<Witness>(Service->Connect(std::chrono::hours(1)));
    const DocumentDetail& Document = Service->Catalogue().Documents()[2];
    const QTemporaryDir Folder;
    const QString Target = Folder.filePath("a.bin");

private:
    const TlsServer m_server{Server, SampleHosts};
    const QUuid m_id = GetParam().Name == std::string_view("quark")
                           ? LargeQuarkFile(RequestFrame(Service->Connect(), Deployment::OfBuild()), "s")
                           : Document.Id;
};

}

/// The plug is pulled at random moments. Little or nothing is asked for again, and every file that gets its name is
/// right.
TEST_P(KilledDownload, GoesOnWhereItWas)
{
    const auto& [source, suffix, mostAgain, usualKills] = GetParam();
    const int wanted = qEnvironmentVariable("KILLS", QString::number(usualKills)).toInt();
    std::minstd_rand random(1);
    int kills = 0, resumed = 0, complete = 0;
    qint64 again = 0;
    const auto isEnough = [&] { return kills >= wanted && resumed > wanted / 10; };
    while (!isEnough() || complete == 0) {
        const qint64 onDisk = QFileInfo(Target + suffix).size();
        const bool hasFinished = RunFor(isEnough() ? 60'000 : int(random() % 60) * (1 + kills / wanted));
        kills += !hasFinished;
        if (hasFinished || QFile::exists(Target)) { // the kill may have come just after the end
            EXPECT_EQ(Digest::Of(Digest::Sha256, ReadFile(Target, 1 << 30)).toHex(),
                      Document.Versions[0].Sha256.toLatin1());
            QFile::remove(Target);
            complete++;
        }
        if (Server->LastStart >= 0) {
            EXPECT_LE(Server->LastStart, onDisk);
            again = std::max(again, onDisk - Server->LastStart);
            resumed += Server->LastStart > 0;
        }
    }
    EXPECT_LE(again, mostAgain);
    std::printf("%d kills, %d resumed, %d complete, at most %.1f MiB again\n", kills, resumed, complete,
                double(again) / (1 << 20));
}

INSTANTIATE_TEST_SUITE_P(, KilledDownload,
                         testing::Values(Source{"library", ".part", 0, 100},
                                         Source{"quark", ".quark.part", 18 << 20, 20}),
                         [](const auto& test) { return test.param.Name; });

}
