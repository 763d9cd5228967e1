#pragma once

#include <QString>

namespace Quillmere {

struct DateTime;

/// Points in time as people read them, by the clock of their computer.
namespace TimeText {

/// "2026-08-01"
QString Day(const DateTime& time);
/// "2026-08-01 09:30"
QString Minute(const DateTime& time);

}
}
