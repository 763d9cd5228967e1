/*
 * Runs the built command line program as a child process and checks what its user or a script
 * would notice: exit codes, output, files left behind and the state of the terminal. The fixture
 * gives each test a fresh home and working folder, so several runs in one test share a login. A
 * test starts the program, waits for a sign that it has come far enough, acts on it by signal or
 * key, and calls End to collect the exit code, Output and Errors. The sample service lives in the
 * test's own process, where its catalogue can be read and faults can be set.
 */
#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"
#include "base/Version.h"
#include "sampleservice/SampleService.h"
#include "tests/e2e/TlsServer.h"
#include "tests/platform/HangingDrive.h"

#include <QDir>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <csignal>

#include <pty.h>
#include <termios.h>
#include <unistd.h>
#include <utmp.h>

namespace Quillmere {

using namespace std::chrono_literals;

namespace {

/// Starts the real program. It reaches the sample service through TLS on loopback.
class CliProgram : public testing::Test
{
public:
    CliProgram()
    {
        // Comes before the environment is copied below, because the child gets that copy and no
        // later change.
        m_server.SetEnvironment();
        m_process.setWorkingDirectory(Folder.path());
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.remove("TARVANE_SAMPLE_SERVICE");
        environment.insert("XDG_DATA_HOME", Home.filePath("data"));
        environment.insert("XDG_STATE_HOME", Home.filePath("state"));
        m_process.setProcessEnvironment(environment);
        m_process.setChildProcessModifier([] { ::setsid(); }); // without the terminal of who runs the tests
    }

    QProcess& Start(const QString& line)
    {
        // Splits at each single space, so an argument can't hold a space, and two spaces in a row
        // would pass an empty one.
        m_process.start(CLI_PROGRAM, line.split(' '));
        EXPECT_TRUE(m_process.waitForStarted());
        return m_process;
    }

    /// Starts the program at a terminal instead of pipes.
    QProcess& StartAt(int terminal, const QString& line)
    {
        // Replaces the modifier set in the constructor. login_tty starts a session as well, makes
        // the terminal its controlling one and puts it in place of the three standard streams, so
        // Output and Errors don't receive what is written there.
        m_process.setChildProcessModifier([=] { login_tty(terminal); });
        return Start(line);
    }

    /// Starts a shell at a terminal. In the script, "$0" is the program.
    QProcess& StartScript(int terminal, const QString& script)
    {
        m_process.setChildProcessModifier([=] { login_tty(terminal); });
        m_process.start("bash", {"-c", script, CLI_PROGRAM});
        return m_process;
    }

    /// Returns when the first 1000 bytes of a file have come.
    void AwaitDownload()
    {
        const auto hasBegun = [&] {
            const QStringList names = Names();
            // Takes the first entry of the working folder for the download's own, so the folder
            // must be empty before. The size is exact: the service has to stop after 1000 bytes,
            // as the callers arrange by FailNext.
            return !names.isEmpty() && QFileInfo(Folder.filePath(names[0] + "/content.part")).size() == 1000;
        };
        // The wait of 1 ms paces the loop and also ends it when the program finishes without
        // having got that far.
        while (!hasBegun() && !m_process.waitForFinished(1)) {
        }
    }

    /// Returns the exit code.
    int End()
    {
        // False after Qt's default of 30 seconds, and also when an earlier wait has already seen
        // the process finish.
        EXPECT_TRUE(m_process.waitForFinished());
        // A program killed by a signal fails here, so a 130 from End means that it handled the
        // signal and exited by itself.
        EXPECT_EQ(m_process.exitStatus(), QProcess::NormalExit);
        Output = m_process.readAllStandardOutput();
        Errors = m_process.readAllStandardError();
        return m_process.exitCode();
    }

    int Run(const QString& line, const QByteArray& input = {})
    {
        Start(line).write(input);
        // Gives the program the end of its input; without it, a read to the end would go on
        // waiting.
        m_process.closeWriteChannel();
        return End();
    }

    QStringList Names() const
    {
        // Hidden entries count too, so a leftover whose name begins with a dot is also found.
        return QDir(Folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }

    // Declared before m_server, whose initializer connects to it.
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(Deployment::OfBuild());
    const QTemporaryDir Folder; // the program's working folder
    const QTemporaryDir Home;
    QByteArray Output;
    QByteArray Errors;

private:
    const TlsServer m_server{Service->Connect(1h), {"library.tarvane.test", "*.files.tarvane.test"}};
    QProcess m_process;
};

/// Whether the program takes care of signals by now. Before that, they do to it what they do to any.
bool HeedsSignals(const QProcess& process)
{
    const QByteArray status = ReadFile("/proc/" + QString::number(process.processId()) + "/status");
    // The line reads like "SigBlk:", a tab and a hexadecimal mask, in which signal n has bit n -
    // 1. SIGTERM is 15, so a mask of 0000000000004000 has it blocked.
    const QByteArray blocked = status.sliced(status.indexOf("SigBlk:")).split('\n')[0].split('\t')[1];
    return blocked.toULongLong(nullptr, 16) & (1 << (SIGTERM - 1));
}

}

TEST_F(CliProgram, TellsAboutItself)
{
    for (const char* line : {"help", "help search", "search --help", "download x -h"}) {
        EXPECT_EQ(Run(line), 0);
        EXPECT_TRUE(Output.startsWith("Tarvane命令行\n\n用法  tarvane-cli")) << line;
        EXPECT_TRUE(Output.endsWith("130 取消\n")) << line;
    }
    EXPECT_EQ(Run("--version"), 0);
    EXPECT_EQ(Output, QByteArray(ProgramVersion) + "\n");
    EXPECT_EQ(Run("--version --json"), 2);
    EXPECT_EQ(Output, "");
    EXPECT_TRUE(QDir(Home.path()).isEmpty()) << "nothing is stored";
}

TEST_F(CliProgram, DoesADaysWorkInSeparateRuns)
{
    EXPECT_EQ(Run("auth whoami"), 3);
    EXPECT_EQ(Run("auth login a@b.cn --password-stdin", "secret123\n"), 0) << Errors.constData();
    EXPECT_EQ(Run("auth whoami"), 0);
    EXPECT_TRUE(Output.contains("a@b.cn"));

    const DocumentDetail& document = Service->Catalogue().Documents()[2];
    // This document costs no coupons, so the download below needs no confirmation.
    EXPECT_EQ(Run("download " + GuidText(document.Id) + " --quote"), 0);
    EXPECT_TRUE(Output.contains(R"("coupon_cost":0)"));
    EXPECT_EQ(Run("download " + GuidText(document.Id) + " --out 规范.pdf"), 0) << Errors.constData();
    EXPECT_EQ(Digest::Of(Digest::Sha256, ReadFile(Folder.filePath("规范.pdf"))).toHex(),
              document.Versions[0].Sha256.toLatin1());

    // The purchase is sent twice with this one request id and must give the same order, which is
    // then listed once. The refund uses the same id and must still go through as a command of its
    // own.
    const QString confirmed = " --yes --request-id 67c8770b-44f1-410a-ab9a-f9b5446f13ee";
    const QString buy = "membership buy monthly --pay coupon --expect-days 30 --expect-coupon-price 12" + confirmed;
    EXPECT_EQ(Run(buy), 0) << Errors.constData();
    const QByteArray order = Output;
    EXPECT_EQ(Run(buy), 0);
    EXPECT_EQ(Output, order);
    EXPECT_EQ(Run("orders list"), 0);
    EXPECT_EQ(Output.count(R"("package_id")"), 1);
    // The order id is the 36 characters from offset 7 on, which relies on its being the first
    // field of the output.
    EXPECT_EQ(Run("orders refund " + order.sliced(7, 36) + " --reason 买错" + confirmed), 0) << Errors.constData();
    EXPECT_EQ(Run("auth logout"), 0);
    EXPECT_EQ(Run("orders list"), 3);
}

TEST_F(CliProgram, StopsAStalledDownloadAtOnceAndLeavesNothing)
{
    Run("auth login a@b.cn --password-stdin", "secret123\n");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "/file/", .After = 1000});
    QProcess& process = Start("download " + GuidText(Service->Catalogue().Documents()[2].Id) + " --out a.pdf");
    AwaitDownload();
    QElapsedTimer time;
    time.start();
    ::kill(pid_t(process.processId()), SIGINT);
    EXPECT_EQ(End(), 130);
    EXPECT_LT(time.elapsed(), 300);
    EXPECT_TRUE(Errors.contains("CANCELED"));
    EXPECT_EQ(Names(), QStringList());
}

TEST_F(CliProgram, EndsWhateverItsDiskDoes)
{
    Run("auth login a@b.cn --password-stdin", "secret123\n");
    const QString folder = Folder.filePath("drive");
    MakeFolder(folder);
    const HangingDrive drive(folder);
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    QProcess& process =
        Start("download " + GuidText(Service->Catalogue().Documents()[2].Id) + " --out " + folder + "/a.pdf");
    while (!HeedsSignals(process) && !process.waitForFinished(1)) {
    }
    process.terminate();
    // The first signal must leave the program waiting on its disk for at least 2.5 seconds; the
    // second must end it regardless.
    EXPECT_FALSE(process.waitForFinished(2500)) << "it may only be slow";
    process.terminate();
    EXPECT_TRUE(process.waitForFinished(5000)) << "the user doesn't want to wait for it";
}

TEST_F(CliProgram, EndsTheLoopAroundItByCtrlC)
{
    Run("auth login a@b.cn --password-stdin", "secret123\n");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "/file/", .After = 1000});
    int keys = -1, terminal = -1;
    ASSERT_EQ(openpty(&keys, &terminal, nullptr, nullptr, nullptr), 0);
    const QString document = GuidText(Service->Catalogue().Documents()[2].Id);
    QProcess& shell =
        StartScript(terminal, "for i in 1 2 3; do \"$0\" download " + document + " --out $i.pdf 2>/dev/null; done");
    AwaitDownload();
    // The terminal turns this byte into SIGINT for its foreground process group, so the shell gets
    // it as well as the program. A loop that went on would leave a further download in the folder.
    EXPECT_EQ(::write(keys, "\x03", 1), 1);
    EXPECT_TRUE(shell.waitForFinished());
    EXPECT_EQ(Names(), QStringList()) << "the next would have paid again";
    ::close(keys);
    ::close(terminal);
}

TEST_F(CliProgram, GivesTheTerminalBackHoweverThePromptEnds)
{
    int keys = -1, terminal = -1;
    ASSERT_EQ(openpty(&keys, &terminal, nullptr, nullptr, nullptr), 0);
    const auto echoes = [&] {
        termios settings;
        tcgetattr(terminal, &settings);
        return bool(settings.c_lflag & ECHO);
    };
    const auto promptEndedBy = [&](auto end) {
        QProcess& process = StartAt(terminal, "auth login a@b.cn");
        // Echo going off is the sign that the password prompt is open. Keys sent earlier could be
        // handled before the prompt has set up the terminal.
        while (echoes() && !process.waitForFinished(1)) {
        }
        end(process);
        const int code = End();
        EXPECT_TRUE(echoes());
        return code;
    };
    EXPECT_EQ(promptEndedBy([&](QProcess&) { EXPECT_EQ(::write(keys, "secret123\r", 10), 10); }), 0);
    EXPECT_EQ(promptEndedBy([&](QProcess&) { EXPECT_EQ(::write(keys, "abc\x03", 4), 4); }), 130);
    // The exit code is that of Ctrl+C, although this signal comes from outside the terminal.
    EXPECT_EQ(promptEndedBy([&](QProcess& process) { process.terminate(); }), 130);
    ::close(keys);
    ::close(terminal);
}

TEST_F(CliProgram, ReportsAnOutputThatIsClosed)
{
    for (const char* output : {">&-", ">/dev/full", "| true"}) {
        QProcess shell;
        // The sleep lets "true" exit first, so that the program writes to a pipe without a reader.
        // With pipefail the program's exit code counts instead of the 0 of "true".
        const QString script = QString("set -o pipefail; { sleep 0.2; \"$0\" --help; } %1").arg(output);
        shell.start("bash", {"-c", script, CLI_PROGRAM});
        EXPECT_TRUE(shell.waitForFinished());
        EXPECT_EQ(shell.exitCode(), 6) << output;
    }
}

}
