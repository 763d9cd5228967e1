#pragma once

#include "base/Clock.h"
#include "base/Errors.h"

#include <atomic>

namespace Quillmere {

/// Waits take no time. For several threads.
class QuickClock : public Clock
{
public:
    DateTime Now() const override { return *DateTime::FromText("2026-01-01T00:00:00Z") + Uptime(); }
    std::chrono::milliseconds Uptime() const override { return std::chrono::milliseconds(m_passed); }
    void Wait(std::chrono::milliseconds duration, std::stop_token stop) const override
    {
        ThrowIfCancelled(stop);
        m_passed += duration.count();
    }

private:
    mutable std::atomic<qint64> m_passed = 0;
};

}
