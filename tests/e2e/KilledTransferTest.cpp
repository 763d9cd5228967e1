#include "tests/core/pipelines/TransferSample.h"
#include "tests/e2e/LargeFiles.h"
#include "tests/e2e/TlsServer.h"

#include <QProcess>

#include <random>

namespace Quillmere {

namespace {

std::vector<Sample::SampleFile> Tree()
{
    std::vector<Sample::SampleFile> files{{"项目/空/"}, {"项目/大.bin", 9 << 20}};
    for (int i = 0; i < 12; i++)
        files.push_back({QString("项目/%1/%2.bin").arg(i % 3).arg(i), 200'000 * i});
    return files;
}

/// The first answer of each kind gets lost, also when the program lives on.
void LoseAnswers(SampleService& service)
{
    for (const char* path :
         {"/quote", "/reserve", "/release", "/complete", "/source/", "/file/", "/files", "/folders", "/tasks/",
          "upload/start", "upload/part", "/upload/", "superfile2", "upload/finish", "/coupon-operations/"})
        service.FailNext({.Path = path, .After = Fault::NoAnswer});
}

class KilledTransfer : public testing::TestWithParam<const char*>
{};

}

/// The plug is pulled at random moments, answers get lost, and whoever tries again is offline at first.
TEST_P(KilledTransfer, EndsCompleteAndCostsOneCoupon)
{
    const int wanted = qEnvironmentVariable("KILLS", "10").toInt();
    std::minstd_rand random(1);
    int kills = 0, failures = 0, transfers = 0;
    for (; kills < wanted; transfers++) {
        const TransferSample sample(GetParam(), Tree());
        const TlsServer server(sample.Service->Connect(std::chrono::hours(1)), SampleHosts);
        server.SetEnvironment();
        sample.Begin();
        LoseAnswers(*sample.Service);
        bool isOffline = false;
        for (int runs = 0; runs < 100 && QFile::exists(sample.Folder + "/task.json"); runs++) {
            QProcess program;
            program.start(DOWNLOADER, {"transfer", "s", GetParam(), sample.Folder});
            const bool hasEnded = program.waitForFinished(runs < 50 ? int(random() % 600) : 60'000);
            program.kill();
            program.waitForFinished();
            kills += !hasEnded;
            const bool hasFailed = hasEnded && program.exitCode() != 0;
            failures += hasFailed;
            isOffline = hasFailed && !isOffline;
            if (isOffline)
                sample.Service->FailNext({}); // with the next run's first request
        }
        DeleteTransferTask(sample.Folder); // the last kill may have come in the middle of this
        sample.ExpectDone();
    }
    std::printf("%d kills and %d failures in %d transfers\n", kills, failures, transfers);
}

INSTANTIATE_TEST_SUITE_P(, KilledTransfer, testing::Values("baidu", "quark"),
                         [](const auto& test) { return test.param; });

}
