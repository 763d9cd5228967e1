#pragma once

#include <QString>

namespace Quillmere {

/// The longest local name, in UTF-16 units and in bytes of UTF-8. The rest of what file systems allow is for what the
/// programs put before and behind it.
constexpr qsizetype LongestLocalName = 180;
constexpr qsizetype LongestLocalNameBytes = 220;

/// The name on this computer for a file or folder in a drive, the same each time. What no system takes is replaced; a
/// name that is too long is shortened. Throws "QUARK_INVALID_NAME" for names that are no names.
QString LocalName(const QString& name);

}
