/*
 * Checks how long a notice stays, who may clear it and what its buttons do. The host holds the
 * current notice and its time, and the bar draws what the host holds and passes clicks back. The
 * host's tests need no window; the bar's test reads the texts on screen and clicks them. Settle
 * lets pending events run, so it has to come between a change and a look at what time has made of
 * it.
 */
#include "desktop/shell/NotificationHost.h"

#include "desktop/shell/NotificationBar.h"
#include "tests/ui/Hands.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"
#include "ui/Window.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

TEST(NotificationHost, ErrorsStayWhileOthersGo)
{
    // With no time to stay, an ordinary notice is gone after the next Settle, so the tests needn't
    // wait.
    NotificationHost host(0ms);
    host.Show({.Text = "已移动", .Kind = NotificationKind::Success});
    host.Show({.Text = "无法读写文件", .Kind = NotificationKind::Error, .Key = "local"});
    Settle();
    EXPECT_EQ(host.Current().Text, "无法读写文件") << "the end of one notice isn't that of the next";
    // Only the key that the notice was shown with clears it.
    host.Clear("general");
    EXPECT_TRUE(host.IsShown());
    host.Clear("local");
    EXPECT_FALSE(host.IsShown());

    // While nobody watches, even a notice of 0 ms stays. Its time goes on when the user is back.
    host.SetWatched(false);
    host.Show({.Text = "已移动"});
    Settle();
    EXPECT_TRUE(host.IsShown()) << "until the user is back";
    host.SetWatched(true);
    Settle();
    EXPECT_FALSE(host.IsShown());

    int changes = 0;
    host.Changed += [&] { changes++; };
    host.Dispose();
    // After Dispose a notice is ignored: nothing is shown and Changed isn't raised.
    host.Show({.Text = "已移动"});
    EXPECT_FALSE(host.IsShown());
    EXPECT_EQ(changes, 0);
}

TEST(NotificationHost, GoesInTimeHoweverOftenTheUserComesBack)
{
    NotificationHost host(200ms);
    host.Show({.Text = "已移动"});
    // Five rounds of 50 ms make at least 250 ms, more than the 200 ms allowed. If each return
    // started the time anew, the notice would still be shown.
    for (int i = 0; i < 5; i++) {
        QTest::qWait(50);
        host.SetWatched(false);
        host.SetWatched(true);
    }
    EXPECT_FALSE(host.IsShown());
}

TEST(NotificationBar, OffersActionsWhileTheyAreValid)
{
    NotificationHost host;
    Window window({.Size = {900, 120}}, new Rows("*,auto", {new TextBlock, new NotificationBar(host)}));
    window.Show();
    Settle();
    // Joins the texts that are visible and not empty. The block above the bar has no text, so an
    // empty result means that the bar shows nothing.
    const auto texts = [&] {
        QStringList shown;
        for (const ShownElement& element : ListShown(&window)) {
            if (element.Kind == ElementKind::TextBlock && !element.Text.isEmpty())
                shown << element.Text;
        }
        return shown.join('|');
    };
    QStringList done;
    bool isValid = true;
    // Only the second button is given a text; the first shows 撤销 by itself.
    const Notification notice{.Text = "已删除 3 个文件",
                              .Action = [&] { done << "undone"; },
                              .SecondaryAction = [&] { done << "looked"; },
                              .SecondaryText = "查看",
                              .Guard = [&] { return isValid; }};
    host.Show(notice);
    Settle();
    EXPECT_EQ(texts(), "已删除 3 个文件|撤销|查看");
    Click(window, "撤销");
    EXPECT_EQ(texts(), "");
    host.Show(notice);
    Settle();
    Click(window, "查看");
    EXPECT_EQ(done, QStringList({"undone", "looked"}));

    host.Show(notice);
    Settle();
    // The guard turns false while the notice is already on screen, so it has to be asked at the
    // click. The action isn't run, which is why done still has two entries at the end, and an
    // explanation takes the notice's place.
    isValid = false;
    Click(window, "撤销");
    EXPECT_EQ(texts(), "操作状态已变化，请刷新后确认。");
    Click(window, "关闭提示");
    EXPECT_EQ(texts(), "");
    EXPECT_EQ(done.size(), 2);
}

}
}
