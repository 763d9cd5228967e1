#pragma once

#include <exception>
#include <functional>

namespace Quillmere {

/// `module` names the area of the program that noticed the failure, for example "submissions".
using ErrorSink = std::function<void(std::exception_ptr error, const char* module, bool isUnhandled)>;

/// Sets where failures are reported: those that nobody handles, and others that developers should hear of. To be called
/// while no other thread can report one. Without a sink they are written to the standard error output.
void SetErrorSink(ErrorSink sink);

/// Writes a failure to the standard error output.
void PrintError(std::exception_ptr error, const char* module, bool isUnhandled);

/// Hands a failure to the sink. Never throws.
void ReportError(std::exception_ptr error, const char* module, bool isUnhandled = true) noexcept;

}
