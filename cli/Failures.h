#pragma once

#include "cli/CliOutput.h"

#include <exception>

namespace Quillmere {

/// What the user is told of a failure, and with which exit code. A cancelled wait is one that took too long, unless the
/// user has asked the program to stop.
CliError Describe(std::exception_ptr failure, bool isStopRequested);

}
