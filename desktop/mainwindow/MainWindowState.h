#pragma once

#include "core/LibraryClient.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/Activities.h"
#include "desktop/shell/AppSettings.h"
#include "desktop/shell/NotificationHost.h"

namespace Quillmere {

class Window;

/// What the areas of the main window share. The window owns it, makes it before them and ends it after them.
struct MainWindowState
{
    /// The main window: owner of dialogs and menus. Its events tell when it is left, resized and closed.
    Window& Frame;
    /// Where the program keeps its files.
    const QString DataFolder;

    /// For everything about the signed-in user; lives as long as the window.
    std::shared_ptr<LibraryClient> AccountClient;
    /// For the catalogue and the download of documents; made anew by each `Connection`.
    std::shared_ptr<LibraryClient> Client = {};

    /// What the service offers at the moment.
    Observable<bool> DownloadEnabled = false;
    Observable<bool> SubmissionsEnabled = false;

    AppSettings Settings = {};
    Account User = {};
    Activities Work = {};
    NotificationHost Notices = NotificationHost();

    /// What stands in the search box.
    Observable<QString> SearchText = {};
    /// The line that tells how the connection is and what was last done, in the workspace's header.
    Observable<QString> Status = {};
    /// Shows a button beside it that connects again.
    Observable<bool> OffersReconnect = false;
    /// The navigation shows icons only.
    Observable<bool> IsNavigationNarrow = false;

    /// Reports a refusal or a failure to the user.
    void Notify(const QString& text) { Notices.Show({.Text = text, .Kind = NotificationKind::Warning}); }
    void TellConnected()
    {
        Status = "● 已连接";
        OffersReconnect = false;
    }
};

}
