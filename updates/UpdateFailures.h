#pragma once

#include "base/Errors.h"

#include <concepts>

namespace Quillmere {

/// Failures that an update can meet and after which the current version still works. All others are faults of the
/// program, or its user's wish.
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
