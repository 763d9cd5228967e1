#pragma once

#include "base/Errors.h"

namespace Quillmere {

/// What an action tells the user when it fails; empty when it succeeds.
template <std::invocable Action>
QString Refusal(Action action)
{
    try {
        action();
        return "";
    } catch (const Exception& error) {
        return error.Message();
    }
}

}
