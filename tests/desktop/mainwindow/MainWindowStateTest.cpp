#include "desktop/mainwindow/MainWindowState.h"

#include "base/Errors.h"
#include "base/Files.h"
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
    ReplaceFile(data, "in the way");
    EXPECT_THROW(state.ChangeSettings([](AppSettings& settings) { settings.StartupPage = 1; }), Exception);
    EXPECT_EQ(state.Settings.StartupPage, 2);
}

}
