/*
 * Checks which arguments mark a test run, and when a program started from a version's folder
 * leaves the start to the launcher above it. Installation builds a folder with a small script as
 * launcher, which leaves a file behind as proof that it ran. The second test takes the launcher's
 * rights and then the launcher itself away, so its steps depend on their order.
 */
#include "desktop/shell/ProgramServices.h"
#include "desktop/shell/UpdateBootstrap.h"

#include "base/Files.h"

#include <QDir>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(StartUp, TellsTestRunsFromOthers)
{
    // "--ui-" counts as a beginning, while the other two must match in full, and case matters.
    for (const char* argument : {"--ui-", "--ui-anything", "--smoke-test", "--tray-test"})
        EXPECT_TRUE(IsTestRun({"x", argument})) << argument;
    for (const char* argument : {"--UI-test", "ui-test", "--smoke-tests", "--tray-test=1"})
        EXPECT_FALSE(IsTestRun({argument})) << argument;
}

/// An installation whose launcher tells that it was started.
struct Installation
{
    Installation()
    {
        // Written under another name and then renamed, so that the test never reads a file that is
        // only half written. It holds the working folder and the number of arguments.
        ReplaceFile(Root + "/Tarvane", "#!/bin/sh\npwd > new\necho \"$#\" >> new\nmv new started\n");
        QFile::setPermissions(Root + "/Tarvane", QFile::ReadOwner | QFile::ExeOwner);
    }
    // True means that the launcher was started in place of this program.
    bool HandsOver(const QStringList& arguments = {}, const QString& folder = "versions/1",
                   const QString& token = "") const
    {
        const QString root = UpdateBootstrap::InstallationRoot(Root + "/" + folder);
        return UpdateBootstrap::RedirectToLauncher(arguments, {.Root = root, .Token = token});
    }

    const QTemporaryDir Folder;
    // Free of symbolic links, to match the folder that the script prints. It is built from Folder,
    // which has to be declared first.
    const QString Root = QDir(Folder.path()).canonicalPath();
};

TEST(StartUp, LeavesTheStartToTheLauncher)
{
    const Installation installed;
    // These two arguments don't prevent the handover, though both count as a test run for
    // IsTestRun. The 0 read below shows that they aren't passed on.
    EXPECT_TRUE(installed.HandsOver({"--tray-test", "--ui-icon-review"}));
    const QString started = installed.Root + "/started";
    // The launcher is a process of its own, so it gets up to 2000 times 5 ms, 10 seconds, to leave
    // its file.
    for (int i = 0; i < 2000 && !QFile::exists(started); i++)
        QThread::msleep(5);
    EXPECT_EQ(ReadFile(started), installed.Root.toUtf8() + "\n0\n");

    for (const char* argument : {"--ui-test", "--smoke-test", "--ui-readonly-review"})
        EXPECT_FALSE(installed.HandsOver({argument})) << argument;
    // Only a folder directly within "versions", spelled just so, leads to an installation.
    for (const char* folder : {"Versions/1", "versions", "versions/1/bin"})
        EXPECT_FALSE(installed.HandsOver({}, folder)) << folder;

    EXPECT_FALSE(installed.HandsOver({}, "versions/1", QString(32, 'a'))) << "the launcher has started it";
    QFile::setPermissions(installed.Root + "/Tarvane", QFile::ReadOwner);
    EXPECT_FALSE(installed.HandsOver()) << "it can't be started";
    QFile::remove(installed.Root + "/Tarvane");
    EXPECT_FALSE(installed.HandsOver());
}

}
}
