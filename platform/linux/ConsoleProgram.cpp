#include "platform/ConsoleProgram.h"

#include <csignal>
#include <thread>

#include <fcntl.h>
#include <unistd.h>

namespace Quillmere {

namespace {

/// Returns when the user asks once more, or after ten seconds.
void AwaitSecondWish(const sigset_t& heeded)
{
    constexpr timespec now{.tv_sec = 0, .tv_nsec = 0}, patience{.tv_sec = 10, .tv_nsec = 0};
    std::this_thread::sleep_for(std::chrono::seconds(2)); // people press twice, and `timeout` sends twice
    while (sigtimedwait(&heeded, nullptr, &now) > 0) {
    }
    TEMP_FAILURE_RETRY(sigtimedwait(&heeded, nullptr, &patience)); // Ctrl+Z interrupts it
}

}

void SecureStandardStreams()
{
    std::signal(SIGPIPE, SIG_IGN);
    // Otherwise the next file or connection that is opened would take the place of a missing one.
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
    std::thread([heeded, stop, main = pthread_self()]() mutable {
        int signal = 0;
        sigwait(&heeded, &signal);
        if (signal == SIGINT)
            pthread_kill(main, signal); // for `EndByInterrupt`
        stop.request_stop();
        AwaitSecondWish(heeded); // by now only a disk holds the program up, and a slow one may finish
        pthread_sigmask(SIG_UNBLOCK, &heeded, nullptr);
        ::raise(signal);
    }).detach(); // lives until the program has ended
}

void EndByInterrupt()
{
    sigset_t interrupt;
    sigemptyset(&interrupt);
    sigaddset(&interrupt, SIGINT);
    const int terminal = ::open("/dev/tty", O_RDONLY | O_CLOEXEC); // fails where there is none
    const bool isInFront = ::tcgetpgrp(terminal) == ::getpgrp();
    ::close(terminal);
    if (isInFront)
        pthread_sigmask(SIG_UNBLOCK, &interrupt, nullptr);
}

}
