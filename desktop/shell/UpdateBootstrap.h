#pragma once

#include <QStringList>

namespace Quillmere {

/// How the launcher has started this program. Empty when it was started otherwise, isn't installed, or is only tested.
struct Launch
{
    QString Root = "";         // where the versions are installed
    QString Token = "";        // 32 digits, by which this version confirms that it works
    bool HasRecovered = false; // an update could not be installed, or didn't start
};

/// How an installed desktop program and its launcher find each other. The program lies in a version's folder:
/// ROOT/versions/ID.
namespace UpdateBootstrap {

/// ROOT, if the program is installed this way; else empty.
QString InstallationRoot(const QString& programFolder);

/// Lets the launcher start the newest version in place of this program. False when the program is to run itself.
bool RedirectToLauncher(const QStringList& arguments, const Launch& launch);

/// Starts the launcher, which waits for this program's end. Then it installs a release that was downloaded, and starts
/// that.
void StartUpdate(const QString& root, const QString& updateId);

}
}
