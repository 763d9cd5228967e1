#pragma once

#include "platform/desktop/Notices.h"
#include "platform/desktop/TrayWatch.h"
#include "ui/Event.h"

#include <QMenu>
#include <QSystemTrayIcon>
#include <QTimer>

#include <chrono>

namespace Quillmere {

class SessionEnd;

/// What the icon's menu offers. Missing actions have no entry there; `Open` and `Exit` must be given.
struct TrayActions
{
    std::function<void()> Open;
    std::function<void()> Downloads;
    std::function<void()> Settings;
    std::function<void()> CheckForUpdates;
    std::function<void()> Exit;
};

struct TrayLimits
{
    /// After this time, a notice that the desktop never ends makes room for the next.
    std::chrono::milliseconds Notice = std::chrono::seconds(30);
    /// After this time, a tray that has gone isn't expected back.
    std::chrono::milliseconds Restart = std::chrono::seconds(5);
};

/// The main window's icon in the desktop's tray, and its notices, which need no tray.
class SystemTray
{
public:
    SystemTray(const QIcon& icon, TrayActions actions, const SessionEnd& session, const TrayLimits& limits = {});

    /// Whether the user can reach a hidden window through the icon. Not while the session ends.
    bool IsIconShown() const;

    /// False while another notice is shown, and where the desktop shows none. A click also counts later, as long as the
    /// desktop keeps the notice.
    bool TryShowNotification(const QString& title, const QString& text, std::function<void()> onClick,
                             bool quiet = false);
    /// Tells the user, once, where the window has gone.
    void NotifyHidden();
    bool IsNotificationVisible() const { return m_isNoticeVisible; }
    Event<> NotificationChanged;

    void Dispose();
    bool IsDisposed() const { return !m_notices; }

private:
    void AddItem(const QString& text, const std::function<void()>& action);
    bool ShowNotice(const Notice& notice, NoticeEvents events);
    void EndNotice(int number);

    const TrayActions m_actions;
    const SessionEnd& m_session;
    QMenu m_menu;
    QSystemTrayIcon m_icon;
    TrayWatch m_watch;
    std::unique_ptr<Notices> m_notices = std::make_unique<Notices>();

    QTimer m_noticeLimit;
    int m_lastNotice = 0;
    int m_openNotice = 0; // none
    bool m_isNoticeVisible = false;
    bool m_wasHiddenTold = false;
};

}
