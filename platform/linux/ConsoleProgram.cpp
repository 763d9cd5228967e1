#include "platform/ConsoleProgram.h"

#include <csignal>
#include <thread>

#include <fcntl.h>
#include <unistd.h>

namespace Quillmere {

void SecureStandardStreams()
{
    std::signal(SIGPIPE, SIG_IGN);
    // Else the next file or connection that is opened would take the place of a missing one.
    int file = 0;
    do {
        file = ::open("/dev/null", O_RDONLY);
    } while (file >= 0 && file <= STDERR_FILENO);
    ::close(file);
}

void RequestStopOnSignals(std::stop_source stop)
{
    sigset_t heeded;
    sigemptyset(&heeded);
    for (const int signal : {SIGINT, SIGQUIT, SIGTERM, SIGHUP}) {
        struct sigaction current;
        sigaction(signal, nullptr, &current);
        if (current.sa_handler != SIG_IGN) // as under `nohup`
            sigaddset(&heeded, signal);
    }
    pthread_sigmask(SIG_BLOCK, &heeded, nullptr);
    std::thread([heeded, stop]() mutable {
        for (int signal = 0; sigwait(&heeded, &signal) == 0;)
            stop.request_stop();
    }).detach(); // waits until the program has ended
}

}
