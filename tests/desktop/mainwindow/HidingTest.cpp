/*
 * Checks how the library window behaves when there is a tray: closing hides it, while leaving by
 * Exit or by the session's end closes it for good. The tray and the notice service are fakes,
 * through which the tests choose menu items and click on notices. SetUp waits for the full list of
 * documents, so each test begins with a loaded window.
 */
#include "desktop/mainwindow/LibraryWindow.h"
#include "platform/desktop/SessionEnd.h"
#include "sampleservice/SampleService.h"
#include "tests/desktop/shell/FakeTray.h"
#include "tests/platform/desktop/FakeNoticeService.h"
#include "tests/ui/Hands.h"

#include <QTimer>

#include <gtest/gtest.h>

namespace Quillmere {

namespace {

class LibraryWindowInTray : public testing::Test
{
protected:
    void SetUp() override
    {
        Window.Show();
        ASSERT_TRUE(Shows("共 300 条资料"));
    }
    bool Shows(const QString& text)
    {
        return Until([&] { return Describe(ListShown(&Window)).contains(text); });
    }

    // The fakes stand before Window, so they are there when it is built and go after it.
    FakeTray Tray;
    FakeNoticeService Desktop;
    const SessionEnd Session;
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(Deployment::OfBuild());
    LibraryWindow Window{
        {.CreateClient =
             [this] { return std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment::OfBuild()); },
         .Session = Session,
         .HasTray = true,
         .HasNews = true}};
};

TEST_F(LibraryWindowInTray, HidesUntilTheUserExits)
{
    Window.Close();
    EXPECT_FALSE(Window.isVisible());
    EXPECT_FALSE(Window.IsClosed());
    Window.Exit();
    EXPECT_TRUE(Window.IsClosed());
}

TEST_F(LibraryWindowInTray, ClosesBeforeItsDialogsWhenTheSessionEnds)
{
    // The fixture's member Window hides the type of that name, hence "class". The dialog refuses
    // to close while the library window is open, so quitting succeeds only if that one closes
    // first.
    auto* dialog = new class Window({.Owner = &Window});
    dialog->Closing += [this](CloseRequest& request) { request.Refused = !Window.IsClosed(); };
    dialog->Show();
    dialog->activateWindow();
    QTimer::singleShot(0, [] { QCoreApplication::quit(); });
    // If the quit is refused, this ends the loop with 1 after five seconds, so the test fails
    // rather than hangs.
    QTimer::singleShot(5'000, dialog, [] { QCoreApplication::exit(1); });
    EXPECT_EQ(QCoreApplication::exec(), 0);
    EXPECT_TRUE(Window.IsClosed());
}

TEST_F(LibraryWindowInTray, LeadsFromTheTraysMenuToEachPlace)
{
    const std::pair<const char*, const char*> places[] = {{"设置", "恢复上次使用的位置"},
                                                          {"下载任务", "暂无下载任务"},
                                                          {"打开Tarvane", "共 300 条资料"}, // the settings have gone
                                                          {"检查更新", "当前版本暂不支持在线更新。"}};
    for (const auto& [item, place] : places) {
        Window.Close();
        EXPECT_FALSE(Window.isVisible());
        Tray.Choose(item);
        EXPECT_TRUE(Until([&] { return Window.isVisible(); })) << item;
        EXPECT_TRUE(Shows(place)) << qPrintable(Describe(ListShown(&Window)));
    }
    Window.Exit();
}

TEST_F(LibraryWindowInTray, LeadsFromANoticeToTheDocumentsThatItTellsOf)
{
    ASSERT_TRUE(Until([this] { return Desktop.Last == 1; }));
    const QString text = Desktop.Calls.back().arguments()[4].toString();
    // Takes the number out of the notice's text: "新增 12 条" gives "12 条" and then "12". The list
    // must show the same count after the click.
    const QString count = text.section("新增 ", 1).section(' ', 0, 0);
    Click(Window, "设置");
    Window.Close();
    Desktop.Tell("ActionInvoked", "default");
    ASSERT_TRUE(Shows("共 " + count + " 条资料")) << qPrintable(text);
    EXPECT_TRUE(Window.isVisible());
    EXPECT_TRUE(Shows("入库时间"));
    Window.Exit();
}

}

}
