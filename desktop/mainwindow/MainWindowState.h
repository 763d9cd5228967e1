#pragma once

#include "core/LibraryClient.h"
#include "desktop/panels/SettingsPanel.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/Activities.h"
#include "desktop/shell/AppSettings.h"
#include "desktop/shell/FirstProgram.h"
#include "desktop/shell/LocalShell.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/shell/RemoteWrites.h"
#include "desktop/shell/UserAccess.h"
#include "desktop/shell/WindowPreferences.h"
#include "desktop/views/cloud/CloudContext.h"
#include "platform/desktop/Clipboard.h"

namespace Quillmere {

class Window;

/// What users may do in the main window. Some runs only show the library.
struct Permissions
{
    bool SignIn = true;
    bool Buy = true; // coupons and memberships, and see those that they have
    bool KeepFavorites = true;
    bool Share = true;          // documents
    bool Transfer = true;       // download documents, and submit their own
    bool Import = true;         // what share links hold
    bool RecognizeLinks = true; // have such links found in what they copy
    /// Entries of the navigation and tabs of the library, by their titles.
    QStringList ClosedPlaces = {};
};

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
    /// How the user reads that this one works.
    const QString ConnectedText = "● 已连接";
    const Permissions May = {};
    /// Of work that lasts long, with lost connections.
    const Quillmere::Patience Patience = {};

    /// What the service offers at the moment.
    Observable<bool> DownloadEnabled = false;
    Observable<bool> SubmissionsEnabled = false;

    /// Changed by `ReadSettings` and `ChangeSettings` alone.
    AppSettings Settings = {};
    /// How the window looks in this run. Kept for the next one when it closes, but for the navigation's width.
    WindowPreferences Preferences = {};
    Account User = {};
    /// When the cloud drives aren't the user's.
    const std::optional<UserAccess> DrivesOfOthers = {};
    /// For the cloud drives.
    const UserAccess Drives = DrivesOfOthers.value_or(UserAccess{AccountClient, User});
    Activities Work = Activities(Frame);
    FirstProgram First = FirstProgram(DataFolder, [this] { ReadSettings(); });
    /// Writes to the cloud drives.
    RemoteWrites Writes = {};
    /// What the user has copied, in this or another program.
    Clipboard Copied = {};
    LocalShell Shell = LocalShell(Copied);
    NotificationHost Notices = NotificationHost();
    /// What users can set.
    SettingsContents SettingsTabs = {};

    /// What stands in the search box.
    Observable<QString> SearchText = {};
    /// The line that tells how the connection is and what was last done, in the workspace's header.
    Observable<QString> Status = {};
    /// Shows a button beside it that connects again.
    Observable<bool> OffersReconnect = false;
    /// The navigation shows icons only.
    Observable<bool> IsNavigationNarrow = false;

    /// Leads the user to the library and searches it for a text.
    Event<const QString&> DocumentsWanted = {};

    /// Leads the user to a tab of the settings.
    Event<SettingsTab> SettingsWanted = {};

    ViewContext ForViews();
    CloudContext ForDrives();

    static constexpr char NotTheFirst[] = "Tarvane已在运行，请在已打开的窗口中操作。";

    /// Reports a refusal to the user.
    void Notify(const QString& text) { Notices.Show({.Text = text, .Kind = NotificationKind::Warning}); }
    /// Reports a failure, until the user has closed that.
    void NotifyFailure(const QString& text) { Notices.Show({.Text = text, .Kind = NotificationKind::Error}); }
    void TellConnected();

    /// For opening what only the first program works on: tells the user when that is another one.
    bool RequireFirst();
    /// Returns what the user has to know of it.
    QString ReadSettings();
    /// Changes `Settings`, but first in their file: when that fails, everything stays as it was.
    void ChangeSettings(const std::function<void(AppSettings&)>& change);

private:
    Task<> FollowLinks(QString AppSettings::* folder);
};

}
