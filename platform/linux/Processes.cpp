/*
 * Looks up other processes by number, starts a child and learns how it ended, and runs work in a
 * forked copy of this program. Start time and program come from /proc, while `ProcessWatch` waits
 * on a handle that it holds until it is destroyed. `ChildProcess` puts both of its questions
 * through `AskForEnd`, which keeps the answer.
 */
#include "platform/Processes.h"

#include "base/Errors.h"
#include "platform/CoreFiles.h"

#include <QFile>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <vector>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Quillmere {

namespace {

QString Folder(qint64 process)
{
    return "/proc/" + QString::number(process);
}

// Returns -1 when the process has gone, which `EndsWithin` takes for an end. The handle means this
// process even if its number is used again.
int Open(qint64 process)
{
    const auto handle = int(::syscall(SYS_pidfd_open, pid_t(process), 0));
    if (handle < 0 && errno != ESRCH && errno != EINVAL) // none has the number 0
        ThrowSystemError(errno, Folder(process));
    return handle;
}

/// This program's environment with these variables added or replaced, in the system's form.
std::vector<QByteArray> Environment(const std::map<QByteArray, QByteArray>& variables)
{
    std::vector<QByteArray> result;
    for (char** variable = environ; *variable; variable++) {
        const QByteArray own = *variable;
        // "PATH=/bin" is cut to "PATH". Without a '=', the index -1 becomes 0, as `first` can't
        // take a negative length.
        if (!variables.contains(own.first(std::max<qsizetype>(0, own.indexOf('=')))))
            result.push_back(own);
    }
    for (const auto& [name, value] : variables)
        result.push_back(name + '=' + value);
    return result;
}

}

std::optional<qint64> StartTimeOf(qint64 process)
{
    QFile file(Folder(process) + "/stat");
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const QByteArray status = file.readAll();
    const QList<QByteArray> fields =
        status.sliced(status.lastIndexOf(')') + 1).split(' '); // the name can hold anything
    // The rest begins with a space, so index 0 is empty and index 1 is the system's third field.
    // Its 22nd, the start time, is thus at 20.
    constexpr qsizetype startTime = 20;
    return fields.size() > startTime ? std::optional(fields[startTime].toLongLong()) : std::nullopt;
}

QString ProgramOf(qint64 process)
{
    return QFile::symLinkTarget(Folder(process) + "/exe");
}

ProcessWatch::ProcessWatch(qint64 process) : m_handle(Open(process)) {}

ProcessWatch::~ProcessWatch()
{
    if (m_handle >= 0)
        ::close(m_handle);
}

bool ProcessWatch::EndsWithin(std::chrono::milliseconds limit) const
{
    pollfd process{m_handle, POLLIN, 0};
    return m_handle < 0 || TEMP_FAILURE_RETRY(::poll(&process, 1, int(limit.count()))) > 0;
}

ChildProcess::ChildProcess(const QString& program, const QString& folder,
                           const std::map<QByteArray, QByteArray>& variables)
{
    std::signal(SIGCHLD, SIG_DFL); // if this program was started with it ignored, no exit code would come
    QByteArray path = QFile::encodeName(program);
    std::vector<QByteArray> environment = Environment(variables);
    std::vector<char*> addresses;
    // By reference, as the addresses must point into `environment` itself, which outlives the call
    // below.
    for (QByteArray& variable : environment)
        addresses.push_back(variable.data());
    addresses.push_back(nullptr);
    char* const arguments[] = {path.data(), nullptr};

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addchdir_np(&actions, QFile::encodeName(folder));
    const int error = ::posix_spawn(&m_process, path, &actions, nullptr, arguments, addresses.data());
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0)
        ThrowSystemError(error, program);
}

std::optional<int> ChildProcess::ExitCode()
{
    return AskForEnd(WNOHANG);
}

int ChildProcess::WaitForEnd()
{
    return *AskForEnd(0);
}

// The system tells of an end only once, so the code is kept. With WNOHANG, nothing is returned
// while the child runs; with 0, a value always comes, which `WaitForEnd` relies on. Signal 9 gives
// 128 + 9 = 137.
std::optional<int> ChildProcess::AskForEnd(int options)
{
    int status = 0;
    const pid_t ended = m_exitCode ? 0 : TEMP_FAILURE_RETRY(::waitpid(m_process, &status, options));
    if (ended < 0)
        m_exitCode = EXIT_FAILURE;
    else if (ended > 0)
        m_exitCode = WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
    return m_exitCode;
}

void RunApart(const std::function<void()>& work)
{
    if (::fork() != 0)
        return;
    try {
        // The copy lets go of the parent's input, output and open files, or it would hold pipes
        // open that others wait on.
        const int nothing = ::open("/dev/null", O_RDWR);
        ::dup2(nothing, STDIN_FILENO);
        ::dup2(nothing, STDOUT_FILENO);
        ::close_range(STDERR_FILENO + 1, ~0U, 0);
        ForbidCoreFiles();
        work();
    } catch (...) { // this end is nobody's loss
    }
    ::_exit(0);
}

}
