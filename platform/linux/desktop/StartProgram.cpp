#include "platform/linux/desktop/StartProgram.h"

#include "base/Errors.h"
#include "platform/CoreFiles.h"

#include <QFile>

#include <cerrno>
#include <chrono>
#include <csignal>
#include <future>
#include <thread>

#include <spawn.h>
#include <sys/wait.h>

namespace Quillmere {

namespace {

/// The longest that a program takes if it only hands over to another. One that runs longer does the work itself.
constexpr std::chrono::seconds HandOver(3);

/// Starts a program in a session of its own, so that it outlives this one's terminal. The new program inherits neither
/// an ignored SIGPIPE nor this one's own limit for core files.
int Spawn(pid_t& process, const QStringList& command)
{
    QByteArrayList words;
    std::vector<char*> arguments;
    for (const QString& word : command)
        words += QFile::encodeName(word);
    for (QByteArray& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);

    sigset_t pipe;
    sigemptyset(&pipe);
    sigaddset(&pipe, SIGPIPE);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setsigdefault(&attributes, &pipe);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGDEF);
    AllowCoreFiles();
    const int error = ::posix_spawnp(&process, arguments[0], nullptr, &attributes, arguments.data(), environ);
    ForbidCoreFiles();
    posix_spawnattr_destroy(&attributes);
    return error;
}

}

bool StartProgram(const QStringList& command)
{
    pid_t process;
    const int error = Spawn(process, command);
    if (error == ENOENT)
        return false;
    if (error != 0)
        ThrowSystemError(error, command.first());

    std::promise<int> end;
    std::future<int> status = end.get_future();
    std::thread([process, end = std::move(end)]() mutable {
        int code = 0;
        TEMP_FAILURE_RETRY(::waitpid(process, &code, 0));
        end.set_value(code);
    }).detach();
    if (status.wait_for(HandOver) == std::future_status::ready && status.get() != 0)
        throw Exception(ErrorKind::System, command.first() + " failed");
    return true;
}

}
