#pragma once

#include <exception>
#include <functional>

namespace Quillmere {

/// `module` names the area of the program that noticed the failure, for example "submissions".
using ErrorSink = std::function<void(std::exception_ptr error, const char* module, bool isUnhandled)>;

/// Where failures go: those that nobody handles, and those that the user was told. `main` sets it once, before other
/// threads start; until then, and with an empty one, they are written to the standard error output.
void SetErrorSink(ErrorSink sink);

/// To the standard error output.
void PrintError(std::exception_ptr error, const char* module, bool isUnhandled);

/// Never throws.
void ReportError(std::exception_ptr error, const char* module, bool isUnhandled = true) noexcept;

}
