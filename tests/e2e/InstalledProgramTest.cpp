#include "base/Clock.h"
#include "base/Errors.h"
#include "platform/Processes.h"
#include "tests/updates/ReleaseKey.h"
#include "tools/release/Release.h"
#include "updates/UpdateInstallation.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

#include <csignal>

namespace Quillmere {

using namespace std::chrono_literals;

namespace {

/// The real programs in an installation of their own, on the sample service.
class InstalledProgram : public testing::Test
{
protected:
    InstalledProgram()
    {
        m_environment.insert("TARVANE_SAMPLE_SERVICE", "1");
        m_environment.insert("XDG_DATA_HOME", m_data.path());
        MakeRelease(1).Install(ReadProgram(INSTALLABLE_PROGRAMS "/Tarvane"), Root);
    }

    /// The launcher and what it has started run on when a test fails.
    ~InstalledProgram() override
    {
        for (const qint64 process : FindAll(Root))
            ::kill(pid_t(process), SIGKILL);
    }

    static Release MakeRelease(qint64 sequence)
    {
        std::vector<ZipFile> files = ReadProgram(INSTALLABLE_PROGRAMS "/Quillmere");
        files.push_back({"THIRD-PARTY-NOTICES.txt", "notices"});
        return Release(files, {.Sequence = sequence, .Version = "1.0", .IssuedAt = SystemClock.Now()}, ReleaseKey(),
                       Deployment::OfBuild());
    }
    void Publish(qint64 sequence) const
    {
        MakeRelease(sequence).Publish(m_data.filePath("Quillmere-sample/sample-service"));
    }

    std::unique_ptr<QProcess> Start(const QString& program) const
    {
        auto process = std::make_unique<QProcess>();
        process->setProcessEnvironment(m_environment);
        process->setProcessChannelMode(QProcess::ForwardedErrorChannel);
        process->start(program);
        return process;
    }

    /// The processes of this program, or of those in this folder.
    static std::vector<qint64> FindAll(const QString& path)
    {
        std::vector<qint64> found;
        for (const QString& id : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
            if (ProgramOf(id.toLongLong()).startsWith(path))
                found.push_back(id.toLongLong());
        }
        return found;
    }

    /// Waits for a process of this program.
    static qint64 Find(const QString& program)
    {
        for (const QDeadlineTimer limit(60s); !limit.hasExpired();) {
            if (const std::vector<qint64> found = FindAll(program); !found.empty())
                return found.front();
            QThread::msleep(5);
        }
        throw Exception(ErrorKind::NotFound, program + " doesn't run"); // there is no process to go on with
    }

    /// Ends the program as the end of a session does.
    static void End(qint64 process)
    {
        const ProcessWatch watch(process);
        ::kill(pid_t(process), SIGTERM);
        EXPECT_TRUE(watch.EndsWithin(30s));
    }

    const QTemporaryDir Folder;
    const QString Root = QDir(Folder.path()).canonicalPath();
    UpdateInstallation Files{Root, Deployment::OfBuild()};

private:
    const QTemporaryDir m_data;
    QProcessEnvironment m_environment = QProcessEnvironment::systemEnvironment();
};

}

TEST_F(InstalledProgram, GoesThroughItsLauncherAndUpdatesItself)
{
    Publish(2);
    const auto first = Start(Files.Program(1)); // leaves it to the launcher
    const qint64 updated = Find(Files.Program(2));
    const ProcessWatch launcher(Find(Root + "/Tarvane"));
    for (int i = 0; i < 2000 && Files.Load().Pending; i++)
        QThread::msleep(5);
    EXPECT_EQ(Files.Load(), (InstallationState{.Current = 2, .Previous = 1, .HighestSequence = 2}));
    End(updated);
    EXPECT_TRUE(launcher.EndsWithin(30s));
    EXPECT_TRUE(first->waitForFinished());
}

}
