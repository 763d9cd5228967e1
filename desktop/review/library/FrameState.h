/*
 * Declares the records that describe the search box, the navigation, the tray icon and the
 * settings at one moment. They hold values with defaults, and static functions fill them from the
 * window, or from the icon alone. Each RECORD line repeats the fields of its struct, so a new
 * field has to be added in both places.
 */
#pragma once

#include "desktop/review/UiReviewProbe.h"

namespace Quillmere {

// Only references to these are needed here, which keeps the main window's headers out of this one.
class LibraryWindow;
class ReviewedLibrary;

// What the main window's file tells about what surrounds the workspaces: search box, navigation and settings.

struct ControlsState
{
    double Scroll = 0; // of the documents
    bool SearchFocused = false;
    // The entry's middle; both coordinates are 0 when the sidebar has no entry with that title.
    double SubmissionEntryX = 0;
    double SubmissionEntryY = 0;
    double CollapseX = 0;
    double CollapseY = 0;
    double TaskEntryX = 0;
    double TaskEntryY = 0;
    bool TableFocused = false;
    bool Tasks = false;
    double SearchX = 0;
    double SearchY = 0;
    bool RetryConnection = false;
    // The text in the box at this moment, perhaps not searched for yet.
    QString Query;
    bool Composing = false;
    QString LastKey;
    // The text of the query that the results belong to.
    QString LastSearch;
    double ClearSearchX = 0;
    bool ClearSearchVisible = false;
    bool ResetFiltersVisible = false;

    RECORD(ControlsState, Scroll, SearchFocused, SubmissionEntryX, SubmissionEntryY, CollapseX, CollapseY, TaskEntryX,
           TaskEntryY, TableFocused, Tasks, SearchX, SearchY, RetryConnection, Query, Composing, LastKey, LastSearch,
           ClearSearchX, ClearSearchVisible, ResetFiltersVisible)

    static ControlsState Of(ReviewedLibrary& window);
};

/// The icon in the tray. Only on fixtures, while there is one.
struct TrayIconState
{
    qint64 TrayIconHandle = 0; // the desktop draws it
    int TrayIconWidth = 0;
    int TrayIconHeight = 0;

    RECORD(TrayIconState, TrayIconHandle, TrayIconWidth, TrayIconHeight)

    static TrayIconState Make();
};

// The search text left at three places of the navigation, with the middle of the button that
// resets the filters. That middle is given even while the button is hidden.
struct KeywordsState
{
    double ResetFiltersX = 0;
    double ResetFiltersY = 0;
    QString PublicKeyword;
    QString LocalKeyword;
    QString CloudKeyword;

    RECORD(KeywordsState, ResetFiltersX, ResetFiltersY, PublicKeyword, LocalKeyword, CloudKeyword)

    static KeywordsState Of(LibraryWindow& window);
};

struct NavigationEntryState
{
    QString Title;
    // The middle of the entry, while Left and Right are its edges: an entry from 10 to 210 has X =
    // 110 and Width = 200.
    double X = 0;
    double Y = 0;
    double IconWidth = 0;
    double IconHeight = 0;
    double Left = 0;
    double Right = 0;
    double Width = 0;
    double Height = 0;
    double LabelLeft = 0;
    double LabelRight = 0;
    double LabelWidth = 0;
    bool LabelVisible = false;
    QString Tooltip; // absent without one

    RECORD(NavigationEntryState, Title, X, Y, IconWidth, IconHeight, Left, Right, Width, Height, LabelLeft, LabelRight,
           LabelWidth, LabelVisible, Tooltip)
};
struct NavigationState
{
    QString ActiveNav;
    // Found by comparing titles, plus one for an open local folder.
    int SelectedNavigationCount = 0;
    bool AccountVisible = false;
    QString SearchPlaceholder;
    bool Collapsed = false;
    double SidebarLeft = 0;
    double SidebarRight = 0;
    double SidebarWidth = 0;
    double WorkspaceLeft = 0;
    double WorkspaceWidth = 0;
    double SidebarAccountBottom = 0;
    List<NavigationEntryState> Navigation;

    RECORD(NavigationState, ActiveNav, SelectedNavigationCount, AccountVisible, SearchPlaceholder, Collapsed,
           SidebarLeft, SidebarRight, SidebarWidth, WorkspaceLeft, WorkspaceWidth, SidebarAccountBottom, Navigation)

    static NavigationState Of(LibraryWindow& window);
};

struct SettingsTabState
{
    QString Title;
    // True when the tab has the style of a selected one.
    bool Selected = false;
    double X = 0;
    double Y = 0;

    RECORD(SettingsTabState, Title, Selected, X, Y)
};
/// The page with the settings. Only while it is open.
struct SettingsPanelState
{
    std::optional<UiReviewProbe> SettingsContent;
    List<SettingsTabState> SettingsTabs;

    RECORD(SettingsPanelState, SettingsContent, SettingsTabs)

    static SettingsPanelState Of(const QWidget& window);
};
struct SettingsState
{
    bool SettingsOpen = false;
    bool ShareRecognitionEnabled = false;
    int ShareDiscoveryCount = 0; // links that were copied and wait for the user
    // Lies 12 to the right of and below the element's top left corner; 0 when there is no such
    // element.
    double ShareRecognitionToggleX = 0;
    double ShareRecognitionToggleY = 0;
    int ShareProcessingTasks = 0; // of both drives
    // Has a value exactly when SettingsOpen is true.
    std::optional<SettingsPanelState> Panel;

    RECORD(SettingsState, SettingsOpen, ShareRecognitionEnabled, ShareDiscoveryCount, ShareRecognitionToggleX,
           ShareRecognitionToggleY, ShareProcessingTasks, Inline(Panel))

    static SettingsState Of(LibraryWindow& window);
};

}
