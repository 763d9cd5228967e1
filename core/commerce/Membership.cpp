#include "core/commerce/Membership.h"

namespace Quillmere {

using namespace std::chrono_literals;

bool Membership::IsInForce(std::optional<double> end, const DateTime& now)
{
    return end && *end > double(now.ToUnixTime() / 1s);
}

std::optional<double> Membership::ShownEnd(std::optional<double> end)
{
    constexpr double LastSecond = 253'402'271'999; // of the last year with four digits, in UTC+8
    return end && *end > 0 && *end <= LastSecond ? end : std::nullopt;
}

}
