#pragma once

#include "base/Clock.h"

namespace Quillmere {

/// Says when it is time to show again how far something is: about seven times a second. For the thread that works.
class ReportPace
{
public:
    bool IsDue()
    {
        using namespace std::chrono_literals;
        const auto now = SystemClock.Uptime();
        if (now - m_shownAt < 150ms)
            return false;
        m_shownAt = now;
        return true;
    }

private:
    std::chrono::milliseconds m_shownAt{0};
};

}
