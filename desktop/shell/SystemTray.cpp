/*
 * Puts an icon with a menu into the tray and shows one desktop notice at a time. The constructor
 * ties menu, clicks and the tray's watch to the actions. ShowNotice numbers its notices, and their
 * callbacks carry the number, so that a late event of an earlier notice can't end the present one.
 * A click, the desktop's end and the time limit all lead to EndNotice. Dispose drops `m_notices`,
 * whose absence marks the object as disposed.
 */
#include "desktop/shell/SystemTray.h"

#include "base/Text.h"
#include "platform/desktop/SessionEnd.h"

namespace Quillmere {

namespace {

constexpr qsizetype LongestTitle = 63;
constexpr qsizetype LongestText = 255;

}

SystemTray::SystemTray(const QIcon& icon, TrayActions actions, const SessionEnd& session, const TrayLimits& limits)
    : m_actions(std::move(actions)), m_session(session), m_icon(icon), m_watch(limits.Restart)
{
    m_menu.setDefaultAction(m_menu.addAction("打开Tarvane", m_actions.Open));
    AddItem("下载任务", m_actions.Downloads);
    // Without this check, two separators would meet when both entries are missing.
    if (m_actions.Settings || m_actions.CheckForUpdates)
        m_menu.addSeparator();
    AddItem("设置", m_actions.Settings);
    AddItem("检查更新", m_actions.CheckForUpdates);
    m_menu.addSeparator();
    m_menu.addAction("退出Tarvane", m_actions.Exit);

    m_icon.setContextMenu(&m_menu);
    m_icon.setToolTip("Tarvane · 双击打开，右键查看菜单");
    QObject::connect(&m_icon, &QSystemTrayIcon::activated, &m_icon, [this](QSystemTrayIcon::ActivationReason reason) {
        if (reason == QSystemTrayIcon::Trigger || reason == QSystemTrayIcon::DoubleClick)
            m_actions.Open();
    });
    // Without the icon a hidden window would be out of reach, so it is opened, unless the icon is
    // there after all.
    QObject::connect(&m_watch, &TrayWatch::Gone, &m_icon, [this] {
        if (!IsDisposed() && !IsIconShown())
            m_actions.Open();
    });
    m_icon.show();

    m_noticeLimit.setSingleShot(true);
    m_noticeLimit.setInterval(limits.Notice);
    m_noticeLimit.callOnTimeout([this] { EndNotice(m_openNotice); });
}

void SystemTray::AddItem(const QString& text, const std::function<void()>& action)
{
    if (action)
        m_menu.addAction(text, action);
}

bool SystemTray::IsIconShown() const
{
    // The icon's own flag stays set when the tray disappears, so the tray is asked for separately.
    return m_icon.isVisible() && !m_session.IsEnding() && QSystemTrayIcon::isSystemTrayAvailable();
}

bool SystemTray::TryShowNotification(const QString& title, const QString& text, std::function<void()> onClick,
                                     bool quiet)
{
    return ShowNotice({title, text, quiet}, {.Clicked = std::move(onClick)});
}

void SystemTray::NotifyHidden()
{
    // The flag is set only once the notice is reported as shown; one that was refused is tried
    // again at the next hiding.
    if (!m_wasHiddenTold)
        ShowNotice({"Tarvane已收起到托盘", "双击托盘图标可打开窗口，右键菜单可退出。"},
                   {.Shown = [this] { m_wasHiddenTold = true; }, .Clicked = m_actions.Open});
}

bool SystemTray::ShowNotice(const Notice& notice, NoticeEvents events)
{
    if (IsDisposed() || m_openNotice)
        return false;
    // Numbers start at 1, which leaves 0 to mean that no notice is open.
    const int number = ++m_lastNotice;
    const bool isTaken =
        m_notices->Show({Truncated(notice.Title, LongestTitle), Truncated(notice.Text, LongestText), notice.Quiet},
                        {.Shown =
                             [=, this] {
                                 if (events.Shown)
                                     events.Shown();
                                 m_isNoticeVisible = m_openNotice == number;
                                 NotificationChanged();
                             },
                         .Clicked =
                             [=, this] {
                                 // Ends the notice first, so that the click's handler can show
                                 // another. For a notice that has already ended this does nothing,
                                 // but the handler still runs.
                                 EndNotice(number);
                                 if (events.Clicked)
                                     events.Clicked();
                             },
                         .Ended = [=, this] { EndNotice(number); }});
    if (isTaken) {
        m_openNotice = number;
        m_noticeLimit.start();
    }
    return isTaken;
}

void SystemTray::EndNotice(int number)
{
    if (m_openNotice != number)
        return;
    m_noticeLimit.stop();
    m_openNotice = 0;
    m_isNoticeVisible = false;
    NotificationChanged();
}

void SystemTray::Dispose()
{
    // Goes first, so that listeners hear nothing of the teardown.
    NotificationChanged = {};
    m_notices.reset();
    m_noticeLimit.stop();
    m_icon.hide();
}

}
