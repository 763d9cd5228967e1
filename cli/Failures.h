#pragma once

#include "cli/CliOutput.h"

#include <exception>

namespace Quillmere {

/// What the user is told of a failure, and with which exit code.
CliError Describe(std::exception_ptr failure);

}
