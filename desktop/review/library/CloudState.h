/*
 * Declares the records in which the UI review tells about the cloud drives. CloudState is the
 * whole, with smaller records for the binding dialog, the place, the table, the tools, tiles,
 * breadcrumbs and rows; CloudServiceState stands apart and tells what the fixture counted. Their
 * two Of functions fill them from live objects, and the records keep values rather than pointers
 * to widgets.
 */
#pragma once

#include "base/Records.h"

namespace Quillmere {

class CloudReview;
class LibraryWindow;

// The code that fills this names its fields, and C++ wants such names in the order of declaration.
// Moving a field here means moving it there.
struct CloudToolState
{
    QString Id;
    QString Icon;
    QString Tooltip;
    bool Enabled = false;
    double X = 0; // the middle, as in all these
    double Y = 0;
    double Width = 0;
    double Height = 0;

    RECORD(CloudToolState, Id, Icon, Tooltip, Enabled, X, Y, Width, Height)
};
struct CloudTileState
{
    QUuid Id;
    QString Name;
    bool Selected = false;
    double X = 0;
    double Y = 0;
    double Width = 0;
    double Height = 0;

    RECORD(CloudTileState, Id, Name, Selected, X, Y, Width, Height)
};
// Filled by position, not by name. As both fields are strings, swapping them would still compile
// and would put names into Id.
struct CloudFolderState
{
    QString Id;
    QString Name;

    RECORD(CloudFolderState, Id, Name)
};
// A button of the breadcrumbs, also filled by position: enabled, text, then the middle.
struct CloudLinkState
{
    bool Enabled = false;
    QString Name;
    double X = 0;
    double Y = 0;

    RECORD(CloudLinkState, Enabled, Name, X, Y)
};
struct CloudRowState
{
    // The row among the browser's files, from 0.
    int Index = 0;
    QUuid Id;
    QString Name;
    bool Directory = false;
    QString Icon;
    QString Suffix;
    qint64 Size = 0;

    RECORD(CloudRowState, Index, Id, Name, Directory, Icon, Suffix, Size)
};

/// The window that binds a Quark drive.
struct QuarkBindingState
{
    QString QuarkAuthStatus; // absent without it
    bool QuarkAuthQrVisible = false;
    bool QuarkAuthRefreshEnabled = false;

    RECORD(QuarkBindingState, QuarkAuthStatus, QuarkAuthQrVisible, QuarkAuthRefreshEnabled)
};
struct CloudPlaceState
{
    QString Folder;
    QString Parent;
    QString Query;
    bool Active = false;
    bool Loading = false;
    // The drive refused access although there is a user.
    bool Reauthorize = false;
    bool LoggedIn = false;
    int Count = 0;
    int History = 0;

    RECORD(CloudPlaceState, Folder, Parent, Query, Active, Loading, Reauthorize, LoggedIn, Count, History)
};
struct CloudListState
{
    bool ShortDates = false;
    double TableX = 0;
    double TableY = 0;
    double TableHeight = 0;
    int RowHeight = 0;
    // The same as RowHeight.
    int HeaderHeight = 0;
    int Scroll = 0;
    bool TableFocused = false;
    int NameCells = 0;
    int NameStemLimit = 0;

    RECORD(CloudListState, ShortDates, TableX, TableY, TableHeight, RowHeight, HeaderHeight, Scroll, TableFocused,
           NameCells, NameStemLimit)
};

/// What the main window's file tells about the cloud drives.
struct CloudState
{
    std::optional<QuarkBindingState> Binding;
    QString Provider;
    double BaiduProviderX = 0;
    double BaiduProviderY = 0;
    double QuarkProviderX = 0;
    double QuarkProviderY = 0;
    std::optional<CloudPlaceState> Place;
    // Whether the placeholder is visible, which isn't the same question as whether Count is 0.
    bool Empty = false;
    QString Title;
    QString Status;
    bool More = false;
    QString MoreText;
    std::optional<CloudListState> Table;
    // Has to stay before SelectedIds: its value is worked out from the ids before they are moved
    // into that field.
    QString Selected; // the first; absent without one
    List<QUuid> SelectedIds;
    // "tile" or "list".
    QString ViewMode;
    List<CloudToolState> Toolbar;
    // Empty in the list view.
    List<CloudTileState> Tiles; // in sight
    double BackX = 0;
    double BackY = 0;
    double UpX = 0;
    double UpY = 0;
    double MoreX = 0;
    double MoreY = 0;
    double ActionX = 0;
    double ActionY = 0;
    List<CloudFolderState> Breadcrumbs;
    List<CloudLinkState> BreadcrumbButtons;
    List<CloudRowState> Rows;

    RECORD(CloudState, Inline(Binding), Provider, BaiduProviderX, BaiduProviderY, QuarkProviderX, QuarkProviderY,
           Inline(Place), Empty, Title, Status, More, MoreText, Inline(Table), Selected, SelectedIds, ViewMode, Toolbar,
           Tiles, BackX, BackY, UpX, UpY, MoreX, MoreY, ActionX, ActionY, Breadcrumbs, BreadcrumbButtons, Rows)

    static CloudState Of(LibraryWindow& window);
};

/// What the fixture for the drives has counted. Only where there is one.
struct CloudServiceState
{
    int CloudFixtureRequests = 0;
    int CloudFixtureCompleted = 0;
    int CloudFixtureBlocked = 0;
    int CloudCredentialViolations = 0;
    int CloudDownloadRequests = 0;
    // "idle" until the first download, then "downloading", and at the end "completed" or "failed".
    QString CloudDownloadState;

    RECORD(CloudServiceState, CloudFixtureRequests, CloudFixtureCompleted, CloudFixtureBlocked,
           CloudCredentialViolations, CloudDownloadRequests, CloudDownloadState)

    static CloudServiceState Of(const CloudReview& review);
};

}
