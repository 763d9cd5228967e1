/*
 * Gathers one record of everything the main window shows, by asking each area for its own part.
 * LibraryState::Of first fills the parts that every run has, then hands the record to TellModes,
 * which adds those that depend on the run's mode and fixtures. Parts that do not apply stay
 * without a value. Windows beside the main one are found among the program's top-level widgets by
 * their object name.
 */
#include "desktop/review/library/LibraryState.h"

#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"
#include "desktop/review/library/ReviewedLibrary.h"

#include <QApplication>

namespace Quillmere {

namespace {

/// Probes what the user has before them only while a condition holds.
std::optional<UiReviewProbe> ProbeIf(bool isShown, const Element* element)
{
    // The element is probed only when the condition holds, so it need not be in a fit state
    // otherwise.
    return isShown ? std::optional(UiReviewProbe::Of(element)) : std::nullopt;
}

/// The same for a window beside the main one.
std::optional<UiReviewProbe> ProbeOfWindow(const char* name)
{
    for (const QWidget* window : QApplication::topLevelWidgets()) {
        // A hidden window counts as absent. The name must belong to a Window, as the cast below
        // does not check it.
        if (window->objectName() == name && window->isVisible())
            return UiReviewProbe::Of(static_cast<const Window*>(window)->Content());
    }
    return {};
}

// Each part has its own condition, and several can hold in one run. Fixtures that only some runs
// have are dereferenced behind the condition for them.
void TellModes(ReviewedLibrary& window, LibraryState& state)
{
    const LibraryFixtures& fixtures = window.Fixtures();
    if (fixtures.Workspaces)
        state.Phase3c = WorkspaceState::Of(window, *fixtures.Workspaces);
    if (fixtures.Drives)
        state.CloudFixture = CloudServiceState::Of(*fixtures.Drives);
    const CatalogueWorkspace& library = window.Library();
    // Compares addresses, since Shown() gives the workspace as its base type and the question is
    // whether it is this very object.
    const bool isLibrary = &window.Places().Shown() == &window.Library();
    if (fixtures.Mode.IsUiTest && window.Tray())
        state.TrayIcon = TrayIconState::Make();
    // Needs three things at once: a review of workspaces, the library in front, and its mode for
    // all documents. In another mode the part stays empty.
    if (fixtures.IsWorkspaceReview() && isLibrary && library.Mode() == CatalogueMode::All)
        state.AllDocuments = AllDocumentsState::Of(window);
    if (fixtures.Mode.IsReadOnly)
        state.CatalogRows = CatalogRowState::Of(library.Results());
    if (fixtures.Mode.IsAdditions)
        state.Additions = AdditionsState::Of(window, *fixtures.Catalogue);
}

}

OpenPlacesState OpenPlacesState::Of(LibraryWindow& window)
{
    // User shares are recognized by the name of their navigation entry, whereas news is a mode of
    // the library and therefore needs both the workspace and its mode to match.
    Workspace& shown = window.Places().Shown();
    const bool isUserShares = shown.Entry() == "用户分享";
    const bool isNews = &shown == &window.Library() && window.Library().Mode() == CatalogueMode::News;
    return {.UserSharesOpen = isUserShares,
            .WorkspaceSearchVisible = FindElement(window, "searchArea")->IsShown(),
            .StandardUpdatesOpen = isNews,
            .CatalogTabs = CatalogTabState::Of(window.Library()),
            .UserSharesUi = ProbeIf(isUserShares, shown.Root()),
            .StandardUpdatesUi = ProbeIf(isNews, FindElement(window, "standardUpdates"))};
}

FilesState FilesState::Of(LibraryWindow& window)
{
    const LocalLibrary& record = window.LocalFiles().Library();
    const AppSettings::Workspace place = window.Places().Kind();
    // The two modes are not exclusive: the drives are a local place too, so with them LocalMode
    // and CloudMode can both be true.
    return {.SettingsFoldersAvailable = record.IsOpen(),
            .SettingsFolderCount = int(record.Folders.Get().size()),
            .LocalMode = place.Local,
            .CloudMode = place.Cloud};
}

ConnectionState ConnectionState::Of(ReviewedLibrary& window)
{
    const LibraryFixtures& fixtures = window.Fixtures();
    const ReadOnlyCatalogue::Counters& requests = fixtures.RealCatalogue.Requests();
    // Not a running count: it is 1 as soon as there is a client and 0 before. The three numbers
    // after it come from the counters of the real catalogue.
    return {.ConnectionRequestsStarted = window.State().Client ? 1 : 0,
            .ReadOnlyReview = fixtures.Mode.IsReadOnly,
            .CatalogGetRequests = requests.Passed,
            .RejectedRequests = requests.Refused,
            .FailedResponses = requests.Failed,
            .DownloadEnabled = window.State().DownloadEnabled};
}

LibraryState LibraryState::Of(ReviewedLibrary& window)
{
    const LibraryFixtures& fixtures = window.Fixtures();
    LocalLibraryView& files = window.LocalFiles();
    // Open settings cover the files, so these are then not probed even though their workspace is
    // still the one shown.
    const bool isLocal = &window.Places().Shown() == &files && !window.Settings().IsOpen();
    const bool isBusy = window.State().Work.RefusingSettings();
    // The initializers must keep the order in which the header declares the fields. The fixtures
    // for accounts and local files are dereferenced, so they must exist in every run that gets
    // here, while the one for downloads is passed on as a pointer.
    LibraryState state{.ProcessId = QCoreApplication::applicationPid(),
                       .Handle = HandleOf(&window),
                       .Results = ResultsState::Of(window.Library().Results()),
                       .Width = double(window.width()),
                       .Height = double(window.height()),
                       .Dpi = DpiOf(window),
                       .Places = OpenPlacesState::Of(window),
                       .Controls = ControlsState::Of(window),
                       .TrayAvailable = window.Tray() != nullptr,
                       .Keywords = KeywordsState::Of(window),
                       .Navigation = NavigationState::Of(window),
                       .CloudContextMenuRequests = window.CloudMenus(),
                       .Settings = SettingsState::Of(window),
                       .LocalUi = ProbeIf(isLocal, files.Root()),
                       .SubmissionUi = ProbeOfWindow("submissions"),
                       .BaiduShareUi = ProbeOfWindow("baiduShares"),
                       .QuarkShareUi = ProbeOfWindow("quarkShares"),
                       .Files = FilesState::Of(window),
                       .Table = TableState::Of(window),
                       .Service = ConnectionState::Of(window),
                       .FavoriteEnabled = window.State().May.KeepFavorites,
                       .Account = AccountState::Of(window, *fixtures.Accounts),
                       .Download = DownloadState::Of(window, fixtures.Downloads.get()),
                       .LocalUpload = LocalUploadState::Make(),
                       .Local = LocalFilesState::Of(files, *fixtures.LocalFiles, isBusy),
                       .Cloud = CloudState::Of(window),
                       .Connection = Present(FindElement(window, "connectionStatus")->ShownText())};
    // Comes last, as it only fills in fields that the initializer above has left out.
    TellModes(window, state);
    return state;
}

}
