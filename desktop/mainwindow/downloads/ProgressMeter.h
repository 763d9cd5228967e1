#pragma once

#include "base/Clock.h"

#include <QString>

#include <algorithm>
#include <optional>

namespace Quillmere {

struct ProgressReport
{
    qint64 Bytes = 0;
    qint64 BytesPerSecond = 0;        // 0 as long as it isn't known
    std::optional<qint64> Total = {}; // where only the transfer knows it
    QString Detail = "";
};

/// Picks from a transfer's progress what is worth showing. For the thread that transfers.
class ProgressMeter
{
public:
    explicit ProgressMeter(qint64 total, const Clock& clock = SystemClock) : m_total(total), m_clock(clock) {}

    /// About seven reports a second, and always the last one.
    std::optional<ProgressReport> Take(qint64 bytes)
    {
        using namespace std::chrono_literals;
        const auto now = m_clock.Uptime();
        const auto passed = now - m_shownAt.value_or(now);
        if (m_shownAt && passed < 150ms && bytes != m_total)
            return {};
        const qint64 speed = passed > 0ms ? std::max<qint64>(0, (bytes - m_shown) * 1000 / passed.count()) : 0;
        m_shownAt = now;
        m_shown = bytes;
        return ProgressReport{bytes, speed};
    }

private:
    const qint64 m_total;
    const Clock& m_clock;
    std::optional<std::chrono::milliseconds> m_shownAt;
    qint64 m_shown = 0;
};

}
