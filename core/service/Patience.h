#pragma once

#include "base/Clock.h"
#include "base/Errors.h"

#include <functional>
#include <optional>

namespace Quillmere {

/// Whether the same may succeed as soon as the network is back or the other side has recovered: after a lost
/// connection, silence, a broken download, haste, or a server's own fault.
bool IsPassing(const Exception& failure);

/// How the user reads that long work waits for the next try.
inline constexpr char WaitingForNetwork[] = "网络暂不可用，正在重试…";

/// For work that lasts long, and that a lost connection must not end. It is tried again after pauses that grow to a
/// minute, and given up when it has failed for ten minutes in which nothing has come.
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
    /// that it takes to bring it again isn't held against it.
    void TellProgress(qint64 position);
    /// A try begins. It may be late, because others had their turn; nor is that held against it.
    void TellTurn();

    /// How long to wait before the next try. Nothing when only the user can help.
    std::optional<std::chrono::milliseconds> PauseAfter(const Exception& failure);

    /// Does the work, one item, until it succeeds. `waiting` is called before each pause. Throws the last failure.
    template <class Work>
    auto Repeat(const Work& work, const std::function<void()>& waiting, std::stop_token stop) -> decltype(work())
    {
        TellProgress();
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
            m_time->Wait(pause, stop);
        }
    }

private:
    const Clock* m_time;
    std::chrono::milliseconds m_limit;
    std::optional<std::chrono::milliseconds> m_failing; // since when, by the clock's uptime
    std::chrono::milliseconds m_pause{};
    std::chrono::milliseconds m_due{}; // the next sign of life; as `m_failing`
    qint64 m_farthest = 0;
};

}
