#pragma once

#include "core/service/News.h"
#include "desktop/mainwindow/news/ReadAnnouncements.h"
#include "ui/Border.h"
#include "ui/Tasks.h"

#include <QTimer>

namespace Quillmere {

struct MainWindowState;
class Button;
class OverflowText;

/// What the service has to say to everyone: in a banner, or, if it is important, in a dialog. Neither comes while
/// something is at work or another window is open; what is due then comes when the user is back in the main window.
class Announcements : public QObject
{
public:
    /// What announcements of a new version need. Where this is empty, they are like other important ones.
    struct Updates
    {
        /// Whether there really is a newer version.
        std::function<Task<bool>()> AreOffered;
        /// Leads the user to it.
        std::function<void()> Open;
    };

    explicit Announcements(MainWindowState& state, const Updates& updates = {});

    /// Hidden while there is nothing to tell.
    Element* Banner() const { return m_banner; }

    /// Asks the service. This also happens by itself every quarter of an hour.
    void Check();

private:
    Task<> Ask();
    Task<> ShowDue();
    void ShowBanner();
    void CloseBanner();
    Task<> Open(Announcement announcement);

    bool CanInterrupt() const;
    const Announcement* FindUnread(const QStringList& kinds) const;

    MainWindowState& m_state;
    const Updates m_updates;
    ReadAnnouncements m_read;
    std::vector<Announcement> m_all; // in the service's order
    bool m_hasUpdate = false;
    bool m_isAsking = false;
    bool m_isOpen = false;
    QTimer m_timer;

    std::optional<Announcement> m_quiet; // in the banner
    OverflowText* const m_title;
    Button* const m_close;
    Border* const m_banner;
};

}
