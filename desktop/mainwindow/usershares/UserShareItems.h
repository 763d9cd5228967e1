#pragma once

#include <QColor>

/// How users read the links that others share.
namespace Quillmere {

struct UserShareItem;

QString ProviderText(const UserShareItem& share);

/// Whether the link still opens, as far as the service knows.
QString StatusText(const UserShareItem& share);
QColor StatusColor(const UserShareItem& share);
/// What the service found out, where that isn't said by the status. May be empty.
QString StatusNote(const UserShareItem& share);

/// The day on which it was shared, by the time in China.
QString SharedOnText(const UserShareItem& share);

/// Whether the user can report that the link no longer opens.
bool CanReport(const UserShareItem& share);

}
