/*
 * Reads a descriptor byte by byte behind short polls, so that a stop is noticed while nothing
 * comes, and changes a terminal's settings for as long as a guard object lives.
 */
#include "platform/ConsoleInput.h"

#include "base/Errors.h"

#include <cerrno>

#include <poll.h>
#include <termios.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

void Check(ssize_t result)
{
    if (result < 0)
        ThrowSystemError(errno, "standard input");
}

/// Drops what was pasted along with a password: it isn't meant for the shell. A long paste comes in pieces.
void DropPasted(int file)
{
    pollfd source{file, POLLIN, 0};
    // Goes on until 100 ms pass without input; the count ends it when input never stops.
    for (int pieces = 0; pieces < 1000 && TEMP_FAILURE_RETRY(::poll(&source, 1, 100)) > 0; pieces++)
        ::tcflush(file, TCIFLUSH);
}

}

bool ConsoleInput::IsTerminal() const
{
    return ::isatty(m_file);
}

std::optional<char> ConsoleInput::Read(std::stop_token stop) const
{
    do {
        ThrowIfCancelled(stop);
    } while (!IsReady(20ms));
    char byte = 0;
    const ssize_t count = TEMP_FAILURE_RETRY(::read(m_file, &byte, 1));
    Check(count);
    return count == 0 ? std::nullopt : std::optional(byte);
}

bool ConsoleInput::IsReady(std::chrono::milliseconds limit) const
{
    pollfd source{m_file, POLLIN, 0};
    const int count = TEMP_FAILURE_RETRY(::poll(&source, 1, int(limit.count())));
    Check(count);
    // Also true at the end of input or after a hang-up, so that `read` gets to report it.
    return count > 0;
}

std::shared_ptr<void> ConsoleInput::HideTyping() const
{
    termios before;
    Check(::tcgetattr(m_file, &before));
    termios hidden = before;
    hidden.c_lflag &= ~tcflag_t(ECHO | ICANON | ISIG);
    hidden.c_cc[VMIN] = 1;
    hidden.c_cc[VTIME] = 0;
    Check(::tcsetattr(m_file, TCSANOW, &hidden));
    // The pointer is null, yet its deleter runs when the last copy goes. The result therefore
    // tests as false: callers just hold it.
    return {nullptr, [file = m_file, before](void*) {
                DropPasted(file);
                ::tcsetattr(file, TCSANOW, &before);
            }};
}

}
