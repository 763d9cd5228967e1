/*
 * Formats points in time as local dates, with or without the minute; QDateTime turns the
 * milliseconds since the epoch into local time.
 */
#include "desktop/shell/TimeText.h"

#include "base/DateTime.h"

#include <QDateTime>

namespace Quillmere {

namespace {

QString Format(const DateTime& time, const char* form)
{
    return QDateTime::fromMSecsSinceEpoch(time.ToUnixTime().count()).toString(form);
}

}

QString TimeText::Day(const DateTime& time)
{
    return Format(time, "yyyy-MM-dd");
}

QString TimeText::Minute(const DateTime& time)
{
    return Format(time, "yyyy-MM-dd HH:mm");
}

}
