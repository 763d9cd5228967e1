#pragma once

#include "base/DateTime.h"

/// Rules for a membership's end, which comes in seconds since 1970 or not at all.
namespace Quillmere::Membership {

bool IsInForce(std::optional<double> end, const DateTime& now);

/// For what also tells the date: absent unless it is one that can be shown. There, only such an end counts.
std::optional<double> ShownEnd(std::optional<double> end);

}
