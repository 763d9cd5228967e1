/*
 * Lets each click on a download panel switch it at once to the next state, and checks that the
 * second half of a double click doesn't press the button that has just appeared there.
 */
#include "desktop/panels/DownloadTaskPanel.h"

#include "tests/ui/Hands.h"
#include "ui/Window.h"

#include <gtest/gtest.h>

namespace Quillmere {

TEST(DownloadTaskPanel, TakesADoubleClickForOne)
{
    const DownloadPresentation running{
        .Phase = DownloadPhase::Downloading, .Name = "甲.pdf", .CanPause = true, .CanCancel = true};
    const DownloadPresentation paused{
        .Phase = DownloadPhase::Paused, .Name = "甲.pdf", .CanCancel = true, .CanRetry = true};
    QStringList clicks;
    // The callbacks need the panel that is built from them, so they hold this variable by
    // reference and read it when clicked.
    DownloadTaskPanel* panel = nullptr;
    const auto answer = [&](const char* click, const DownloadPresentation& next) {
        return [&, click] {
            clicks << click;
            panel->Render(next);
            // Without this, the new buttons might not be in place yet for the second press.
            panel->LayoutNow();
        };
    };
    panel = new DownloadTaskPanel(
        {.Pause = answer("pause", paused), .Cancel = answer("cancel", {}), .Retry = answer("retry", running)});
    Window window({.Size = {320, 200}}, panel);
    window.Show();
    panel->Render(running);
    Settle();
    const QRect place = Find(window, "取消")->BoxInWindow();
    DoubleClick(window, "暂停");
    EXPECT_EQ(Find(window, "取消")->BoxInWindow(), place);
    DoubleClick(window, "继续下载");
    EXPECT_EQ(clicks, QStringList({"pause", "retry"}));
}

}
