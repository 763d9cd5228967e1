#pragma once

#include "base/Errors.h"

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

}
