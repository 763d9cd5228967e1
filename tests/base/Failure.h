#pragma once

#include "base/Errors.h"

#include <optional>

namespace Quillmere {

/// The kind of failure of an action, or nothing when it succeeds.
template <class Action>
std::optional<ErrorKind> Failure(Action action)
{
    try {
        action();
        return {};
    } catch (const Exception& error) {
        return error.Kind();
    }
}

}
