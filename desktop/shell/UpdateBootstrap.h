#pragma once

#include <QStringList>

namespace Quillmere {

/// How an installed desktop program and its launcher find each other. The program lies in a version's folder:
/// ROOT/versions/ID.
namespace UpdateBootstrap {

/// Empty when the program isn't installed this way.
QString InstallationRoot(const QString& programFolder);

/// 32 digits that the launcher gave to the program that it started; empty when it was started otherwise.
QString LaunchToken();

/// Lets the launcher start the newest version in place of this program. False when the program is to run itself.
bool RedirectToLauncher(const QStringList& arguments, const QString& programFolder);

}
}
