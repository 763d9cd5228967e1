#pragma once

#include "desktop/mainwindow/Connection.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/StartConfirmation.h"
#include "desktop/mainwindow/Workspaces.h"
#include "desktop/mainwindow/account/AccountController.h"
#include "desktop/mainwindow/account/CouponController.h"
#include "desktop/mainwindow/downloads/DownloadController.h"
#include "desktop/mainwindow/imports/ImportController.h"
#include "desktop/mainwindow/news/AdditionsNotice.h"
#include "desktop/mainwindow/news/Announcements.h"
#include "desktop/mainwindow/settings/SettingsPage.h"
#include "desktop/mainwindow/sharing/BatchSharing.h"
#include "desktop/mainwindow/sharing/DocumentSharing.h"
#include "desktop/mainwindow/submissions/SubmissionController.h"
#include "desktop/mainwindow/transfers/TransferController.h"
#include "desktop/mainwindow/updates/UpdateController.h"
#include "desktop/shell/SystemTray.h"
#include "desktop/views/local/LocalLibraryView.h"

#include <QTemporaryDir>

namespace Quillmere {

class Border;
class CatalogueWorkspace;
class CloudLibraryView;
class Sidebar;
class SmokeTest;
class TopBar;

/// Cloud drives that aren't those of the main window's user.
struct OtherDrives
{
    UserAccess Access;
    std::function<void(const CloudFile&)> Download; // called when the user wants to download a file
};

/// The desktop program's main window. It owns what its areas share, plugs them in, and shows one workspace at a time.
class LibraryWindow : public Window
{
public:
    struct Setup
    {
        /// Makes a new client each time.
        std::function<std::shared_ptr<LibraryClient>()> CreateClient;
        /// Where the program keeps its files. Empty: in a new folder that only this user can read and that goes with
        /// the window.
        QString DataFolder = "";
        const SessionEnd& Session;
        /// Gets the token at each sign-in, and an empty one when the session ends.
        std::function<void(const QString& token)> SessionChanged = [](const QString&) {};
        /// How the launcher has started the program.
        Launch Start = {};
        UpdateSource Updates = {};
        /// Whether the window has an icon in the desktop's tray, and tells from there what is new in the library.
        bool HasTray = false;
        /// Whether the window shows the service's announcements.
        bool HasNews = false;

        // Only special runs set the rest.

        bool IsSmokeTest = false;
        /// The window's `MainWindowState::AccountClient`; without it, `CreateClient` makes one.
        std::shared_ptr<LibraryClient> AccountClient = {};
        /// With an icon in the tray, the window hides there when it is closed.
        bool HidesInTray = true;
        QString Title = "Tarvane · 您身边的资料库";
        /// What the user should know of this run. Stands at the upper edge.
        QString Remark = "";
        /// What tells the user that the library is connected.
        QString ConnectedText = "● 已连接";
        Permissions May = {};
        Quillmere::Patience Patience = {};
        /// What opens first, whatever the user has set.
        std::optional<AppSettings::Workspace> FirstWorkspace = {};
        LocalFilesSetup LocalFiles = {};
        /// Where the queues of what users submit are kept. Empty: in the data folder.
        QString SubmissionsFolder = "";
        /// Changes what the user has set, for this run alone.
        std::function<void(AppSettings&)> AdjustSettings = [](AppSettings&) {};
        SignInOptions SignIn = {};
        /// Set when downloads aren't those of the window's user.
        std::optional<OtherDownloads> Downloads = {};
        /// Set when the cloud drives aren't those of the window's user.
        std::optional<OtherDrives> Drives = {};
        ImportsSetup Imports = {};
    };

    explicit LibraryWindow(const Setup& setup);
    ~LibraryWindow() override;

    /// Ends the program, or shows what keeps it from ending.
    void Exit();
    /// Tells the user of a failure that nobody expected, so without a reason.
    void TellFailure() { m_state.NotifyFailure("操作未完成，请重试。"); }

    // For reviews and tests.

    MainWindowState& State() { return m_state; }
    AccountController& Accounts() { return m_account; }
    DownloadController& Downloads() { return m_downloads; }
    ImportController& Imports() { return m_imports; }
    CloudLibraryView& Drives() { return *m_drives; }
    Workspaces& Places() { return m_workspaces; }
    SettingsPage& Settings() { return m_settings; }
    CatalogueWorkspace& Library() { return *m_library; }
    LocalLibraryView& LocalFiles() { return *m_localFiles; }
    // Null where there is none, and before the first frame.
    SystemTray* Tray() { return m_tray.get(); }
    const AdditionsNotice* Additions() const { return m_additions.get(); }

private:
    LibraryWindow(const Setup& setup, const WindowPreferences& preferences);

    void AddLibrary();
    void AddLocalFiles(const LocalFilesSetup& setup);
    void AddCloudDrives(const std::optional<OtherDrives>& others);
    void AddTransfers();
    void AddImports();
    void AddDownloads(Element* pages);
    void AddSubmissions();
    void AddAccount(const std::function<void(const QString& token)>& tellSession);
    void AddSettings();
    void GoOnline();
    Task<> GoOnlineInTray();
    void StartNews();
    void StartAdditionsNotice();
    bool CanTellAdditions();
    void OpenUpdates();

    void UpdateLayout();
    void HandleKey(KeyPress& key);

    void Start();
    void FinishStart();
    TrayActions ActionsOfTray();
    void DecideClose(CloseRequest& request);
    bool RefuseExit();
    void SavePreferences();
    void End();

    const SessionEnd& m_session;
    const bool m_hasTray;
    const bool m_hidesInTray;
    const bool m_hasNews;
    const std::unique_ptr<QTemporaryDir> m_ownFolder;
    MainWindowState m_state;
    Connection m_connection;

    TopBar* const m_topBar;
    Sidebar* const m_sidebar;
    Border* const m_statusBar;
    Border* const m_banner = new Border({});

    // The areas, in the order in which they learn who is signed in.
    AccountController m_account;
    CouponController m_coupons{m_state};
    DownloadController m_downloads;
    DocumentSharing m_sharing{m_state};
    BatchSharing m_batchSharing{m_state};
    ImportController m_imports;
    TransferController m_transfers{m_state};
    SubmissionController m_submissions;
    Workspaces m_workspaces{m_state, *m_sidebar};

    UpdateController m_updates;
    SettingsPage m_settings{m_state, m_workspaces};
    CatalogueWorkspace* m_library = nullptr;
    LocalLibraryView* m_localFiles = nullptr;
    CloudLibraryView* m_drives = nullptr;

    StartConfirmation m_startConfirmation;
    std::unique_ptr<SmokeTest> m_smokeTest;
    std::unique_ptr<SystemTray> m_tray;
    std::unique_ptr<Announcements> m_announcements;
    std::unique_ptr<AdditionsNotice> m_additions;
    bool m_isStarted = false;
    bool m_isExiting = false;
};

}
