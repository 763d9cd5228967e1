/*
 * Thins out progress calls by time.
 */
#include "core/service/DownloadProgress.h"

using namespace std::chrono_literals;

namespace Quillmere {

DownloadProgress Sparse(const DownloadProgress& receiver, qint64 size, const Clock& clock)
{
    if (!receiver)
        return [](qint64) {};
    // The clock is captured by reference and must outlive the returned function. A value equal to
    // `size` passes however soon it comes.
    return [receiver, size, &clock, next = 0ms](qint64 bytes) mutable {
        const auto now = clock.Uptime();
        if (now < next && bytes != size)
            return;
        next = now + 100ms;
        receiver(bytes);
    };
}

}
