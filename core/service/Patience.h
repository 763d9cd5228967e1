#pragma once

#include "base/Clock.h"
#include "base/Errors.h"

#include <functional>
#include <optional>

namespace Quillmere {

/// Whether the same may succeed as soon as the network is back or the other side has recovered: after a lost
/// connection, silence, a broken download, haste, or a server's own fault.
bool IsPassing(const Exception& failure);

/// How the user reads that long work waits for the next try, after a failure that is passing.
QString WaitingAfter(const Exception& failure);

/// For work that lasts long, and that a lost connection must not end. It has ten minutes to spend on tries that fail;
/// whatever is new gives all of them back. Each costs the pause after it, which grows to a minute, and a third of the
/// time in which it was at work and brought nothing new, up to a third of all. One that is refused costs a seventh
/// more.
class Patience
{
public:
    Patience() : Patience(SystemClock) {}
    /// With a `limit` of 0, the first failure ends the work.
    explicit Patience(const Clock& time, std::chrono::milliseconds limit = std::chrono::minutes(10))
        : m_time(&time), m_limit(limit)
    {
    }

    /// An item has come.
    void TellProgress();
    /// A try is at work: how far, in bytes or items. When it had to bring the same again for long, a little more isn't
    /// new yet: a proxy may cut it each time.
    void TellProgress(qint64 position);

    /// A try has failed: how long to wait before the next. Nothing when only the user can help.
    std::optional<std::chrono::milliseconds> PauseAfter(const Exception& failure);

    /// Does the work, one item, until it succeeds. `waiting` hears before each pause what the user can read. Throws the
    /// last failure, or that there is no way through.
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
    /// To be called where the failure is caught.
    [[noreturn]] void GiveUp(const Exception& failure) const;

    const Clock* m_time;
    std::chrono::milliseconds m_limit;
    std::chrono::milliseconds m_spent{};
    std::chrono::milliseconds m_pause{};
    qint64 m_farthest = 0;
    // In this try, by the clock's uptime:
    std::optional<std::chrono::milliseconds> m_since; // it is at work and has brought nothing new
    std::chrono::milliseconds m_again{};              // it was no farther than others, for the last time
};

}
