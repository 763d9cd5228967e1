#pragma once

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/LinkedStop.h"

#include <thread>

namespace Quillmere {

/// Does something that ends early when its stop is requested: by the caller, or when the limit has passed, which is
/// `ErrorKind::TimeOut`.
template <std::invocable<std::stop_token> Action>
auto Within(std::chrono::milliseconds limit, const std::stop_token& stop, Action action)
{
    std::stop_source over;
    const std::jthread timer([=](const std::stop_token& done) mutable {
        try {
            SystemClock.Wait(limit, done);
            over.request_stop();
        } catch (const Exception&) { // the action was faster
        }
    });
    try {
        return action(LinkedStop(stop, over.get_token()).Token());
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::Cancelled && !stop.stop_requested() && over.stop_requested())
            throw Exception(ErrorKind::TimeOut, "It took too long");
        throw;
    }
}

}
