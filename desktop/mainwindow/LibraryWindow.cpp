#include "desktop/mainwindow/LibraryWindow.h"

#include "desktop/mainwindow/AccountEntry.h"
#include "desktop/mainwindow/Sidebar.h"
#include "desktop/mainwindow/SmokeTest.h"
#include "desktop/mainwindow/TopBar.h"
#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"
#include "desktop/panels/NavigationPane.h"
#include "desktop/shell/NotificationBar.h"
#include "platform/desktop/SessionEnd.h"
#include "ui/Kit.h"
#include "ui/icons/AppBrand.h"

#include <algorithm>

namespace Quillmere {

namespace {

constexpr QSize Smallest{960, 600};
constexpr QSize Largest{1920, 1200};
/// Below it, the navigation shows icons only.
constexpr int WideNavigationFrom = 1120;
constexpr int Margin = 4;

Window::Options FrameOptions(const WindowPreferences& preferences)
{
    return {.Title = "Tarvane · 您身边的资料库",
            .Size = QSize(int(preferences.Width), int(preferences.Height)).expandedTo(Smallest).boundedTo(Largest),
            .MinSize = Smallest};
}

}

LibraryWindow::LibraryWindow(const Setup& setup)
    : LibraryWindow(setup, setup.DataFolder.isEmpty()
                               ? WindowPreferences()
                               : WindowPreferences::Load(WindowPreferences::Filename(setup.DataFolder)))
{
}

LibraryWindow::LibraryWindow(const Setup& setup, const WindowPreferences& preferences)
    : Window(FrameOptions(preferences)),
      m_session(setup.Session),
      m_hasTray(setup.HasTray),
      m_ownFolder(setup.DataFolder.isEmpty() ? std::make_unique<QTemporaryDir>() : nullptr),
      m_preferences(preferences),
      m_state{.Frame = *this,
              .DataFolder = m_ownFolder ? m_ownFolder->path() : setup.DataFolder,
              .AccountClient = setup.CreateClient()},
      m_connection(m_state, setup.CreateClient),
      m_topBar(new TopBar(m_state,
                          {.Search = [this] { m_shown->Search(); }, .Reconnect = [this] { m_connection.Start(); }})),
      m_sidebar(new Sidebar([this] {
          m_preferences.CollapsedNavigation = !m_preferences.CollapsedNavigation;
          UpdateLayout();
      })),
      m_places(new Grid("*", "*")),
      m_statusBar(new Border({.Background = Colors::Surface, .Height = 30, .Padding = {16, 2}, .Visible = false}))
{
    const AppSettings::Loaded loaded = AppSettings::Load(AppSettings::Filename(m_state.DataFolder));
    m_state.Settings = loaded.Settings;
    if (!loaded.Message.isEmpty())
        m_state.Notify(loaded.Message);

    SetContent(new Border(
        {.Background = Colors::Surface},
        AppShell::Create(m_topBar, new Columns("auto,*", {.Spacing = 4, .Margin = {Margin, 8}}, {m_sidebar, m_places}),
                         m_statusBar, new NotificationBar(m_state.Notices))));

    AddLibrary();
    AddDownloads();
    AddAccount(setup.SessionChanged);
    if (setup.IsSmokeTest)
        m_smokeTest = std::make_unique<SmokeTest>(m_state, m_connection, *m_workspaces.front());

    m_preferences.RestorePlacement(*this);
    Loaded += [this] { Start(); };
    Closing += [this](CloseRequest& request) { DecideClose(request); };
    Closed += [this] { End(); };
    PreviewKeyDown += [this](KeyPress& key) { HandleKey(key); };
    SizeChanged += [this] { UpdateLayout(); };
    ScaleChanged += [this] { UpdateLayout(); };
}

LibraryWindow::~LibraryWindow()
{
    delete Content(); // before what its elements use
}

void LibraryWindow::AddLibrary()
{
    auto library = std::make_unique<CatalogueWorkspace>(m_state, m_connection);
    library->DownloadWanted += [this](const DocumentSummary& document) { m_downloads.DownloadRow(document); };
    m_downloads.Preparing += [library = library.get()](const QUuid& document, bool isPreparing) {
        library->ShowPreparing(document, isPreparing);
    };
    m_shown = library.get();
    AddWorkspace(std::move(library), {"全部资料", "我的收藏"});
}

void LibraryWindow::AddDownloads()
{
    DownloadEntries& entries = m_downloads.Entries();
    m_sidebar->AddPersonalEntry(entries.Navigation());
    m_statusBar->SetContent(entries.Status());
    entries.KeepPanelWithin(m_places); // notices stay in sight
    const auto showStatus = [=, &entries, this] { m_statusBar->Show(entries.IsStatusShown); };
    entries.IsStatusShown.Changed += showStatus;
    showStatus();
}

void LibraryWindow::AddAccount(const std::function<void(const QString& token)>& tellSession)
{
    m_sidebar->AddToFoot(m_account.Entry());
    m_connection.Made += [this](const CategoryCatalog&) { m_account.Restore(); };
    m_state.User.Changed += [=, this](const Account::Change&) { tellSession(m_state.User.Token()); };
    m_state.User.Cleared += [=] { tellSession({}); };
}

void LibraryWindow::AddWorkspace(std::unique_ptr<Workspace> workspace, const QStringList& entries)
{
    Workspace& added = *workspace;
    for (const QString& entry : entries)
        m_sidebar->AddLibraryEntry(new NavigationItem(entry, [=, this, &added] { OpenEntry(added, entry); }));
    m_places->Add(added.Root())->Show(false);
    added.Changed += [this] { UpdateLayout(); };
    m_workspaces.push_back(std::move(workspace));
}

void LibraryWindow::OpenEntry(Workspace& workspace, const QString& entry)
{
    const bool isReturning = m_shown != &workspace;
    if (isReturning)
        ShowWorkspace(workspace);
    workspace.Open(entry, isReturning);
    UpdateLayout();
}

void LibraryWindow::ShowWorkspace(Workspace& workspace)
{
    m_shown->Root()->Show(false);
    m_shown->Deactivate();
    const auto place = std::ranges::find(m_workspaces, &workspace, &std::unique_ptr<Workspace>::get);
    m_state.SearchText = m_searchTexts.SwitchTo(int(place - m_workspaces.begin()), m_state.SearchText);
    m_shown = &workspace;
    workspace.Root()->Show(true);
    UpdateLayout();
    workspace.Activate();
}

void LibraryWindow::UpdateLayout()
{
    const bool isNarrow = m_preferences.CollapsedNavigation || width() < WideNavigationFrom;
    const int sidebarWidth = isNarrow ? Sidebar::NarrowWidth : Sidebar::WideWidth;
    m_state.IsNavigationNarrow = isNarrow;
    m_topBar->Resize(width(), sidebarWidth, isNarrow);
    m_sidebar->Apply(isNarrow, m_shown->Entry());
    m_topBar->ShowWorkspace(*m_shown);
    m_shown->SetWidth(width() - 2 * Margin - 4 - sidebarWidth);
}

void LibraryWindow::HandleKey(KeyPress& key)
{
    if (key.Is({}, Qt::Key_F5)) {
        m_shown->Refresh();
        key.Handled = true;
    } else if (key.Is(Qt::ControlModifier, Qt::Key_F)) {
        key.Handled = m_topBar->FocusSearch();
    } else if (!m_topBar->IsSearchFocused()) {
        m_shown->HandleKey(key);
    } else if (key.Is({}, Qt::Key_Down)) {
        m_shown->FocusResults(); // the key then goes there
    } else if (key.IsEnter() && !key.Modifiers) {
        m_shown->Search();
        key.Handled = true;
    }
}

void LibraryWindow::Start()
{
    UpdateLayout();
    FrameRendered += [this] { FinishStart(); };
}

/// What the window's first frame doesn't wait for.
void LibraryWindow::FinishStart()
{
    if (IsClosed() || std::exchange(m_isStarted, true))
        return;
    ShowWorkspace(*m_shown);
    m_account.Restore();
    if (m_hasTray)
        m_tray = std::make_unique<SystemTray>(AppBrand::Icon(),
                                              TrayActions{.Open = [this] { Show(); },
                                                          .Downloads =
                                                              [this] {
                                                                  Show();
                                                                  m_downloads.Entries().OpenPanel();
                                                              },
                                                          .Exit = [this] { Exit(); }},
                                              m_session);
}

void LibraryWindow::Exit()
{
    m_isExiting = true;
    Close();
    m_isExiting = false;
}

bool LibraryWindow::RefuseExit()
{
    const Activity* activity = m_state.Work.RefusingExit();
    if (!activity)
        return false;
    Show();
    activity->Show();
    m_state.Notify(activity->ExitRefusal);
    return true;
}

void LibraryWindow::DecideClose(CloseRequest& request)
{
    const bool hides = !m_isExiting && m_tray && m_tray->IsIconShown();
    request.Refused = hides || (!m_session.IsEnding() && RefuseExit());
    if (hides || !request.Refused)
        SavePreferences();
    if (hides) {
        hide();
        m_tray->NotifyHidden();
    }
}

void LibraryWindow::SavePreferences()
{
    if (!isVisible() || isMinimized() || isMaximized())
        return; // the last normal size and place stay
    m_preferences.TakePlacement(*this);
    m_preferences.Save(WindowPreferences::Filename(m_state.DataFolder), false);
}

void LibraryWindow::End()
{
    m_state.Notices.Dispose();
    if (m_tray)
        m_tray->Dispose();
    m_state.AccountClient->Dispose();
    if (m_state.Client)
        m_state.Client->Dispose();
}

}
