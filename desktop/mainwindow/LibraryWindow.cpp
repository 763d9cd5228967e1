/*
 * Builds the main window and connects its parts, which mostly know only the shared `m_state` and
 * not each other. The constructor makes the pages, and the methods named Add join one part's
 * events to another's methods. Loading leads to Start, and the first drawn frame to FinishStart,
 * where the connection, the account, the tray and the updates begin. Closing goes through
 * DecideClose, which hides the window, refuses or lets it close; End then releases the clients and
 * the tray.
 */
#include "desktop/mainwindow/LibraryWindow.h"

#include "desktop/mainwindow/Sidebar.h"
#include "desktop/mainwindow/SmokeTest.h"
#include "desktop/mainwindow/TopBar.h"
#include "desktop/mainwindow/account/AccountEntry.h"
#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"
#include "desktop/mainwindow/usershares/UserSharesWorkspace.h"
#include "desktop/panels/NavigationPane.h"
#include "desktop/shell/NotificationBar.h"
#include "desktop/views/cloud/CloudLibraryView.h"
#include "platform/desktop/SessionEnd.h"
#include "ui/Kit.h"
#include "ui/icons/AppBrand.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr QSize Smallest{960, 600}; // on a low screen less high: `WindowPreferences::RestorePlacement`
constexpr QSize Largest{1920, 1200};
/// In narrower windows, the navigation shows icons only.
constexpr int WideNavigationFrom = 1120;
constexpr int Margin = 4;

Window::Options FrameOptions(const QString& title, const WindowPreferences& preferences)
{
    // The stored size is first raised to `Smallest`, then cut to `Largest`: 800 by 1400 becomes
    // 960 by 1200.
    return {.Title = title,
            .Size = QSize(int(preferences.Width), int(preferences.Height)).expandedTo(Smallest).boundedTo(Largest),
            .MinSize = Smallest};
}

}

// Delegates so that the preferences are read once, before the base class needs them for its size
// and `m_state` for its copy. Without a data folder there is nothing to read, and the defaults
// hold.
LibraryWindow::LibraryWindow(const Setup& setup)
    : LibraryWindow(setup, setup.DataFolder.isEmpty()
                               ? WindowPreferences()
                               : WindowPreferences::Load(WindowPreferences::Filename(setup.DataFolder)))
{
}

// `m_state` reads `m_ownFolder`, and the controllers take `m_state`. Members are constructed in
// the order of their declarations, whatever the order in this list, so those declarations must
// keep that sequence. Without a data folder a temporary one serves, which is removed together with
// the window.
LibraryWindow::LibraryWindow(const Setup& setup, const WindowPreferences& preferences)
    : Window(FrameOptions(setup.Title, preferences)),
      m_session(setup.Session),
      m_hasTray(setup.HasTray),
      m_hidesInTray(setup.HidesInTray),
      m_hasNews(setup.HasNews),
      m_ownFolder(setup.DataFolder.isEmpty() ? std::make_unique<QTemporaryDir>() : nullptr),
      m_state{.Frame = *this,
              .DataFolder = m_ownFolder ? m_ownFolder->path() : setup.DataFolder,
              .AccountClient = setup.AccountClient ? setup.AccountClient : setup.CreateClient(),
              .ConnectedText = setup.ConnectedText,
              .May = setup.May,
              .Patience = setup.Patience,
              .Preferences = preferences,
              .DrivesOfOthers = setup.Drives ? std::optional(setup.Drives->Access) : std::nullopt},
      m_connection(m_state, setup.CreateClient),
      m_topBar(new TopBar(
          m_state, {.Search = [this] { m_workspaces.Shown().Search(); }, .Reconnect = [this] { m_connection.Start(); }},
          setup.Remark)),
      m_sidebar(new Sidebar(
          [this] {
              // Holds for the running window only: SavePreferences writes the stored value back
              // instead of this one.
              m_state.Preferences.CollapsedNavigation = !m_state.Preferences.CollapsedNavigation;
              UpdateLayout();
          },
          setup.May.ClosedPlaces)),
      m_statusBar(new Border({.Background = Colors::Surface, .Height = 30, .Padding = {16, 2}, .Visible = false})),
      m_account(m_state, setup.SignIn),
      m_downloads(m_state, setup.Downloads),
      m_imports(m_state, setup.Imports),
      m_submissions(m_state, setup.SubmissionsFolder),
      m_updates(m_state, setup.Start, setup.Updates, [this] { Exit(); }),
      m_startConfirmation(m_state, setup.Start)
{
    m_state.First.IsThis(); // now, so that this program knows later whether it has followed another
    // Read before the workspaces are made and the first one is chosen. AdjustSettings comes after
    // it, so its changes win over what was stored.
    const QString trouble = m_state.ReadSettings();
    setup.AdjustSettings(m_state.Settings);
    if (!trouble.isEmpty())
        m_state.NotifyFailure(trouble);

    auto* pages = new Grid("*", "*", {m_workspaces.Places(), m_settings.Place()});
    // What comes and goes below the pages leaves the sidebar's entries where they are.
    auto* column = new Rows("auto,*,auto,auto", {m_banner, pages, new NotificationBar(m_state.Notices), m_statusBar});
    SetContent(new Border(
        {.Background = Colors::Surface},
        AppShell::Create(m_topBar, new Columns("auto,*", {.Spacing = 4, .Margin = {Margin, 8}}, {m_sidebar, column}))));

    // The order matters: the first three calls set `m_library`, `m_localFiles` and `m_drives`,
    // which the later ones use. It also decides the order in which entries are added to the
    // sidebar: downloads, submissions, settings.
    AddLibrary();
    AddLocalFiles(setup.LocalFiles);
    AddCloudDrives(setup.Drives);
    AddImports();
    AddTransfers();
    AddDownloads(pages);
    AddSubmissions();
    AddAccount(setup.SessionChanged);
    AddSettings();
    // A workspace given by the setup wins over the one remembered from the last run. All
    // workspaces must have been added by now. `Changed` is connected afterwards, as Start does the
    // first layout anyway.
    m_workspaces.ChooseFirst(setup.FirstWorkspace.value_or(
        m_state.Settings.RestoreWorkspace(preferences.LocalWorkspace, preferences.CloudWorkspace)));
    m_workspaces.Changed += [this] { UpdateLayout(); };
    m_workspaces.SearchBoxWanted += [this] { m_topBar->FocusSearch(); };
    if (setup.IsSmokeTest)
        m_smokeTest = std::make_unique<SmokeTest>(m_state, m_connection, m_workspaces.Shown());

    preferences.RestorePlacement(*this);
    Loaded += [this] { Start(); };
    Closing += [this](CloseRequest& request) { DecideClose(request); };
    connect(&m_session, &SessionEnd::Began, this, [this] { Close(); }); // first: its dialogs then close, too
    Closed += [this] { End(); };
    Activated += [this] { m_state.Notices.SetWatched(true); };
    Deactivated += [this] { m_state.Notices.SetWatched(false); };
    PreviewKeyDown += [this](KeyPress& key) { HandleKey(key); };
    SizeChanged += [this] { UpdateLayout(); };
    ScaleChanged += [this] { UpdateLayout(); };
}

LibraryWindow::~LibraryWindow()
{
    // The members of this class are destroyed before the base class's destructor runs. Elements
    // left to that would outlive the controllers and the state they refer to.
    delete Content(); // before what its elements use
}

void LibraryWindow::AddLibrary()
{
    auto library = std::make_unique<CatalogueWorkspace>(m_state, m_connection);
    // The workspaces take ownership at the end of this method. The plain pointer stays for the
    // other parts, and must be taken before the move empties `library`.
    m_library = library.get();
    library->DownloadWanted += [this](const DocumentSummary& document) { m_downloads.DownloadRow(document); };
    library->ShareWanted += [this](const DocumentSummary& document) { m_sharing.Share(document); };
    m_downloads.Preparing +=
        [this](const QUuid& document, bool isPreparing) { m_library->ShowPreparing(document, isPreparing); };
    m_state.DocumentsWanted += [this](const QString& text) {
        Show();
        m_workspaces.Show(*m_library);
        m_library->SearchAll(text);
    };
    m_workspaces.Add(std::move(library), {"全部资料", "我的收藏"});
    m_workspaces.Add(std::make_unique<UserSharesWorkspace>(m_state), {"用户分享"});
}

void LibraryWindow::AddLocalFiles(const LocalFilesSetup& setup)
{
    auto files = std::make_unique<LocalLibraryView>(m_state.ForViews(), setup);
    m_localFiles = files.get();
    m_downloads.Saved += [this](const DownloadRecord& file) {
        m_localFiles->TrackDownload(file.Target, file.Document, file.Version, file.Sha256);
    };
    m_downloads.Opened += [this](const QString& path) { m_localFiles->TrackOpened(path); };
    files->Actions().SubmitSelectedRequested +=
        [this](const QStringList& paths) { m_submissions.Open({.Paths = paths}); };
    m_state.SettingsTabs.Add(SettingsTab::LocalFolders,
                             [this](StackPanel& content) { content.Add(m_localFiles->MakeSettings()); });
    m_workspaces.Add(std::move(files), {"本地文件", "最近打开", "已下载文件"});
}

void LibraryWindow::AddCloudDrives(const std::optional<OtherDrives>& others)
{
    auto drives = std::make_unique<CloudLibraryView>(m_state.ForDrives());
    m_drives = drives.get();
    CloudActions& actions = drives->Actions();
    // Drives of others bring their own way to download. Just one handler is connected, so a
    // request isn't carried out twice.
    if (others)
        actions.DownloadRequested += others->Download;
    else
        actions.DownloadRequested += [this](const CloudFile& file) { m_downloads.DownloadFromDrive(file); };
    actions.SharingRequested += [this](const std::vector<CloudFile>& files) { m_batchSharing.Share(files); };
    actions.SubmissionRequested +=
        [this](const std::vector<CloudFile>& files) { m_submissions.Open({.InDrive = files}); };
    // Functions instead of values, here and in the next line, so that each side learns the other's
    // present state when it asks.
    actions.HasSharing = [this] { return m_batchSharing.HasBatch(); };
    m_batchSharing.Selection = [this] { return m_drives->SelectedInBaidu(); };
    m_workspaces.Add(std::move(drives), {"我的网盘"});
}

void LibraryWindow::AddImports()
{
    m_drives->Actions().ShareTasksRequested += [this](const CloudDrive& drive) { m_imports.ShowTasks(drive.Provider); };
    m_imports.Saved += [this](const QString& drive) { m_drives->RenewDrive(drive); };
}

void LibraryWindow::AddTransfers()
{
    CloudActions& actions = m_drives->Actions();
    m_localFiles->Actions().UploadRequested += [this](const QStringList& paths) { m_transfers.Upload(paths); };
    actions.UploadRequested += [this](const QStringList& paths, const std::vector<CloudLocation>& inBaidu) {
        m_transfers.Upload(paths, inBaidu);
    };
    actions.TransferRequested += [this](const CloudFile& source) { m_transfers.Transfer(source); };
    actions.TransferTasksRequested += [this] { m_transfers.ShowTransfer(); };
    // Like `HasSharing`, asked at the time of need, since a transfer can begin and end while the
    // view is open.
    actions.HasTransfer = [this] { return m_transfers.HasTransfer(); };
    m_transfers.Sent += [this](const CloudDrive& drive) { m_drives->RenewDrive(drive.Provider); };
}

void LibraryWindow::AddDownloads(Element* pages)
{
    DownloadEntries& entries = m_downloads.Entries();
    m_sidebar->Add(entries.Navigation());
    m_statusBar->SetContent(entries.Status());
    entries.KeepPanelWithin(pages); // notices stay in sight
    m_workspaces.Entering += [&entries] { entries.ClosePanel(); };
    const auto showStatus = [=, &entries, this] { m_statusBar->Show(entries.IsStatusShown); };
    entries.IsStatusShown.Changed += showStatus;
    // The event tells later changes only, so the present value is applied once by hand.
    showStatus();
    // Downloads, sharing and batch sharing get the same way to buy coupons. The caller passes a
    // stop token, with which it can withdraw its request.
    m_downloads.BuyCoupons = m_sharing.BuyCoupons =
        m_batchSharing.BuyCoupons = [this](std::stop_token wanted) { return m_coupons.ShowForPurchase(wanted); };
    m_downloads.MembershipWanted += [this] { m_coupons.Open(); };
}

void LibraryWindow::AddSubmissions()
{
    m_sidebar->Add(m_submissions.Entry());
    m_library->UploadWanted += [this](const DocumentSummary& document) { m_submissions.UploadFor(document); };
    m_downloads.SubmissionsWanted += [this] { m_submissions.Open(); };
}

void LibraryWindow::AddAccount(const std::function<void(const QString& token)>& tellSession)
{
    m_sidebar->AddToFoot(m_coupons.Entry());
    m_sidebar->AddToFoot(m_account.Entry());
    m_account.EntitlementsWanted += [this] { m_coupons.Open(); };
    // The stored session is tried again whenever the connection is made or a workspace is entered.
    // Restore does nothing for a user who is signed in, so these calls may overlap with those of
    // GoOnline.
    m_connection.Made += [this](const CategoryCatalog&) { m_account.Restore(); };
    m_workspaces.Entering += [this] { m_account.Restore(); };
    // The handler outlives this call, so `=` matters: it copies the function that the parameter
    // refers to.
    m_state.User.Changed += [=, this] { tellSession(m_state.User.Token()); };
}

void LibraryWindow::AddSettings()
{
    auto* entry = new NavigationItem("设置", [this] { m_settings.Open(); });
    m_sidebar->Add(entry);
    m_settings.Place()->SetSuccessor(entry);
    // Any part can ask for a tab through the shared state. Show comes first because the window may
    // be hidden in the tray.
    m_state.SettingsWanted += [this](SettingsTab tab) {
        Show();
        m_settings.Open(tab);
    };
    m_workspaces.Entering += [this] { m_settings.Close(); };
    // Settings and workspaces share one place: opening the settings hides the workspaces, and
    // entering a workspace closes the settings, which brings the workspaces back.
    m_settings.Changed += [this] {
        m_workspaces.Places()->Show(!m_settings.IsOpen());
        UpdateLayout();
    };
}

// Brings all that depends on the width, the shown workspace or the settings up to date. It derives
// everything anew, so it can be called at any time after construction and more than once for the
// same change.
void LibraryWindow::UpdateLayout()
{
    // The user's choice wins over the width: a collapsed navigation stays narrow in a wide window.
    // Otherwise 1119 is narrow and 1120 is wide.
    const bool isNarrow = m_state.Preferences.CollapsedNavigation || width() < WideNavigationFrom;
    const int sidebarWidth = isNarrow ? Sidebar::NarrowWidth : Sidebar::WideWidth;
    m_state.IsNavigationNarrow = isNarrow;
    m_topBar->Resize(width(), sidebarWidth, isNarrow);
    Workspace& shown = m_workspaces.Shown();
    m_sidebar->Apply(isNarrow, m_settings.IsOpen() ? "设置" : shown.Entry());
    if (m_settings.IsOpen())
        m_topBar->ShowCover("设置");
    else
        m_topBar->ShowWorkspace(shown);
    // Takes off the margins on both sides and the gap between the columns, which is the `.Spacing`
    // of 4 in the constructor; the two must change together. At a width of 1200, 1188 is left for
    // the sidebar and the workspace.
    shown.SetWidth(width() - 2 * Margin - 4 - sidebarWidth);
}

// Gives out the window's keys in order of precedence: open settings take them all, then come F5
// and Ctrl+F, then the shown workspace. While the search box has the focus, the workspace gets no
// keys through HandleKey, so that typing a search doesn't trigger its commands.
void LibraryWindow::HandleKey(KeyPress& key)
{
    if (key.Handled)
        return;
    if (m_settings.IsOpen())
        return m_settings.HandleKey(key);
    Workspace& shown = m_workspaces.Shown();
    if (key.Is({}, Qt::Key_F5)) {
        shown.Refresh();
        key.Handled = true;
    } else if (key.Is(Qt::ControlModifier, Qt::Key_F)) {
        // Left unhandled when the search box can't take the focus.
        key.Handled = m_topBar->FocusSearch();
    } else if (!m_topBar->IsSearchFocused()) {
        shown.HandleKey(key);
    } else if (key.Is({}, Qt::Key_Down)) {
        shown.FocusResults(); // the key then goes there
    } else if (key.IsEnter() && !key.Modifiers) {
        // Enter together with a modifier isn't taken as a search and goes on to the search box.
        shown.Search();
        key.Handled = true;
    }
}

void LibraryWindow::Start()
{
    UpdateLayout();
    // Raised for later frames, too; FinishStart lets only the first one through.
    FrameRendered += [this] { FinishStart(); };
    Spawn(this, [this]() -> Task<> {
        co_await Delay(this, 2s); // on another of the desktop's workspaces it draws no frame
        // FinishStart and End confirm as well, so this is often not the first confirmation.
        m_startConfirmation.Confirm();
    });
}

/// Starts what the window's first frame doesn't wait for.
void LibraryWindow::FinishStart()
{
    // The exchange sets the mark and returns its old value, so the second frame finds true and
    // leaves.
    if (IsClosed() || std::exchange(m_isStarted, true))
        return;
    m_workspaces.Start();
    m_connection.Start();
    // Needn't wait for the connection, as the account has its own client. Should this fail, `Made`
    // leads to another try.
    m_account.Restore();
    m_imports.Start();
    // Connected only now, so that an activation before the first frame doesn't start the network
    // work early.
    Activated += [this] {
        m_imports.Start(); // another program may have done that, and ended
        GoOnline();
    };
    Spawn(this, GoOnlineInTray());
    if (m_hasTray)
        m_tray = std::make_unique<SystemTray>(AppBrand::Icon(), ActionsOfTray(), m_session);
    if (m_hasNews)
        StartNews();
    // The notice is shown through `m_tray`, so without a tray it must not be made.
    if (m_tray)
        StartAdditionsNotice();
    m_startConfirmation.Confirm();
    m_updates.Start();
}

/// Connects, or signs in, where that has failed so far: the program may have started before the network was there.
void LibraryWindow::GoOnline()
{
    // Start would tell the user about a refusal. Asking first avoids such a notice at each
    // activation and each minute in the tray; the sign-in is tried instead. While a connection is
    // being made, Start returns at once.
    if (!m_connection.IsMade() && !m_state.Work.RefusingReconnect())
        m_connection.Start();
    else
        m_account.Restore();
}

Task<> LibraryWindow::GoOnlineInTray()
{
    while (true) {
        co_await Delay(this, 1min);
        // A visible window goes online when it is activated. This loop is for the hidden one,
        // which gets no activation.
        if (isVisible())
            continue;
        // Without the icon the user would have no way back to the hidden window.
        if (m_tray && !m_tray->IsIconShown()) // trays of the old X11 kind don't tell that they go
            Show();
        GoOnline();
    }
}

void LibraryWindow::StartNews()
{
    Announcements::Updates updates;
    // Where the program can't update itself, both functions stay empty.
    if (m_updates.CanUpdate())
        updates = {.AreOffered = [this] { return m_updates.IsOffered(); }, .Open = [this] { OpenUpdates(); }};
    m_announcements = std::make_unique<Announcements>(m_state, updates);
    m_banner->SetContent(m_announcements->Banner());
    m_announcements->Check();
}

void LibraryWindow::StartAdditionsNotice()
{
    m_additions = std::make_unique<AdditionsNotice>(
        m_state, AdditionsNotice::Setup{
                     .CanShow = [this] { return CanTellAdditions(); },
                     .Show =
                         [this](const QString& title, const QString& text, std::function<void()> click) {
                             return m_tray->TryShowNotification(title, text, click, true);
                         },
                     .Shown = [this](const AdditionsRange& additions) { m_library->OfferAdditions(additions); },
                     .Open =
                         [this](const AdditionsRange& additions) {
                             Show();
                             m_workspaces.Show(*m_library);
                             m_library->ShowAdditions(additions);
                         }});
    // Each of these moments may be the one at which the user can see the notice; CanTellAdditions
    // decides whether it is.
    for (Event<>* chance : {&m_library->Searched, &m_workspaces.Changed, &Activated})
        *chance += [this] { m_additions->Check(); };
}

bool LibraryWindow::CanTellAdditions()
{
    const CatalogueMode mode = m_library->Mode();
    // The user must be looking at the library with nothing in front of it: no settings, no
    // downloads panel, no other window. The favourites and the additions themselves don't count,
    // and neither does a setup that closes the place to which the notice leads.
    return m_connection.IsMade() && isVisible() && &m_workspaces.Shown() == m_library && !m_settings.IsOpen() &&
           mode != CatalogueMode::Favorites && mode != CatalogueMode::Additions &&
           !m_state.May.ClosedPlaces.contains(Describe(CatalogueMode::Additions).Title) &&
           !m_downloads.Entries().IsPanelOpen() && !m_state.Work.IsOtherWindowOpen();
}

TrayActions LibraryWindow::ActionsOfTray()
{
    return {.Open =
                [this] {
                    Show();
                    if (m_announcements)
                        m_announcements->Check();
                },
            .Downloads =
                [this] {
                    Show();
                    m_settings.Close();
                    m_downloads.Entries().OpenPanel();
                },
            .Settings =
                [this] {
                    Show();
                    // Settings that are already open stay on the tab the user has chosen.
                    if (!m_settings.IsOpen())
                        m_settings.Open();
                },
            .CheckForUpdates = [this] { OpenUpdates(); },
            .Exit = [this] { Exit(); }};
}

void LibraryWindow::OpenUpdates()
{
    m_state.SettingsWanted(SettingsTab::About);
    // The handler from AddSettings has shown the window and asked for the tab by now. The check
    // for updates runs only if the settings did open.
    if (m_settings.IsOpen())
        m_updates.CheckForUpdate();
}

void LibraryWindow::Exit()
{
    // Tells DecideClose to end the program instead of hiding the window. It is taken back
    // afterwards because the closing may be refused, and the window's own close button must then
    // lead to the tray again.
    m_isExiting = true;
    Close();
    m_isExiting = false;
}

// More than a question: when some activity objects, this shows the window and the activity and
// tells the user why. Call it only when the program would really end.
bool LibraryWindow::RefuseExit()
{
    const Activity* activity = m_state.Work.RefusingExit();
    if (!activity)
        return false;
    Show();
    activity->Show(activity->ExitRefusal);
    m_state.Notify(activity->ExitRefusal);
    return true;
}

void LibraryWindow::DecideClose(CloseRequest& request)
{
    // Hiding needs an icon that is shown now, as it is the way back to the window.
    const bool hides = m_hidesInTray && !m_isExiting && m_tray && m_tray->IsIconShown();
    // Hiding counts as a refusal, since the window must live on. The order avoids needless
    // objections: RefuseExit isn't asked when the window merely hides, as the work goes on, nor
    // when the session is ending. An exit that an activity objects to is refused without hiding or
    // saving.
    request.Refused = hides || (!m_session.IsEnding() && RefuseExit());
    // Must come before `hide`, because SavePreferences takes the placement only from a visible
    // window.
    if (hides || !request.Refused)
        SavePreferences();
    if (hides) {
        hide();
        m_tray->NotifyHidden();
    }
}

void LibraryWindow::SavePreferences()
{
    const QString file = WindowPreferences::Filename(m_state.DataFolder);
    WindowPreferences& preferences = m_state.Preferences;
    // A maximised, minimised or full-screen window has no size worth restoring, and a hidden one
    // was saved when it was hidden. In these cases the placement known before is kept.
    if (isVisible() && !isMinimized() && !isMaximized() && !isFullScreen())
        preferences.TakePlacement(*this);
    const AppSettings::Workspace workspace = m_workspaces.Kind();
    preferences.LocalWorkspace = workspace.Local;
    preferences.CloudWorkspace = workspace.Cloud;
    // A copy, so that the running window keeps its own navigation state. If the user has collapsed
    // it while the file says false, false is written again.
    WindowPreferences kept = preferences;
    kept.CollapsedNavigation = WindowPreferences::Load(file).CollapsedNavigation; // only the settings change it
    kept.Save(file, false);
}

void LibraryWindow::End()
{
    // For a window that closes before its first frame and before the two seconds have passed.
    m_startConfirmation.Confirm();
    m_state.Notices.Dispose();
    if (m_tray)
        m_tray->Dispose();
    m_state.AccountClient->Dispose();
    // There is no such client until Connection has begun its first attempt, which a window closed
    // early never reaches.
    if (m_state.Client)
        m_state.Client->Dispose();
}

}
