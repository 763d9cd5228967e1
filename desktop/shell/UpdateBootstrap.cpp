/*
 * Finds the launcher of an installed program and starts it detached, either in place of this
 * program or to apply an update. RedirectToLauncher reports a failed start and answers false, so
 * that the program runs itself; StartUpdate passes the failure on to its caller.
 */
#include "desktop/shell/UpdateBootstrap.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "platform/CoreFiles.h"
#include "platform/Processes.h"
#include "updates/ReleaseTarget.h"

#include <QCoreApplication>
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

void StartLauncher(const QString& root, const QStringList& arguments)
{
    AllowCoreFiles(); // it passes the limit on to the programs that it starts
    const bool isStarted = QProcess::startDetached(LauncherIn(root), arguments, root);
    // Comes before the check, so that the limit is back even when the start has failed.
    ForbidCoreFiles();
    if (!isStarted)
        throw Exception(ErrorKind::System, LauncherIn(root) + ": could not be started");
}

}

QString UpdateBootstrap::InstallationRoot(const QString& programFolder)
{
    // For "/opt/app/versions/7", `versions` is "/opt/app/versions" and its path "/opt/app", which
    // must hold the launcher.
    const QFileInfo versions(QFileInfo(programFolder).path());
    const bool isInstalled = versions.fileName() == "versions" && QFileInfo(LauncherIn(versions.path())).isFile();
    return isInstalled ? versions.path() : QString();
}

bool UpdateBootstrap::RedirectToLauncher(const QStringList& arguments, const Launch& launch)
{
    const bool runsHere = std::ranges::any_of(arguments, [](const QString& argument) {
        return argument == "--ui-test" || argument == "--smoke-test" || argument == "--ui-readonly-review";
    });
    // A token shows that the launcher has started this program; redirecting again would go round
    // in circles.
    if (runsHere || launch.Root.isEmpty() || !launch.Token.isEmpty())
        return false;
    try {
        StartLauncher(launch.Root, {});
        return true;
    } catch (const Exception&) {
        ReportError(std::current_exception(), "launcher");
        return false;
    }
}

void UpdateBootstrap::StartUpdate(const QString& root, const QString& updateId)
{
    const qint64 process = QCoreApplication::applicationPid();
    // Process numbers are used again, so the start time goes along to tell this process from a
    // later one.
    StartLauncher(root, {"--apply", QString::number(process), QString::number(*StartTimeOf(process)), updateId});
}

}
