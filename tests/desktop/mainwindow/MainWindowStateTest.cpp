/*
 * Checks how MainWindowState keeps its settings: a change counts only once it is on the disk, and
 * folders that are links are replaced by their targets. Both tests use a state without a client,
 * on a temporary folder.
 */
#include "desktop/mainwindow/MainWindowState.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "tests/platform/HangingDrive.h"
#include "tests/ui/Hands.h"
#include "ui/Window.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(MainWindowState, ReplacesSettingsOnlyWhenTheyAreSaved)
{
    const QTemporaryDir folder;
    const QString data = folder.filePath("data");
    Window frame{{}};
    MainWindowState state{.Frame = frame, .DataFolder = data, .AccountClient = {}};
    state.ChangeSettings([](AppSettings& settings) { settings.StartupPage = 2; });
    EXPECT_EQ(AppSettings::Load(AppSettings::Filename(data)).Settings, state.Settings);
    EXPECT_EQ(state.Settings.StartupPage, 2);

    ASSERT_TRUE(QDir(data).removeRecursively());
    // A file now stands where the data folder was, so saving must fail. The startup page then
    // stays 2, not 1.
    ReplaceFile(data, "in the way");
    EXPECT_THROW(state.ChangeSettings([](AppSettings& settings) { settings.StartupPage = 1; }), Exception);
    EXPECT_EQ(state.Settings.StartupPage, 2);
}

TEST(MainWindowState, FollowsEachLinkByItself)
{
    const QTemporaryDir folder;
    // The temporary folder may itself lie behind a link; the comparison at the end needs the
    // resolved path.
    const QString home = QDir(folder.path()).canonicalPath();
    for (const char* name : {"/dead", "/real"})
        MakeFolder(home + name);
    QFile::link(home + "/real", home + "/link");
    HangingDrive drive(home + "/dead");
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    AppSettings settings;
    // One path leads onto the hanging drive, the other through a sound link. The second must be
    // resolved although the first gets no answer.
    settings.DownloadDirectory = home + "/dead/下载";
    settings.QuarkClipboardLocal = home + "/link";
    settings.Save(AppSettings::Filename(home));
    Window frame{{}};
    MainWindowState state{.Frame = frame, .DataFolder = home, .AccountClient = {}};
    state.ReadSettings();
    EXPECT_TRUE(WaitFor([&] { return state.Settings.QuarkClipboardLocal == home + "/real"; }));
}

}
