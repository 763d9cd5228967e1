#pragma once

#include "base/DateTime.h"

#include <chrono>
#include <stop_token>

namespace Quillmere {

/// The system's clock. Rules that depend on time take it by reference, so that tests can pass one that they move.
class Clock
{
public:
    virtual ~Clock() = default;

    /// The current time, in UTC.
    virtual DateTime Now() const;
    /// The time since some fixed moment in the past. Setting the system's clock doesn't change it.
    virtual std::chrono::milliseconds Uptime() const;
    /// Throws `ErrorKind::Cancelled` as soon as `stop` is requested.
    virtual void Wait(std::chrono::milliseconds duration, std::stop_token stop) const;
};

inline const Clock SystemClock;

}
