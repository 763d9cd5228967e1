/*
 * Checks that a window's size, place and view options survive saving, and that a restored window
 * can be reached on the present screen. Save and Load go through a JSON file, and whatever is
 * missing or unusable in it gives way to defaults. RestorePlacement moves a real widget and
 * TakePlacement reads it back, so the second test works in the primary screen's coordinates.
 */
#include "desktop/shell/WindowPreferences.h"

#include "base/Errors.h"
#include "base/Files.h"

#include <QGuiApplication>
#include <QScreen>
#include <QTemporaryDir>
#include <QWidget>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(WindowPreferences, ComeBackAsTheyWereSaved)
{
    const QTemporaryDir folder;
    // This folder doesn't exist yet: loading gives the defaults, and the first save succeeds all
    // the same.
    const QString path = WindowPreferences::Filename(folder.path() + "/new");
    EXPECT_EQ(WindowPreferences::Load(path), WindowPreferences());
    WindowPreferences().Save(path, true);
    EXPECT_EQ(ReadFile(path), R"({"Width":1320,"Height":800,"X":null,"Y":null,"CollapsedNavigation":false,)"
                              R"("LocalWorkspace":false,"CloudWorkspace":false,"CloudTiles":false})");
    const WindowPreferences placed{.X = 100.5, .Y = -50};
    placed.Save(path, true);
    EXPECT_EQ(WindowPreferences::Load(path), placed);

    // The fields left out take their defaults, which is why the result equals placed.
    ReplaceFile(path, R"({"X":100.5,"Y":-50})");
    EXPECT_EQ(WindowPreferences::Load(path), placed);
    // An empty value, broken JSON and a number written as text each lead to the defaults, not to
    // an error.
    for (const char* unusable : {"null", "{", R"({"X":"1"})"}) {
        ReplaceFile(path, unusable);
        EXPECT_EQ(WindowPreferences::Load(path), WindowPreferences());
    }
    // Numbers out of range are brought to the nearest limit, from 0 to 100,000, and the file stays
    // usable.
    ReplaceFile(path, R"({"Width":1e300,"Height":-1e300})");
    EXPECT_EQ(WindowPreferences::Load(path), (WindowPreferences{.Width = 100'000, .Height = 0}));
    // The path names a file, so nothing can be saved below it. The second argument decides whether
    // that is passed over or thrown.
    placed.Save(path + "/no-folder", false);
    EXPECT_THROW(placed.Save(path + "/no-folder", true), Exception);
}

TEST(WindowPreferences, AWindowStaysOnTheScreen)
{
    const QRect area = QGuiApplication::primaryScreen()->availableGeometry();
    // The furthest place for a window of 300 by 200. The 40 pixels leave room for the title bar,
    // which isn't part of the widget's own height.
    const int right = area.width() - 300, bottom = area.height() - 200 - 40;
    struct Case
    {
        QSize Size;
        QPoint Saved, Restored;
    };
    // Places are relative to the available area. One beyond an edge is moved to that edge: -1
    // becomes 0, and -9000 becomes 0 as well. A window twice as large as the area starts at its
    // corner.
    const Case cases[] = {
        {{300, 200}, {100, 50}, {100, 50}},
        {{300, 200}, {5000, -9000}, {right, 0}},
        {{300, 200}, {-1, area.height()}, {0, bottom}},
        {area.size() * 2, {100, 100}, {0, 0}},
    };
    for (const Case& expected : cases) {
        QWidget window;
        window.resize(expected.Size);
        const QPoint saved = area.topLeft() + expected.Saved;
        WindowPreferences preferences{.X = saved.x(), .Y = saved.y()};
        preferences.RestorePlacement(window);
        EXPECT_EQ(window.pos(), area.topLeft() + expected.Restored);

        // Must read the place the window really has, not the saved one.
        preferences.TakePlacement(window);
        EXPECT_EQ(preferences.X, window.x());
        EXPECT_EQ(preferences.Width, window.width());
    }

    QWidget first;
    // A minimum height above that of the area would keep the window from shrinking, so it has to
    // yield too. No place is saved here.
    first.setMinimumSize(300, area.height() * 2); // on a larger screen
    first.resize(area.size() * 2);
    WindowPreferences().RestorePlacement(first);
    EXPECT_TRUE(area.contains(QRect(first.pos(), first.size()))) << "the title bar must be in reach";
}

}
}
