#pragma once

#include "base/Clock.h"
#include "base/Errors.h"

#include <functional>
#include <optional>

namespace Quillmere {

/// Whether the same may succeed as soon as the network is back or the other side has recovered: after a lost
/// connection, silence, a broken download, too many requests, or a server's own fault.
bool IsPassing(const Exception& failure);

/// What the user reads while long work waits for its next try, after a failure that is passing.
QString WaitingAfter(const Exception& failure);

/// Decides how long to keep trying when work is interrupted by lost connections:
///
///     each try brings something new                            until it is done
///     there is no network                                      10 minutes
///     each try hangs for 3 minutes                             8 tries, 26 minutes
///     each try takes 40 minutes, and ends at the same place    4 tries
///     a file server refuses, for example with 404              1 minute
class Patience
{
public:
    Patience() : Patience(SystemClock) {}
    /// `limit` is how long to go on without a network. With 0, the first failure ends the work.
    explicit Patience(const Clock& time, std::chrono::milliseconds limit = std::chrono::minutes(10))
        : m_time(&time), m_limit(limit)
    {
    }

    /// Says that something new has come, for example a whole item.
    void TellProgress();
    /// Says how far a try is, in bytes or items. When it had to bring the same again for long, a little more isn't new
    /// yet: a proxy may cut it each time.
    void TellProgress(qint64 position);

    /// Counts a try that has failed. Returns how long to wait before the next; nothing when it is time to give up.
    std::optional<std::chrono::milliseconds> PauseAfter(const Exception& failure);

    /// Repeats the work until it succeeds. Tries of earlier work don't count. `waiting` gets what the user can read
    /// during each pause. Throws the last failure, or that there is no way through.
    template <class Work>
    auto Repeat(const Work& work, const std::function<void(const QString& text)>& waiting, std::stop_token stop)
        -> decltype(work())
    {
        *this = Patience(*m_time, m_limit);
        for (;;) {
            const auto start = m_time->Uptime();
            std::chrono::milliseconds pause;
            try {
                return work();
            } catch (const Exception& failure) {
                m_since = m_since.value_or(start); // not all work tells how far it is
                const auto next = PauseAfter(failure);
                if (!next)
                    GiveUp(failure);
                pause = *next;
                waiting(WaitingAfter(failure));
            }
            m_time->Wait(pause, stop);
        }
    }

private:
    /// Throws what `Repeat` ends with. To be called where the failure is caught.
    [[noreturn]] void GiveUp(const Exception& failure) const;

    const Clock* m_time;
    std::chrono::milliseconds m_limit;
    std::chrono::milliseconds m_spent{};
    std::chrono::milliseconds m_pause{};
    qint64 m_farthest = 0;
    // Moments of this try, by the clock's uptime:
    std::optional<std::chrono::milliseconds> m_since; // since then it has brought nothing new
    std::chrono::milliseconds m_again{};              // the last at which it was no farther than others
};

}
