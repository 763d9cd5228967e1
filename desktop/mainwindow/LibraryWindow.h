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
#include "desktop/mainwindow/updates/UpdateController.h"
#include "desktop/shell/SystemTray.h"

#include <QTemporaryDir>

namespace Quillmere {

class Border;
class CatalogueWorkspace;
class CloudLibraryView;
class Sidebar;
class SmokeTest;
class TopBar;

/// The desktop program's main window. It owns what its areas share, plugs them in, and shows one workspace at a time.
class LibraryWindow : public Window
{
public:
    struct Setup
    {
        /// Makes a client of its own each time.
        std::function<std::shared_ptr<LibraryClient>()> CreateClient;
        /// Where the program keeps its files. Empty: in a new folder that only this user can read and that goes with
        /// the window.
        QString DataFolder = "";
        const SessionEnd& Session;
        /// Hears of each sign-in, and of each sign-out with an empty token.
        std::function<void(const QString& token)> SessionChanged = [](const QString&) {};
        /// How the launcher has started the program.
        Launch Start = {};
        UpdateSource Updates = {};
        /// The window hides in the desktop's tray when it is closed.
        bool HasTray = false;
        /// The window tells what the service has to say to everyone.
        bool HasNews = false;
        bool IsSmokeTest = false;
    };

    explicit LibraryWindow(const Setup& setup);
    ~LibraryWindow() override;

    /// Ends the program, or shows what keeps it from ending.
    void Exit();
    /// Without a reason: nobody expected it.
    void TellFailure() { m_state.Notify("操作未完成，请重试。"); }

private:
    LibraryWindow(const Setup& setup, const WindowPreferences& preferences);

    void AddLibrary();
    void AddLocalFiles();
    void AddCloudDrives();
    void AddImports(CloudLibraryView& drives);
    void AddDownloads(Element* pages);
    void AddAccount(const std::function<void(const QString& token)>& tellSession);
    void AddSettings();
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
    const bool m_hasNews;
    const std::unique_ptr<QTemporaryDir> m_ownFolder;
    MainWindowState m_state;
    Connection m_connection;

    TopBar* const m_topBar;
    Sidebar* const m_sidebar;
    Border* const m_statusBar;
    Border* const m_banner = new Border({});

    // The areas, in the order in which they learn who is signed in.
    AccountController m_account{m_state};
    CouponController m_coupons{m_state};
    DownloadController m_downloads{m_state};
    DocumentSharing m_sharing{m_state};
    BatchSharing m_batchSharing{m_state};
    ImportController m_imports{m_state};
    Workspaces m_workspaces{m_state, *m_sidebar};

    UpdateController m_updates;
    SettingsPage m_settings{m_state, m_workspaces};
    CatalogueWorkspace* m_library = nullptr;

    StartConfirmation m_startConfirmation;
    std::unique_ptr<SmokeTest> m_smokeTest;
    std::unique_ptr<SystemTray> m_tray;
    std::unique_ptr<Announcements> m_announcements;
    std::unique_ptr<AdditionsNotice> m_additions;
    bool m_isStarted = false;
    bool m_isExiting = false;
};

}
