#pragma once

#include "base/DateTime.h"

#include <QString>

namespace Quillmere::Sample {

inline QString DayText(const DateTime& time)
{
    return QString::fromLatin1(time.ToText().first(10));
}

/// The form of times in the records of coupons and orders.
inline double UnixSeconds(const DateTime& time)
{
    return double(time.ToUnixTime() / std::chrono::seconds(1));
}

}
