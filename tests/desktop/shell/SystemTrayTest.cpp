#include "desktop/shell/SystemTray.h"

#include "platform/desktop/SessionEnd.h"
#include "tests/desktop/shell/FakeTray.h"
#include "tests/platform/desktop/FakeNoticeService.h"
#include "ui/icons/AppBrand.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QTimer>

namespace Quillmere {

namespace {

class SystemTrays : public testing::Test
{
protected:
    std::function<void()> Note(const char* action)
    {
        return [this, action] { m_done += action; };
    }

    std::unique_ptr<SystemTray> Create(const TrayLimits& limits = {})
    {
        // The order is that of the menu's entries, which the first test relies on when it compares
        // m_done.
        const TrayActions actions{Note("open"), Note("downloads"), Note("settings"), Note("update"), Note("exit")};
        return std::make_unique<SystemTray>(AppBrand::Icon(), actions, m_session, limits);
    }

    SessionEnd m_session;
    QStringList m_done;
};

}

TEST_F(SystemTrays, LeadToTheWindowAsLongAsThereIsATray)
{
    auto tray = std::make_unique<FakeTray>();
    const auto icon = Create({.Restart = std::chrono::milliseconds(10)});
    EXPECT_TRUE(icon->IsIconShown());
    // What a desktop calls when the icon is clicked.
    tray->Call(tray->Guest(), "/StatusNotifierItem", "org.kde.StatusNotifierItem", "Activate", {0, 0});
    EXPECT_EQ(m_done, QStringList("open"));

    m_done.clear();
    const QStringList menu = tray->Menu();
    EXPECT_EQ(menu, QStringList({"打开Tarvane", "下载任务", "设置", "检查更新", "退出Tarvane"}));
    // Chooses every entry once, from top to bottom.
    for (const QString& text : menu)
        tray->Choose(text);
    EXPECT_TRUE(Until([&] { return m_done == QStringList({"open", "downloads", "settings", "update", "exit"}); }));

    m_done.clear();
    // Without a tray a hidden window would be out of reach. The icon therefore runs "open" by
    // itself, not at once but after the short time set above.
    tray.reset();
    EXPECT_FALSE(icon->IsIconShown());
    EXPECT_TRUE(Until([&] { return m_done == QStringList("open"); }));
}

TEST_F(SystemTrays, DontHoldAWindowWhenTheSessionEnds)
{
    const FakeTray tray;
    const auto icon = Create();
    EXPECT_TRUE(icon->IsIconShown());
    // Quitting has no effect before exec has begun, so it is left to the first round of the event
    // loop.
    QTimer::singleShot(0, [] { QCoreApplication::quit(); });
    QCoreApplication::exec();
    // The icon object still exists here; it is the end of the event loop that has taken the icon
    // away.
    EXPECT_FALSE(icon->IsIconShown());
}

TEST_F(SystemTrays, ShowOneNoticeAtATime)
{
    const auto icon = Create();
    EXPECT_FALSE(icon->IsIconShown());
    // No notice service is there yet, so the caller is told that nothing was shown.
    EXPECT_FALSE(icon->TryShowNotification("a", "b", Note("clicked")));

    FakeNoticeService desktop;
    int changes = 0;
    icon->NotificationChanged += [&] { ++changes; };
    EXPECT_TRUE(icon->TryShowNotification(QString(70, 'a'), "b", Note("clicked")));
    // The first notice takes the only place from the moment it is accepted, even before it is
    // visible.
    EXPECT_FALSE(icon->TryShowNotification("c", "d", Note("wrong")));
    ASSERT_TRUE(Until([&] { return icon->IsNotificationVisible(); }));
    // The fourth argument of Notify is the title, here cut from 70 characters to 63.
    EXPECT_EQ(desktop.Calls.back().arguments()[3], QString(63, 'a'));
    // A click is followed by the closing. Together that gives one "clicked" and two changes, one
    // for appearing and one for going.
    desktop.Tell("ActionInvoked", "default");
    desktop.Tell("NotificationClosed", 2u);
    EXPECT_TRUE(Until([&] { return !icon->IsNotificationVisible(); }));
    EXPECT_EQ(m_done, QStringList("clicked"));
    EXPECT_EQ(changes, 2);

    icon->NotifyHidden();
    ASSERT_TRUE(Until([&] { return icon->IsNotificationVisible(); }));
    desktop.Tell("NotificationClosed", 1u);
    ASSERT_TRUE(Until([&] { return !icon->IsNotificationVisible(); }));
    // If this second hint were shown, it would hold the only place and the notice below would be
    // refused.
    icon->NotifyHidden();
    EXPECT_TRUE(icon->TryShowNotification("e", "f", {})) << "the user is told only once";
    EXPECT_EQ(m_done, QStringList("clicked"));
}

TEST_F(SystemTrays, DontWaitForANoticeThatNeverEnds)
{
    FakeNoticeService desktop;
    // The service never reports a closing in this test, so only the limit of 50 ms can free the
    // place.
    const auto icon = Create({.Notice = std::chrono::milliseconds(50)});
    int changes = 0;
    icon->NotificationChanged += [&] { ++changes; };
    ASSERT_TRUE(icon->TryShowNotification("a", "b", Note("late")));
    ASSERT_TRUE(Until([&] { return changes == 2; })); // shown, and ended by the program itself
    EXPECT_FALSE(icon->IsNotificationVisible());
    // A click on the notice still counts after the program has stopped waiting for it.
    desktop.Tell("ActionInvoked", "default");
    EXPECT_TRUE(Until([&] { return m_done == QStringList("late"); }));
    EXPECT_TRUE(icon->TryShowNotification("c", "d", {}));
    // Dispose also takes back the notice that is still open on the desktop, and later ones are
    // refused.
    icon->Dispose();
    EXPECT_TRUE(Until([&] { return desktop.Calls.back().member() == "CloseNotification"; }));
    EXPECT_FALSE(icon->TryShowNotification("e", "f", {}));
}

}
