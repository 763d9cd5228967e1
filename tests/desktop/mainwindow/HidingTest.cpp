#include "desktop/mainwindow/LibraryWindow.h"
#include "platform/desktop/SessionEnd.h"
#include "sampleservice/SampleService.h"
#include "tests/desktop/shell/FakeTray.h"
#include "tests/ui/Hands.h"

#include <gtest/gtest.h>

namespace Quillmere {

TEST(LibraryWindowInTray, HidesUntilTheUserExits)
{
    const FakeTray tray;
    const SessionEnd session;
    const auto service = std::make_shared<SampleService>(Deployment::OfBuild());
    const auto createClient = [&] {
        return std::make_shared<LibraryClient>(service->ConnectAll(), Deployment::OfBuild());
    };
    LibraryWindow window({.CreateClient = createClient, .Session = session, .HasTray = true});
    window.Show();
    ASSERT_TRUE(Until([&] { return Describe(ListShown(&window)).contains("共 300 条资料"); }));
    window.Close();
    EXPECT_FALSE(window.isVisible());
    EXPECT_FALSE(window.IsClosed());
    window.Exit();
    EXPECT_TRUE(window.IsClosed());
}

}
