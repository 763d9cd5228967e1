/*
 * Reads the wall clock and the steady clock, and sleeps so that a stop request ends the sleep
 * early.
 */
#include "base/Clock.h"

#include "base/Errors.h"

#include <condition_variable>
#include <mutex>

namespace Quillmere {

DateTime Clock::Now() const
{
    return DateTime::FromUnixTime(std::chrono::system_clock::now().time_since_epoch());
}

std::chrono::milliseconds Clock::Uptime() const
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch());
}

void Clock::Wait(std::chrono::milliseconds duration, std::stop_token stop) const
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any never;
    // The condition is never true, so only the duration or a stop ends the wait.
    never.wait_for(lock, stop, duration, [] { return false; });
    ThrowIfCancelled(stop);
}

}
