#include "tests/base/Failure.h"
#include "tests/core/pipelines/TransferSample.h"
#include "tests/e2e/LargeFiles.h"
#include "tests/e2e/TlsServer.h"

#include <QDir>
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

namespace {

/// What the program's window keeps of a transfer on this computer.
std::optional<CloudTransferJournal> FindJournal(const QString& disk)
{
    const QDir cache(disk + "/.Tarvane互传缓存");
    for (const QString& name : cache.entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot)) {
        if (QFile::exists(cache.filePath(name + "/task.json")))
            return CloudTransferJournal::Load(cache.filePath(name));
    }
    return {};
}

/// Expects one copy in the other drive, paid for by this operation. Its id is empty if the program ended before the
/// test could read it.
void ExpectArrived(const TransferSample& sample, const QString& operation)
{
    const bool isFromBaidu = sample.Provider == "baidu"; // the Quark drive has a folder of that name already
    const QString target = isFromBaidu ? "quark" : "baidu";
    const auto copy = sample.FindSent(target, isFromBaidu ? "项目 (1)" : "项目");
    ASSERT_TRUE(copy);
    EXPECT_EQ(sample.Contents(*copy), sample.Contents(sample.Find(sample.Provider, "项目")));
    EXPECT_FALSE(sample.FindSent(target, isFromBaidu ? "项目 (2)" : "项目 (1)"));
    if (!operation.isEmpty())
        EXPECT_EQ(sample.Client.GetCouponOperation("s", operation, {}).Status, "completed");
    EXPECT_EQ(sample.Client.Coupons("s", {}).TransferFree, 4);
}

}

/// The same with the window in which the user begins the transfer and goes on with it.
TEST_P(KilledTransfer, GoesOnFromTheWindow)
{
    const int wanted = qEnvironmentVariable("KILLS", "5").toInt();
    const QString target = GetParam() == QString("baidu") ? "quark" : "baidu";
    const QString copy = target == "quark" ? "项目 (1)" : "项目";
    std::minstd_rand random(2);
    int kills = 0, transfers = 0;
    for (; kills < wanted; transfers++) {
        const TransferSample sample(GetParam(), Tree(), SystemClock, 5);
        const TlsServer server(sample.Service->Connect(std::chrono::hours(1)), SampleHosts);
        server.SetEnvironment();
        LoseAnswers(*sample.Service);
        QString operation;
        bool isDone = false;
        for (int runs = 0; runs < 100 && !isDone; runs++) {
            QProcess window;
            window.start(TRANSFER_WINDOW, {"s", GetParam(), sample.Disk.path()});
            const bool hasEnded = window.waitForFinished(runs < 30 ? 200 + int(random() % 1000) : 60'000);
            window.kill();
            window.waitForFinished();
            kills += !hasEnded;
            const std::optional<CloudTransferJournal> journal = FindJournal(sample.Disk.path());
            if (journal && !journal->CouponOperationId.isEmpty())
                operation = journal->CouponOperationId;
            const auto look = [&] { isDone = !journal && sample.FindSent(target, copy); };
            while (Failure(look)) {
                // The program hasn't met all faults yet.
            }
        }
        ASSERT_TRUE(isDone);
        ExpectArrived(sample, operation);
    }
    std::printf("%d kills in %d transfers\n", kills, transfers);
}

/// Connections break at random, the session expires, and the program is killed in the middle. The user begins the
/// transfer, signs in again, and goes on with it after the restart.
TEST_P(KilledTransfer, ArrivesByItself)
{
    const int count = qEnvironmentVariable("FILES", "200").toInt();
    std::vector<Sample::SampleFile> files;
    for (int i = 0; i < count; i++)
        files.push_back({QString("项目/%1/%2.bin").arg(i % 20).arg(i), 100 * i});
    const TransferSample sample(GetParam(), files, SystemClock, 5);
    const TlsServer server(sample.Service->Connect(std::chrono::hours(1)), SampleHosts);
    server.SetEnvironment();
    QProcess window;
    const auto start = [&] { window.start(TRANSFER_WINDOW, {"s", GetParam(), sample.Disk.path(), "patient"}); };
    std::minstd_rand random(3);
    QString operation;
    int cuts = 0, restarts = 0, done = 0;
    bool hasExpired = false;
    for (start(); !window.waitForFinished(200 + int(random() % 2000));) {
        std::optional<CloudTransferJournal> journal;
        Failure([&] { journal = FindJournal(sample.Disk.path()); }); // it may end meanwhile
        if (!journal || int(journal->Completed.size()) == done)
            continue; // the last cut still has its effect
        done = int(journal->Completed.size());
        operation = journal->CouponOperationId;
        const std::optional<qint64> moments[] = {std::nullopt, Fault::NoAnswer, 50};
        sample.Service->FailNext({.After = moments[random() % 3]});
        cuts++;
        if (done > count / 4 && !std::exchange(hasExpired, true))
            sample.Service->FailNext(
                {.What = Fault::Kind::Reply, .Path = "/source/", .Status = 401, .Code = "UNAUTHORIZED"});
        if (cuts == 2) { // a quick computer may be done soon after
            window.kill();
            window.waitForFinished();
            restarts++;
            start();
        }
    }
    EXPECT_EQ(restarts, 1);
    ExpectArrived(sample, operation);
    std::printf("%d files through %d cuts\n", count, cuts);
}

TEST_P(KilledTransfer, LeavesNothingReservedWhenGivenUpInTheWindow)
{
    const TransferSample sample(GetParam(), Tree(), SystemClock, 5);
    const TlsServer server(sample.Service->Connect(std::chrono::hours(1)), SampleHosts);
    server.SetEnvironment();
    const QStringList arguments{"s", GetParam(), sample.Disk.path()};
    sample.Service->FailNext({.What = Fault::Kind::Silence, .Path = "upload/finish"});
    QProcess window;
    window.start(TRANSFER_WINDOW, arguments);
    std::optional<CloudTransferJournal> journal;
    while (!journal || journal->CouponOperationId.isEmpty()) {
        ASSERT_FALSE(window.waitForFinished(50));
        journal = FindJournal(sample.Disk.path());
    }
    window.kill();
    window.waitForFinished();
    EXPECT_EQ(sample.Client.Coupons("s", {}).TransferFree, 4);
    EXPECT_EQ(QProcess::execute(TRANSFER_WINDOW, arguments + QStringList{"give-up"}), 0);
    EXPECT_EQ(sample.Client.Coupons("s", {}).TransferFree, 5);
    EXPECT_EQ(sample.Client.GetCouponOperation("s", journal->CouponOperationId, {}).Status, "released");
    EXPECT_FALSE(FindJournal(sample.Disk.path()));
}

INSTANTIATE_TEST_SUITE_P(, KilledTransfer, testing::Values("baidu", "quark"),
                         [](const auto& test) { return test.param; });

}
