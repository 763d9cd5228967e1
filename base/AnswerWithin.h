#pragma once

#include "base/Threads.h"

#include <future>
#include <memory>
#include <optional>

namespace Quillmere {

/// Runs a call that may hang in the system, for example on a dead network drive, on a thread of its own. When it takes
/// longer than the limit, nothing comes back, and the call goes on by itself: it must own all that it uses.
template <class Call>
auto AnswerWithin(std::chrono::milliseconds limit, Call call) -> std::optional<decltype(call())>
{
    const auto task = std::make_shared<std::packaged_task<decltype(call())()>>(std::move(call));
    auto answer = task->get_future();
    StartThread([task] { (*task)(); }).detach();
    if (answer.wait_for(limit) == std::future_status::timeout)
        return {};
    return answer.get();
}

}
