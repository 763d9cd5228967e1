#pragma once

#include "base/Errors.h"

#include <concepts>

namespace Quillmere {

/// Whether an update can meet this failure, and the current version still works after it. False for a time-out and a
/// cancellation, which callers handle apart from the rest, and for faults of the program.
inline bool IsRecoverable(ErrorKind kind)
{
    return IsFileError(kind) || kind == ErrorKind::InvalidData || kind == ErrorKind::Network ||
           kind == ErrorKind::Crypto || kind == ErrorKind::System;
}

/// Throws `ErrorKind::InvalidData`, with a message for the user, when a rule of the updates is broken.
inline void Require(bool isKept, const char* message, std::source_location place = std::source_location::current())
{
    if (!isKept)
        throw Exception::ForUser(ErrorKind::InvalidData, message, place);
}

/// Does what may fail, and tells whether it succeeded.
template <std::invocable Action>
bool Succeeds(Action action)
{
    try {
        action();
        return true;
    } catch (const Exception& error) {
        if (!IsRecoverable(error.Kind()))
            throw;
        return false;
    }
}

}
