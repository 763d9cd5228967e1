#include "desktop/shell/UpdateBootstrap.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "updates/ReleaseTarget.h"

#include <QDir>
#include <QFileInfo>
#include <QProcess>

#include <algorithm>

namespace Quillmere {

namespace {

QString LauncherIn(const QString& root)
{
    return QDir(root).filePath(ReleaseTarget::Launcher);
}

}

QString UpdateBootstrap::InstallationRoot(const QString& programFolder)
{
    const QFileInfo versions(QFileInfo(programFolder).path());
    const bool isInstalled = versions.fileName() == "versions" && QFileInfo(LauncherIn(versions.path())).isFile();
    return isInstalled ? versions.path() : QString();
}

bool UpdateBootstrap::RedirectToLauncher(const QStringList& arguments, const Launch& launch)
{
    const bool runsHere = std::ranges::any_of(arguments, [](const QString& argument) {
        return argument == "--ui-test" || argument == "--smoke-test" || argument == "--ui-readonly-review";
    });
    if (runsHere || launch.Root.isEmpty() || !launch.Token.isEmpty())
        return false;
    const QString launcher = LauncherIn(launch.Root);
    if (QProcess::startDetached(launcher, {}, launch.Root))
        return true;
    ReportError(std::make_exception_ptr(Exception(ErrorKind::System, launcher + ": could not be started")), "launcher");
    return false;
}

}
