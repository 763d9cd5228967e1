#include "launcher/Launcher.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "launcher/StartProof.h"
#include "platform/FileLock.h"
#include "platform/Processes.h"
#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"

#include <cstdio>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr int LockRetries = 100; // the launcher that started the old version ends soon after it
constexpr std::chrono::milliseconds Pause = 100ms;
constexpr std::chrono::milliseconds LongPause = 500ms; // on a full disk

/// Tries something whose failure must neither keep a version from opening nor end the launcher while one runs.
template <std::invocable Action>
bool Manages(Action action, bool isRepeated = false)
{
    try {
        action();
        return true;
    } catch (const std::exception& error) {
        if (!isRepeated)
            std::fprintf(stderr, "Tarvane: %s\n", error.what());
        return false;
    }
}

}

/// A running version's request for an update.
struct Launcher::Request
{
    qint64 Process;
    qint64 StartTime;
    QString UpdateId;
};

Launcher::Launcher(const Setup& setup) : m_setup(setup), m_installation(setup.Root, setup.Deployment) {}

int Launcher::Launch(const QStringList& arguments)
{
    Require(!m_setup.Deployment.UpdateKey.isEmpty(), "此启动器尚未配置正式发布公钥。");
    const std::optional<Request> request = Parse(arguments);
    if (request)
        AwaitRequester(*request);
    const std::optional<FileLock> lock = TakeLock(request ? LockRetries : 0);
    if (!lock) {
        m_setup.Show("Tarvane已在运行，请查看任务栏或系统托盘。", "Tarvane已在运行");
        return 0;
    }
    Recover();
    if (request)
        Apply(request->UpdateId);
    VerifyOrRollBack();
    return Run();
}

std::optional<Launcher::Request> Launcher::Parse(const QStringList& arguments)
{
    if (arguments.isEmpty())
        return {};
    bool isProcess = false, isTime = false;
    const Request request{.Process = arguments.value(1).toInt(&isProcess),
                          .StartTime = arguments.value(2).toLongLong(&isTime),
                          .UpdateId = arguments.value(3)};
    Require(arguments.size() == 4 && arguments[0] == "--apply" && isProcess && isTime && IsPlainGuid(request.UpdateId),
            "更新启动参数无效。");
    return request;
}

/// Waits for the end of the program that asks for an update. If it still runs, it must be the current version.
void Launcher::AwaitRequester(const Request& request) const
{
    const ProcessWatch requester(request.Process); // first: from now on no other process can take its place
    const QString program = ProgramOf(request.Process);
    const bool isEnding = program.isEmpty(); // it has no file any more, some time before its end can be seen
    const bool isCurrent = StartTimeOf(request.Process) == request.StartTime &&
                           (isEnding || program == m_installation.Program(m_installation.Load().Current));
    if (requester.EndsWithin(0ms))
        return;
    Require(isCurrent, "发起更新的程序身份不匹配。");
    if (!requester.EndsWithin(m_setup.Patience))
        throw Exception::ForUser(ErrorKind::Io, "Tarvane仍在运行，更新已取消。请先完成当前工作。");
}

/// Takes the lock that only one launcher can have. Returns nothing when another has it and no retries are wanted.
std::optional<FileLock> Launcher::TakeLock(int retries) const
{
    for (int retry = 0;; retry++) {
        try {
            return FileLock(m_installation.LauncherLock());
        } catch (const Exception& error) {
            if (error.Kind() == ErrorKind::AccessDenied)
                throw Exception::ForUser(ErrorKind::AccessDenied,
                                         "安装目录属于其他用户。请将完整软件包安装到自己的文件夹。");
            if (error.Kind() != ErrorKind::InUse)
                throw;
        }
        if (retries == 0)
            return {};
        if (retry == retries)
            throw Exception::ForUser(ErrorKind::Io, "Tarvane尚未释放安装目录，更新已取消。");
        SystemClock.Wait(Pause, {});
    }
}

void Launcher::Recover()
{
    m_state = m_installation.Load();
    m_isRecorded = true;
    if (m_state.Pending)
        RollBack();
}

/// Goes back to the previous version, which opens even when a full disk keeps this from being recorded.
void Launcher::RollBack()
{
    m_state = m_installation.RolledBack(m_state);
    m_isFallback = true;
    m_isRecorded = Manages([&] { m_installation.Save(m_state); });
}

void Launcher::RecordLater()
{
    m_isRecorded = m_isRecorded || Manages([&] { m_installation.Save(m_state); }, true);
}

void Launcher::Apply(const QString& updateId)
{
    const bool isInstalled = Manages([&] { m_state = m_installation.Apply(updateId, SystemClock.Now()); });
    if (!isInstalled) {
        // The next start downloads it again. It may hold the disk's last bytes.
        Manages([&] { UpdateFiles::DeleteOwnedTree(m_installation.StagingDirectory(updateId.toLower())); });
        Recover();
    }
    m_isRecorded = m_isRecorded || isInstalled;
    m_isFallback = !isInstalled;
}

void Launcher::VerifyOrRollBack()
{
    try {
        m_installation.VerifyVersion(m_state.Current);
    } catch (const std::exception&) {
        if (!m_state.Previous)
            throw;
        RollBack();
    }
}

int Launcher::Run()
{
    if (!m_state.Pending)
        return RunVersion();
    int exitCode = 0;
    Manages([&] { exitCode = RunVersion(); });
    if (!m_state.Pending)
        return exitCode;
    RollBack();
    return RunVersion();
}

int Launcher::RunVersion()
{
    m_installation.VerifyVersion(m_state.Current);
    const StartToken token(m_setup.Root, QUuid::createUuid().toString(QUuid::Id128));
    StartProof proof(token);
    Manages([&] { token.Prepare(); });
    ChildProcess program(
        m_installation.Program(m_state.Current), m_setup.Root, // no file may be left in the version's own folder
        {{"TARVANE_LAUNCH_TOKEN", token.Text().toLatin1()}, {"TARVANE_UPDATE_RECOVERED", m_isFallback ? "1" : "0"}});
    return StayWith(program, proof);
}

/// Waits for the program's end, which it never forces.
int Launcher::StayWith(ChildProcess& program, StartProof& proof)
{
    const std::chrono::milliseconds limit = SystemClock.Uptime() + m_setup.Patience;
    bool hasWarned = false;
    while (true) {
        const std::optional<int> exitCode = program.ExitCode();
        const bool isProven = proof.IsGiven(exitCode);
        if (isProven && m_state.Pending)
            Confirm();
        RecordLater();
        if (isProven && m_isRecorded) {
            Manages([&] { m_installation.CleanupConfirmed(m_state.Current, SystemClock.Now()); });
            return program.WaitForEnd();
        }
        if (exitCode)
            return *exitCode;
        if (!isProven && !hasWarned && SystemClock.Uptime() > limit) {
            m_setup.Show("Tarvane启动确认超时。不会强制结束程序；请检查窗口。若新版未完成启动，下次将恢复旧版。",
                         "Tarvane");
            hasWarned = true;
        }
        SystemClock.Wait(m_isRecorded ? Pause : LongPause, {});
    }
}

void Launcher::Confirm()
{
    m_state.Pending = false;
    m_isRecorded = Manages([&] { m_installation.Confirm(m_state); });
}

}
