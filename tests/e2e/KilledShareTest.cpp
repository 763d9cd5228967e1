/*
 * Disturbs share imports with kills, cut connections and a stopped process, and compares the files
 * they leave with those of an undisturbed import. The child programs reach the sample service
 * through a TlsServer and the Meter behind it, while the fixture's own client is connected
 * directly. So the Meter counts and cuts the children's traffic alone, and the test can time its
 * blows by what has been sent.
 */
#include "base/Files.h"
#include "core/LibraryClient.h"
#include "core/drives/ShareImport.h"
#include "sampleservice/SampleService.h"
#include "tests/e2e/LargeFiles.h"
#include "tests/e2e/TlsServer.h"

#include <QDirIterator>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

#include <csignal>
#include <random>

namespace Quillmere {

namespace {

/// Passes requests on, unless the connection is cut, and counts the bytes that it gives for files.
class Meter : public HttpClient
{
public:
    explicit Meter(std::shared_ptr<HttpClient> inner) : m_inner(std::move(inner)) {}

    std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
    {
        RequireConnection();
        auto reply = m_inner->Send(request, stop);
        if (!request.Url.contains("/file/"))
            return reply;
        // Set only when the service has answered, so that a wait counted from here falls into the
        // transfer of a file.
        HasBegun = true;
        return std::make_unique<Reply>(std::move(reply), *this);
    }

    void Dispose() override { m_inner->Dispose(); }

    // Atomic because the server's connection threads and the test's thread both use them.
    std::atomic<bool> HasBegun = false;
    std::atomic<qint64> Bytes = 0;
    std::atomic<bool> IsCut = false;

private:
    void RequireConnection() const
    {
        // TlsServer catches this exception and ends the connection without the rest of the answer,
        // which the client sees as a broken network.
        if (IsCut)
            throw Exception(ErrorKind::Network, "cut");
    }

    class Reply : public HttpReply
    {
    public:
        Reply(std::unique_ptr<HttpReply> inner, Meter& meter) : m_inner(std::move(inner)), m_meter(meter)
        {
            // The server reads these two from the outer reply, so they are taken over from the
            // inner one.
            Status = m_inner->Status;
            Headers = m_inner->Headers;
        }
        size_t Read(std::span<char> into, std::stop_token stop) override
        {
            // Asked before each block too, so that a cut also stops a reply that is already under
            // way.
            m_meter.RequireConnection();
            const size_t size = m_inner->Read(into, stop);
            m_meter.Bytes += qint64(size);
            return size;
        }

    private:
        const std::unique_ptr<HttpReply> m_inner;
        Meter& m_meter;
    };

    const std::shared_ptr<HttpClient> m_inner;
};

// Maps each file's path, with the folder cut off its front, to its bytes, so that imports in
// different places can be compared. Hidden files count as well, which makes leftovers visible.
std::map<QString, QByteArray> Contents(const QString& folder)
{
    std::map<QString, QByteArray> contents;
    for (QDirIterator files(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); files.hasNext();) {
        const QString path = files.next();
        contents[path.sliced(folder.size())] = ReadFile(path);
    }
    return contents;
}

Sample::SampleShare LargeShare()
{
    Sample::SampleShare share{.Id = "abcdef12", .Files = {{"large.bin", 40 << 20}}};
    for (int i = 0; i < 12; i++) // those of the last second come again
        share.Files.push_back({QString("folder/%1.bin").arg(i), 500'000});
    return share;
}

// The sizes differ by one byte from file to file, so that mixed up files don't pass as equal:
// number 9 is 2/9.bin with 20,009 bytes. The default 200 files have 4,019,900 bytes together.
Sample::SampleShare ManyFiles()
{
    Sample::SampleShare share{.Id = "manyfiles"};
    for (int i = 0; i < qEnvironmentVariable("FILES", "200").toInt(); i++)
        share.Files.push_back({QString("%1/%2.bin").arg(i % 7).arg(i), 20'000 + i});
    return share;
}

class KilledShare : public testing::TestWithParam<const char*>
{
public:
    KilledShare()
    {
        // Must come before the first program is started, since a child gets its environment at its
        // start.
        m_server.SetEnvironment();
        LargeQuarkFile(Client.Requests(), "s"); // binds the drive
    }

    /// An import whose files are in the drive, and its file.
    ShareImport Save(const QString& folder, const QString& share = "abcdef12")
    {
        ShareImport import{.ShareId = share, .LocalRoot = folder};
        const QString binding = Imports.Context("s", {}).BindingId;
        ShareJob job = Imports.Inspect("s", {import.RequestId, import.ShareId, "", "root", binding}, {});
        // A job that is ready gets started; in other states it is asked for again until its files
        // are in the drive.
        while (job.Status != "cloud_saved")
            job = job.Status == "ready" ? Imports.Start("s", job.Id, {}) : Imports.Job("s", job.Id, {});
        import.Cloud = job;
        import.Save(Imports.Drive(), folder);
        return import;
    }

    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(
        Deployment::OfBuild(), SampleOptions{.Drives = {.Shares = {LargeShare(), ManyFiles()}}, .Session = "s"});
    const std::shared_ptr<Meter> Server = std::make_shared<Meter>(Service->Connect(std::chrono::hours(1)));
    const LibraryClient Client{Service->ConnectAll(), Deployment::OfBuild()};
    const ShareImports& Imports = Client.ImportsInto(GetParam());
    const QTemporaryDir Folder;

private:
    // Declared after Server, which has to exist when this is built.
    const TlsServer m_server{Server, SampleHosts};
};

}

/// The plug is pulled at random moments while the files of a share come.
TEST_P(KilledShare, GoesOnWhereItWas)
{
    const int wanted = qEnvironmentVariable("KILLS", "10").toInt();
    ShareImport whole = Save(Folder.filePath("whole"));
    Imports.Download([] { return "s"; }, whole, Folder.filePath("whole"), {}, {});
    // The measure for all killed imports: what arrives when nothing disturbs the download.
    const auto expected = Contents(whole.Destination(Imports.Drive()));

    std::minstd_rand random(1);
    qint64 mostAgain = 0;
    for (int kills = 0; kills < wanted;) {
        const ShareImport import = Save(Folder.filePath("killed"));
        const QString file = Folder.filePath("killed/" + import.RequestId + ".json");
        int killsOfThis = 0;
        // Counted over all runs of one import, so that whatever exceeds its size was sent more
        // than once.
        Server->Bytes = 0;
        for (bool hasFinished = false; !hasFinished; killsOfThis += !hasFinished) {
            // Reset for each run, so that its life is measured from its first answer for a file
            // and not from its start.
            Server->HasBegun = false;
            QProcess program;
            program.setProcessChannelMode(QProcess::ForwardedChannels);
            program.start(DOWNLOADER, {"share", "s", GetParam(), file});
            // Waits a millisecond at a time, so that a program that ends without asking for a file
            // ends this loop too.
            while (!Server->HasBegun && !hasFinished)
                hasFinished = program.waitForFinished(1);
            // The first five runs get up to 299 ms each. After five kills a run has a minute, so
            // that the import comes to its end.
            hasFinished = hasFinished || program.waitForFinished(killsOfThis < 5 ? int(random() % 300) : 60'000);
            if (!hasFinished) {
                program.kill();
                program.waitForFinished();
            }
            ASSERT_TRUE(!hasFinished || program.exitCode() == 0);
        }
        const auto contents = Contents(import.Destination(Imports.Drive()));
        for (const auto& [path, content] : expected)
            EXPECT_TRUE(contents.contains(path) && contents.at(path) == content) << path.toStdString();
        // Together with the loop above this rules out extra files, such as the remains of a
        // partial download.
        EXPECT_EQ(contents.size(), expected.size());
        // An average over the kills of this import: if 60 MB were sent for a share of 48 MB and
        // there were three kills, each cost 4 MB.
        if (killsOfThis > 0)
            mostAgain = std::max(mostAgain, (Server->Bytes - whole.Cloud->TotalBytes) / killsOfThis);
        // An import that no kill has hit counts as one, so that the loop ends on a computer that
        // is always quicker than the kills.
        kills += std::max(1, killsOfThis);
        // The next import must not find files of this one.
        QDir(Folder.filePath("killed")).removeRecursively();
    }
    EXPECT_LE(mostAgain, 24 << 20); // what the disk was behind, and the small files of the last second
    std::printf("at most %.1f MiB again for a kill\n", double(mostAgain) / (1 << 20));
}

/// Ten times the network goes, once the computer sleeps, and once the plug is pulled.
TEST_P(KilledShare, NeedsNoHandInTheWindow)
{
    const QString link = GetParam() == QString("baidu") ? "https://baidu.share.tarvane.test/s/1manyfiles"
                                                        : "https://quark.share.tarvane.test/s/manyfiles";
    const int sleep = qEnvironmentVariable("SLEEP", "1").toInt();
    ShareImport whole = Save(Folder.filePath("whole"), "manyfiles");
    Imports.Download([] { return "s"; }, whole, Folder.filePath("whole"), {}, {});

    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    // Used again after the kill with the same arguments, so that the second process finds the
    // folder of the first.
    const auto start = [&] { program.start(IMPORT_WINDOW, {"s", GetParam(), Folder.filePath("window"), link}); };
    Server->Bytes = 0;
    start();
    for (int cut = 1; cut <= 10; cut++) {
        // Cut n waits for n elevenths of the bytes, which leaves a part to fetch after the tenth.
        // With 4,019,900 bytes the first comes at 365,445 and the last at 3,654,454. A program
        // that ends before a cut fails the test.
        while (Server->Bytes < whole.Cloud->TotalBytes * cut / 11)
            ASSERT_FALSE(program.waitForFinished(5));
        Server->IsCut = true;
        if (cut == 4) {
            // To the program this is like sleep: it stands still while the clock goes on and its
            // connections break.
            kill(pid_t(program.processId()), SIGSTOP);
            QThread::sleep(sleep);
            kill(pid_t(program.processId()), SIGCONT);
        }
        if (cut == 7) {
            program.kill();
            program.waitForFinished();
            // The new process starts while the network is still cut, so its first attempts fail.
            start();
        }
        QThread::msleep(500);
        Server->IsCut = false;
    }
    // From here on nothing helps the program; it has to finish by itself.
    ASSERT_TRUE(program.waitForFinished(120'000));
    EXPECT_EQ(program.exitCode(), 0);
    const QDir window(Folder.filePath("window"));
    const QStringList imports = window.entryList({Imports.Drive().FolderPrefix + "*"}, QDir::Dirs);
    // A second folder would mean that the restart had begun a new import instead of going on with
    // the old one.
    ASSERT_EQ(imports.size(), 1);
    EXPECT_TRUE(Contents(window.filePath(imports[0])) == Contents(whole.Destination(Imports.Drive())));
}

INSTANTIATE_TEST_SUITE_P(, KilledShare, testing::Values("baidu", "quark"), [](const auto& test) { return test.param; });

}
