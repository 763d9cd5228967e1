#include "launcher/Launcher.h"
#include "base/Text.h"
#include "platform/FileLock.h"
#include "platform/Processes.h"
#include "tests/base/FullDisk.h"
#include "tests/updates/Refusal.h"
#include "tests/updates/TestInstallation.h"

#include <gtest/gtest.h>

#include <QProcess>

#include <thread>

namespace Quillmere {

using namespace std::chrono_literals;

namespace {

/// A program that first notes its version and whether it replaces another one.
QByteArray Script(const QByteArray& rest)
{
    return "#!/bin/sh\necho \"$(basename $(dirname $0)) $TARVANE_UPDATE_RECOVERED\" >>log\n" + rest;
}

const QByteArray Confirm = "mv control/$TARVANE_LAUNCH_TOKEN control/$TARVANE_LAUNCH_TOKEN.ready\n";
/// Runs until the launcher has taken the confirmation, and ends with 3.
const QByteArray StayUntilTaken =
    "for i in $(seq 99); do sleep 0.1; [ -e control/$TARVANE_LAUNCH_TOKEN.ready ] || exit 3; done";
const QByteArray Old = Script(Confirm);

const QString TooLate = "Tarvane启动确认超时。不会强制结束程序；请检查窗口。若新版未完成启动，下次将恢复旧版。";

class LauncherRuns : public testing::Test, protected TestInstallation
{
protected:
    explicit LauncherRuns(const QByteArray& program = Old) : TestInstallation(program) {}

    int Launch(const QStringList& arguments = {}, std::chrono::milliseconds patience = 45s)
    {
        const Deployment deployment = Deployment::OfBuild();
        return Launcher({.Root = Root,
                         .Deployment = deployment,
                         .Show = [this](const QString& text, const QString&) { Shown += text; },
                         .Patience = patience})
            .Launch(arguments);
    }

    /// Asks for an update as the running version does before it ends.
    int Update(const Release& release, std::chrono::milliseconds patience = 45s)
    {
        constexpr auto nobody = "2147483647";
        return Launch({"--apply", nobody, "0", Stage(release)}, patience);
    }

    /// The versions that were started, and whether they were told of a failure.
    QByteArray Log() const
    {
        QByteArray log;
        Refusal([&] { log = ReadFile(Root + "/log"); });
        return log.trimmed().replace('\n', ", ");
    }

    QStringList Shown;
};

/// A new version, and what becomes of it.
struct NewVersion
{
    const char* Name;
    QByteArray Program;
    int ExitCode;
    bool Stays;
    bool IsWarnedOf = false;

    friend void PrintTo(const NewVersion& version, std::ostream* out) { *out << version.Name; }
};

class NewVersions : public LauncherRuns, public testing::WithParamInterface<NewVersion>
{};

}

TEST_P(NewVersions, StayOnlyWhenTheyHaveShownThatTheyWork)
{
    const NewVersion& version = GetParam();
    EXPECT_EQ(Update(MakeRelease(2, version.Program), version.IsWarnedOf ? 300ms : 45s), version.ExitCode);
    const bool hasStarted = version.Program.startsWith("#!");
    EXPECT_EQ(Log(), version.Stays ? "r2 0" : hasStarted ? "r2 0, r1 1" : "r1 1");
    EXPECT_EQ(Shown, version.IsWarnedOf ? QStringList(TooLate) : QStringList());
    const InstallationState after{.Current = 2, .Previous = 1, .HighestSequence = 2};
    const InstallationState before{.Current = 1, .HighestSequence = 2, .FailedSequence = 2};
    EXPECT_EQ(Files.Load(), version.Stays ? after : before);
    EXPECT_TRUE(QDir(Root + "/staging").isEmpty());
    EXPECT_EQ(Versions(), version.Stays ? QStringList({"r1", "r2"}) : QStringList("r1"));
    EXPECT_TRUE(QDir(Root + "/control").isEmpty());
}

INSTANTIATE_TEST_SUITE_P(
    , NewVersions,
    testing::Values(NewVersion{"UsedForAWhile", Script(Confirm + StayUntilTaken), 3, true},
                    NewVersion{"ClosedAtOnce", Script(Confirm), 0, true},
                    NewVersion{"Slow", Script("sleep 0.6\n" + Confirm + StayUntilTaken), 3, true, true},
                    NewVersion{"CrashesAtOnce", Script(Confirm + "kill -ABRT $$"), 0, false},
                    NewVersion{"NeverConfirms", Script(""), 0, false},
                    NewVersion{"ConfirmsWrongly", Script("echo x >control/$TARVANE_LAUNCH_TOKEN.ready"), 0, false},
                    NewVersion{"IsNoProgram", "x", 0, false}),
    [](const auto& test) { return test.param.Name; });

TEST_F(LauncherRuns, StartTheOldVersionWhenAnUpdateCantBeInstalled)
{
    const QString id = Stage(MakeRelease(2));
    ReplaceFile(Files.StagingDirectory(id) + "/package.zip", "x");
    EXPECT_EQ(Launch({"--apply", "2147483647", "0", id}), 0);
    EXPECT_EQ(Log(), "r1 1");
    EXPECT_TRUE(QDir(Root + "/staging").isEmpty()) << "the next start downloads it again";
    EXPECT_EQ(Launch(), 0);
    EXPECT_EQ(Log(), "r1 1, r1 0");
}

TEST_F(LauncherRuns, RollBackWhatNeverStartedOrWasDamaged)
{
    Files.Apply(Stage(MakeRelease(2, Old)), SystemClock.Now());
    EXPECT_EQ(Launch(), 0);
    EXPECT_EQ(Log(), "r1 1");

    EXPECT_EQ(Update(MakeRelease(3, Script(Confirm))), 0);
    ReplaceFile(Files.Program(3), "damaged");
    EXPECT_EQ(Launch(), 0);
    EXPECT_EQ(Log(), "r1 1, r3 0, r1 1");
    EXPECT_EQ(Files.Load(), (InstallationState{.Current = 1, .HighestSequence = 3, .FailedSequence = 3}));

    ReplaceFile(Files.Program(1), "damaged");
    EXPECT_EQ(Refusal([&] { Launch(); }), "已安装版本文件校验失败，请使用完整软件包恢复。");
}

TEST_F(LauncherRuns, OpenTheOldVersionOnAFullDiskAndRecordItLater)
{
    const QByteArray waiting = "#!/bin/sh\nwhile [ ! -e go ]; do sleep 0.05; done; exit 12";
    MakeRelease(2, waiting).Install({}, Root + "/other");
    QDir().rename(Root + "/other/versions/r2", Files.VersionDirectory(2));
    Files.Save({.Current = 2, .HighestSequence = 2});
    const InstallationState pending = Files.Apply(Stage(MakeRelease(3)), SystemClock.Now());

    std::optional<FullDisk> disk;
    disk.emplace();
    QFile::link("/", Root + "/go");
    EXPECT_EQ(Launch(), 12);
    EXPECT_EQ(Files.Load(), pending);
    QFile::remove(Root + "/go");

    const std::jthread user([&] {
        std::this_thread::sleep_for(200ms);
        disk.reset();
        while (Files.Load() == pending)
            std::this_thread::sleep_for(5ms);
        QFile::link("/", Root + "/go");
    });
    EXPECT_EQ(Launch(), 12);
    EXPECT_EQ(Files.Load(), (InstallationState{.Current = 2, .HighestSequence = 3, .FailedSequence = 3}));
}

TEST_F(LauncherRuns, LeaveARunningProgramAlone)
{
    const FileLock other(Files.LauncherLock());
    EXPECT_EQ(Launch(), 0);
    EXPECT_EQ(Shown, QStringList("Tarvane已在运行，请查看任务栏或系统托盘。"));
    EXPECT_EQ(Log(), "");
}

TEST_F(LauncherRuns, TakeOnlyTheirOwnArguments)
{
    const QString id(32, 'a');
    for (const QStringList& arguments : {QStringList("--apply"),
                                         {"--apply", "1", "2"},
                                         {"--apply", "1", "2", id, "x"},
                                         {"--Apply", "1", "2", id},
                                         {"--apply", "x", "2", id},
                                         {"--apply", "1", "", id},
                                         {"--apply", "1", "2", GuidText(QUuid(id))}})
        EXPECT_EQ(Refusal([&] { Launch(arguments); }), "更新启动参数无效。") << arguments.join(' ').toStdString();
}

namespace {

/// The program is a binary, so that its process tells where it lies.
class RunningVersions : public LauncherRuns
{
protected:
    RunningVersions() : LauncherRuns(ReadFile("/bin/sleep")) {}

    /// Asks for an update in the name of a program that runs for a while.
    QString RefusalFor(const QString& program, qint64 shift, std::chrono::milliseconds patience = 45s)
    {
        QProcess running;
        running.start(program, {"0.3"});
        running.waitForStarted();
        const qint64 process = running.processId();
        const QStringList request{"--apply", QString::number(process), QString::number(*StartTimeOf(process) + shift),
                                  Stage(MakeRelease(2, Script(Confirm)))};
        const QString refusal = Refusal([&] { Launch(request, patience); });
        running.waitForFinished();
        return refusal;
    }
};

}

TEST_F(RunningVersions, AreWaitedForBeforeTheirUpdate)
{
    const QString stranger = "发起更新的程序身份不匹配。";
    EXPECT_EQ(RefusalFor("/bin/sleep", 0), stranger);
    EXPECT_EQ(RefusalFor(Files.Program(1), 1), stranger);
    EXPECT_EQ(RefusalFor(Files.Program(1), 0, 50ms), "Tarvane仍在运行，更新已取消。请先完成当前工作。");
    EXPECT_EQ(Log(), "");
    EXPECT_EQ(RefusalFor(Files.Program(1), 0), "");
    EXPECT_EQ(Log(), "r2 0");
}

}
