#pragma once

#include "base/Clock.h"
#include "base/Errors.h"

#include <functional>
#include <optional>

namespace Quillmere {

/// Whether the same may succeed as soon as the network is back or the other side has recovered: after a lost
/// connection, silence, a broken download, or a server's own fault.
bool IsPassing(const Exception& failure);

/// For work that lasts long, and that a lost connection must not end. It is tried again after pauses that grow to a
/// minute, and given up after ten minutes in which nothing has moved.
class Patience
{
public:
    explicit Patience(const Clock& time = SystemClock) : m_time(time), m_lastMove(time.Uptime()) {}

    /// A byte or an item has come.
    void TellProgress();
    /// The same for work that counts again what earlier tries have brought: how far it is, in bytes or items.
    void TellProgress(qint64 position);
    /// A try begins. It may be late, because others had their turn; that isn't held against it.
    void TellTurn();

    /// How long to wait before the next try. Nothing when only the user can help.
    std::optional<std::chrono::milliseconds> PauseAfter(const Exception& failure);

    /// Does the work until it succeeds. `waiting` is called before each pause. Throws the last failure.
    template <class Work>
    auto Repeat(const Work& work, const std::function<void()>& waiting, std::stop_token stop) -> decltype(work())
    {
        for (;;) {
            std::chrono::milliseconds pause;
            try {
                return work();
            } catch (const Exception& failure) {
                const auto next = PauseAfter(failure);
                if (!next)
                    throw;
                pause = *next;
            }
            waiting();
            m_time.Wait(pause, stop);
        }
    }

private:
    const Clock& m_time;
    std::chrono::milliseconds m_lastMove; // by the clock's uptime
    std::chrono::milliseconds m_nextTry = m_lastMove;
    std::chrono::milliseconds m_pause{};
    qint64 m_farthest = 0;
};

}
