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

    /// The client for all that `Client` isn't for; lives as long as the window.
    std::shared_ptr<LibraryClient> AccountClient;
    /// The client for the catalogue, the favourites and the download of documents; made anew for each connection.
    std::shared_ptr<LibraryClient> Client = {};
    /// What tells the user that the library is connected.
    const QString ConnectedText = "● 已连接";
    const Permissions May = {};
    /// How long uploads to the drives, transfers between them and imports put up with lost connections.
    const Quillmere::Patience Patience = {};

    /// What the service offers at the moment.
    Observable<bool> DownloadEnabled = false;
    Observable<bool> SubmissionsEnabled = false;

    /// Changed by `ReadSettings` and `ChangeSettings` alone.
    AppSettings Settings = {};
    /// How the window looks in this run. Kept for the next one when it closes, but for the navigation's width.
    WindowPreferences Preferences = {};
    Account User = {};
    /// Set when the cloud drives aren't the user's.
    const std::optional<UserAccess> DrivesOfOthers = {};
    /// Client and account for the cloud drives.
    const UserAccess Drives = DrivesOfOthers.value_or(UserAccess{AccountClient, User});
    Activities Work = Activities(Frame);
    FirstProgram First = FirstProgram(DataFolder, [this] { ReadSettings(); });
    /// Writes to the cloud drives.
    RemoteWrites Writes = {};
    /// What the user has copied, in this or another program.
    Clipboard Copied = {};
    LocalShell Shell = LocalShell(Copied);
    NotificationHost Notices = NotificationHost();
    /// What the tabs of the settings hold.
    SettingsContents SettingsTabs = {};

    /// What stands in the search box.
    Observable<QString> SearchText = {};
    /// The line in the window's top bar that tells how the connection is and what was last done.
    Observable<QString> Status = {};
    /// Whether a button beside `Status` offers to connect again.
    Observable<bool> OffersReconnect = false;
    /// Whether the navigation shows icons only.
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
    /// Reports a failure to the user. The notice doesn't go by itself.
    void NotifyFailure(const QString& text) { Notices.Show({.Text = text, .Kind = NotificationKind::Error}); }
    void TellConnected();

    /// Whether this program is the first, as some work requires. Tells the user if it isn't.
    bool RequireFirst();
    /// Reads the settings. Returns what to tell the user when that fails.
    QString ReadSettings();
    /// Changes `Settings`, but first in their file: when that fails, everything stays as it was.
    void ChangeSettings(const std::function<void(AppSettings&)>& change);

private:
    Task<> FollowLinks(QString AppSettings::* folder);
};

}
