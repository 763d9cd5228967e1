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

/// For work that lasts long, and that a lost connection must not end. It is tried again after pauses that grow to a
/// minute, and given up when it has failed for ten minutes in which nothing has come, or for one in which the other
/// side was there and did nothing but refuse it.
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
    /// The same for work that counts again what earlier tries have brought: how far it is, in bytes or items. The time
    /// that it takes to bring it again isn't held against it, unless two tries have ended no farther already: a proxy
    /// may cut it each time.
    void TellProgress(qint64 position);
    /// A try begins, or its next step. The time until then isn't held against it: others had their turn, or there was
    /// something to do here.
    void TellTurn();

    /// How long to wait before the next try. Nothing when only the user can help.
    std::optional<std::chrono::milliseconds> PauseAfter(const Exception& failure);

    /// Does the work, one item, until it succeeds. `waiting` hears before each pause what the user can read. Throws the
    /// last failure, or that there is no way through.
    template <class Work>
    auto Repeat(const Work& work, const std::function<void(const QString& text)>& waiting, std::stop_token stop)
        -> decltype(work())
    {
        TellProgress();
        for (;;) {
            TellTurn();
            std::chrono::milliseconds pause;
            try {
                return work();
            } catch (const Exception& failure) {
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
    std::chrono::milliseconds Excuse();
    /// To be called where the failure is caught.
    [[noreturn]] void GiveUp(const Exception& failure) const;

    const Clock* m_time;
    std::chrono::milliseconds m_limit;
    std::optional<std::chrono::milliseconds> m_failing; // since when, by the clock's uptime
    std::optional<std::chrono::milliseconds> m_refused; // the same, as long as it is only refused
    std::chrono::milliseconds m_pause{};
    std::chrono::milliseconds m_due{}; // the next sign of life; as `m_failing`
    qint64 m_farthest = 0;
    qint64 m_position = 0;
    bool m_hasMoved = false; // from there, in this try
    int m_cuts = 0;          // tries in a row in which something came, but no more than before
};

}
