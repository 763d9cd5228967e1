#include "desktop/shell/UpdateBootstrap.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "updates/ReleaseTarget.h"

#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>

#include <algorithm>

namespace Quillmere {

QString UpdateBootstrap::InstallationRoot(const QString& programFolder)
{
    const QFileInfo versions(QFileInfo(programFolder).path());
    return versions.fileName() == "versions" ? versions.path() : QString();
}

QString UpdateBootstrap::LaunchToken()
{
    static const QRegularExpression form("\\A[0-9A-Fa-f]{32}\\z");
    const QString token = qEnvironmentVariable("TARVANE_LAUNCH_TOKEN");
    return form.match(token).hasMatch() ? token : QString();
}

bool UpdateBootstrap::RedirectToLauncher(const QStringList& arguments, const QString& programFolder)
{
    const bool runsHere = std::ranges::any_of(arguments, [](const QString& argument) {
        return argument == "--ui-test" || argument == "--smoke-test" || argument == "--ui-readonly-review";
    });
    const QString root = InstallationRoot(programFolder);
    const QString launcher = QDir(root).filePath(ReleaseTarget::Launcher);
    if (runsHere || root.isEmpty() || !QFileInfo(launcher).isFile() || !LaunchToken().isEmpty())
        return false;
    if (QProcess::startDetached(launcher, {}, root))
        return true;
    ReportError(std::make_exception_ptr(Exception(ErrorKind::System, launcher + ": could not be started")), "launcher");
    return false;
}

}
