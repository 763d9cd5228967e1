#pragma once

#include "base/Clock.h"

#include <atomic>

namespace Quillmere {

/// The system's clock, which tests set forward.
class ForwardClock : public Clock
{
public:
    DateTime Now() const override { return Clock::Now() + Ahead.load(); }

    std::atomic<std::chrono::seconds> Ahead{};
};

}
