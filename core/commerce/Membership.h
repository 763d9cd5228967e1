#pragma once

#include "base/DateTime.h"

/// Rules for a membership's end, which comes in seconds since 1970 or not at all.
namespace Quillmere::Membership {

bool IsInForce(std::optional<double> end, const DateTime& now);

/// The end if its date can be shown, else absent. Displays that include the date pass this to `IsInForce`, too.
std::optional<double> ShownEnd(std::optional<double> end);

}
