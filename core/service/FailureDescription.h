#pragma once

#include "core/service/ReportingRecords.h"

#include <exception>

namespace Quillmere {

/// What a report may tell of a failure: its type, its place in the program and the service's code, never its message.
/// Nothing for failures that users can meet any day, unless nobody handled them.
std::optional<ClientError> DescribeFailure(const std::exception_ptr& error, bool isUnhandled);

}
