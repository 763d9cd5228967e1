/*
 * Sends the text in pieces, each after a poll has found the descriptor ready, so that a reader
 * that has stalled can be given up at a stop.
 */
#include "platform/ConsoleOutput.h"

#include "base/Errors.h"

#include <algorithm>
#include <cerrno>
#include <climits>

#include <poll.h>
#include <unistd.h>

namespace Quillmere {

namespace {

constexpr int PollMilliseconds = 20;

bool IsWritable(int file)
{
    pollfd reader{file, POLLOUT, 0};
    // A failed poll counts as writable too, so that `write` reports the error.
    return TEMP_FAILURE_RETRY(::poll(&reader, 1, PollMilliseconds)) != 0;
}

}

void WriteToConsole(int file, const QByteArray& text, const std::stop_token& stop)
{
    for (qsizetype written = 0; written < text.size();) {
        while (!IsWritable(file))
            ThrowIfCancelled(stop);
        // A pipe that is writable takes so much without blocking.
        const size_t size = std::min<size_t>(text.size() - written, PIPE_BUF);
        const ssize_t count = TEMP_FAILURE_RETRY(::write(file, text.constData() + written, size));
        if (count < 0 && errno != EAGAIN)
            ThrowSystemError(errno, "standard output");
        // After EAGAIN the count is -1, taken as 0: the same piece is tried again.
        written += std::max<ssize_t>(count, 0);
    }
}

}
