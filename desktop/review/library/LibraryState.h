/*
 * Declares the complete record of the main window and three smaller ones, for the open places, the
 * files and the connection. LibraryState combines them with the records of the other areas.
 * Optional members separate a part that does not apply from one whose values happen to be zero or
 * empty. The RECORD lines name the fields again and mark how some of them are written, so they
 * have to change along with the members.
 */
#pragma once

#include "desktop/review/library/AccountState.h"
#include "desktop/review/library/AdditionsState.h"
#include "desktop/review/library/CatalogueState.h"
#include "desktop/review/library/CloudState.h"
#include "desktop/review/library/DownloadState.h"
#include "desktop/review/library/FrameState.h"
#include "desktop/review/library/LocalFilesState.h"
#include "desktop/review/library/LocalUploadState.h"
#include "desktop/review/library/WorkspaceState.h"

namespace Quillmere {

class ReviewedLibrary;

// At most one of the two flags for user shares and updates is true, as one workspace is shown at a
// time. Each probe has a value just when its flag is set.
struct OpenPlacesState
{
    bool UserSharesOpen = false;
    bool WorkspaceSearchVisible = false;
    bool StandardUpdatesOpen = false;
    List<CatalogTabState> CatalogTabs;
    std::optional<UiReviewProbe> UserSharesUi;
    std::optional<UiReviewProbe> StandardUpdatesUi;

    RECORD(OpenPlacesState, UserSharesOpen, WorkspaceSearchVisible, StandardUpdatesOpen, CatalogTabs,
           OmitNull(UserSharesUi), OmitNull(StandardUpdatesUi))

    static OpenPlacesState Of(LibraryWindow& window);
};

struct FilesState
{
    bool SettingsFoldersAvailable = false;
    // How many folders the local record lists; it is read whether or not that record is open.
    int SettingsFolderCount = 0;
    bool LocalMode = false; // the user's own files or drives are shown
    bool CloudMode = false; // the drives

    RECORD(FilesState, SettingsFoldersAvailable, SettingsFolderCount, LocalMode, CloudMode)

    static FilesState Of(LibraryWindow& window);
};

struct ConnectionState
{
    // A fixed value: ConnectionState::Of does not measure it.
    double TopbarHeight = 44;
    // Either 0 or 1, depending on whether the window has a client.
    int ConnectionRequestsStarted = 0;
    bool ReadOnlyReview = false;
    int CatalogGetRequests = 0; // the next two count with it only then
    int RejectedRequests = 0;
    int FailedResponses = 0;
    bool DownloadEnabled = false;

    RECORD(ConnectionState, TopbarHeight, ConnectionRequestsStarted, ReadOnlyReview, CatalogGetRequests,
           RejectedRequests, FailedResponses, DownloadEnabled)

    static ConnectionState Of(ReviewedLibrary& window);
};

/// The file that tells test drivers what the main window shows, key by key. What belongs together there is a record.
struct LibraryState
{
    // The id of the process that is described, by which a reader can tell several running programs
    // apart.
    qint64 ProcessId = 0;
    qint64 Handle = 0;
    std::optional<ResultsState> Results;
    double Width = 0;
    double Height = 0;
    int Dpi = 0;
    std::optional<OpenPlacesState> Places;
    std::optional<ControlsState> Controls;
    bool TrayAvailable = false;
    // Set only in a UI test whose window has a tray icon; TrayAvailable tells about the tray in
    // other runs as well.
    std::optional<TrayIconState> TrayIcon;
    std::optional<KeywordsState> Keywords;
    std::optional<NavigationState> Navigation;
    int CloudContextMenuRequests = 0;
    std::optional<SettingsState> Settings;
    // Has a value only while the local files are in front and the settings are closed.
    std::optional<UiReviewProbe> LocalUi;
    // This and the next two describe separate windows, and have a value only while the window is
    // visible.
    std::optional<UiReviewProbe> SubmissionUi;
    std::optional<UiReviewProbe> BaiduShareUi;
    std::optional<UiReviewProbe> QuarkShareUi;
    std::optional<FilesState> Files;
    std::optional<TableState> Table;
    std::optional<ConnectionState> Service;
    // Needs a review of workspaces with the library showing all documents.
    std::optional<AllDocumentsState> AllDocuments;
    bool FavoriteEnabled = false;
    List<CatalogRowState> CatalogRows; // absent elsewhere than on the real service
    // Present only when the run has fixtures for workspaces.
    std::optional<WorkspaceState> Phase3c;
    std::optional<AccountState> Account;
    std::optional<DownloadState> Download;
    std::optional<LocalUploadState> LocalUpload;
    std::optional<AdditionsState> Additions;
    std::optional<LocalFilesState> Local;
    std::optional<CloudState> Cloud;
    // Comes from the fixtures for drives, whereas Cloud is read from the window in every run.
    std::optional<CloudServiceState> CloudFixture;
    QString Connection;

    RECORD(LibraryState, ProcessId, Handle, Inline(Results), Width, Height, Dpi, Inline(Places), Inline(Controls),
           TrayAvailable, Inline(TrayIcon), Inline(Keywords), Inline(Navigation), CloudContextMenuRequests,
           Inline(Settings), OmitNull(LocalUi), OmitNull(SubmissionUi), OmitNull(BaiduShareUi), OmitNull(QuarkShareUi),
           Inline(Files), Inline(Table), Inline(Service), Inline(AllDocuments), FavoriteEnabled, OmitNull(CatalogRows),
           OmitNull(Phase3c), Account, Download, LocalUpload, Inline(Additions), Local, Cloud, Inline(CloudFixture),
           Connection)

    static LibraryState Of(ReviewedLibrary& window);
};

}
