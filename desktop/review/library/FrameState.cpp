/*
 * Turns what an open main window shows around its workspaces into plain records of positions,
 * texts and flags. The functions find elements by name, measure them with BoxOf and return the
 * record by value. The navigation's list is built first, since it becomes part of its record and
 * is also the input for counting the selected entries. The page with the settings is described
 * only while it is open, as its tabs must exist by then.
 */
#include "desktop/review/library/FrameState.h"

#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"
#include "desktop/panels/NavigationPane.h"
#include "desktop/review/library/ReviewedLibrary.h"
#include "ui/Icon.h"
#include "ui/TextInput.h"
#include "ui/icons/AppBrand.h"

namespace Quillmere {

namespace {

/// The middle of an entry of the navigation; empty when there is none.
QPointF EntryIn(const QWidget& window, const char* title)
{
    // The sidebar must exist under this name. Titles are compared as shown, so renaming an entry
    // in the navigation means changing the callers' strings too.
    for (const NavigationItem* entry : FindAll<NavigationItem>(*FindElement(window, "sidebar"))) {
        if (entry->Title() == title)
            return BoxOf(entry).center();
    }
    // A missing entry thus reaches the record as X = 0 and Y = 0, not as an absent value.
    return {};
}

// Measures the whole entry and its label separately, so that a reader can tell whether the label
// fits within the entry. An empty tooltip is turned into a null string.
NavigationEntryState Describe(const NavigationItem& entry)
{
    const QRectF box = BoxOf(&entry);
    // The label is taken by position, as the second of the entry's cells. Putting another cell
    // before it would make the label's fields describe the wrong element.
    const Element* name = entry.Cells()->Children()[1];
    const QRectF label = BoxOf(name);
    return {.Title = entry.Title(),
            .X = box.center().x(),
            .Y = box.center().y(),
            .IconWidth = double(entry.Picture()->width()),
            .IconHeight = double(entry.Picture()->height()),
            .Left = box.left(),
            .Right = box.right(),
            .Width = box.width(),
            .Height = box.height(),
            .LabelLeft = label.left(),
            .LabelRight = label.right(),
            .LabelWidth = label.width(),
            .LabelVisible = name->IsShown(),
            .Tooltip = entry.ToolTipText().isEmpty() ? QString() : entry.ToolTipText()};
}

// Names the place by its kind: the catalogue's mode when the workspace is not local, otherwise the
// drives, a folder or the local view's own title.
QString ActivePlace(LibraryWindow& window)
{
    const AppSettings::Workspace place = window.Places().Kind();
    // This Describe is the overload for a catalogue mode, not the one above for an entry.
    if (!place.Local)
        return Describe(window.Library().Mode()).Title;
    const bool isInFolder = window.LocalFiles().Browser().Place().Scope == LocalScope::Folder;
    // The drives are tested first, because the local browser can still stand in a folder while
    // they are shown.
    return place.Cloud ? "我的网盘" : isInFolder ? "目录" : window.LocalFiles().Title();
}

// Counts the entries whose title is that of the open place. The settings take precedence over the
// workspace behind them.
int CountSelected(LibraryWindow& window, const List<NavigationEntryState>& entries)
{
    const QString selected = window.Settings().IsOpen() ? "设置" : window.Places().Shown().Entry();
    const auto count = std::ranges::count(entries, selected, &NavigationEntryState::Title);
    // The whole kind is compared, so a place with Cloud set as well does not match, whatever
    // folder the local browser is in.
    const bool isInFolder = window.Places().Kind() == AppSettings::Workspace{.Local = true} &&
                            window.LocalFiles().Browser().Place().Scope == LocalScope::Folder;
    // The flag adds 0 or 1: a folder open in a workspace whose name matches no entry gives 0 + 1 =
    // 1.
    return int(count) + isInFolder; // its tab
}

}

ControlsState ControlsState::Of(ReviewedLibrary& window)
{
    // The casts are not checked at run time, so these two names must stay with a ListView and a
    // TextInput.
    const auto* documents = static_cast<const ListView*>(FindElement(window, "documents"));
    const auto* search = static_cast<const TextInput*>(FindElement(window, "search"));
    const Element* clear = FindElement(window, "clearSearch");
    const QPointF submissions = EntryIn(window, "我的投稿"), tasks = EntryIn(window, "下载任务"),
                  collapse = BoxOf(FindElement(window, "collapse")).center(), box = BoxOf(search).center();
    // Query is what the box holds now and LastSearch what the results were asked for, so the two
    // can differ while somebody types. ClearSearchX is measured whether or not the button is
    // shown; ClearSearchVisible tells which.
    return {.Scroll = double(documents->Offset()),
            .SearchFocused = search->HasFocus(),
            .SubmissionEntryX = submissions.x(),
            .SubmissionEntryY = submissions.y(),
            .CollapseX = collapse.x(),
            .CollapseY = collapse.y(),
            .TaskEntryX = tasks.x(),
            .TaskEntryY = tasks.y(),
            .TableFocused = documents->HasFocus(),
            .Tasks = window.Downloads().Entries().IsPanelOpen(),
            .SearchX = box.x(),
            .SearchY = box.y(),
            .RetryConnection = FindElement(window, "reconnect")->IsShown(),
            .Query = Present(search->Text()),
            .Composing = search->IsComposing(),
            .LastKey = window.LastKey(),
            .LastSearch = Present(window.Library().Results().Query().Text),
            .ClearSearchX = BoxOf(clear).center().x(),
            .ClearSearchVisible = clear->IsShown(),
            .ResetFiltersVisible = FindElement(window, "resetFilters")->IsShown()};
}

TrayIconState TrayIconState::Make()
{
    // Qt may answer with less than the 32 by 32 asked for, when the icon has no picture that
    // large.
    const QSize size = AppBrand::Icon().actualSize({32, 32});
    return {.TrayIconWidth = size.width(), .TrayIconHeight = size.height()};
}

KeywordsState KeywordsState::Of(LibraryWindow& window)
{
    const QPointF reset = BoxOf(FindElement(window, "resetFilters")).center();
    // The texts are looked up by the title of the navigation entry, so these strings act as keys.
    const auto keyword = [&](const char* entry) { return Present(window.Places().LeftSearchText(entry)); };
    return {.ResetFiltersX = reset.x(),
            .ResetFiltersY = reset.y(),
            .PublicKeyword = keyword("全部资料"),
            .LocalKeyword = keyword("本地文件"),
            .CloudKeyword = keyword("我的网盘")};
}

NavigationState NavigationState::Of(LibraryWindow& window)
{
    const Element* sidebar = FindElement(window, "sidebar");
    const Element* account = FindElement(window, "accountEntry");
    const QRectF side = BoxOf(sidebar), workspace = BoxOf(window.Places().Places());
    std::vector<NavigationEntryState> entries;
    for (const NavigationItem* entry : FindAll<NavigationItem>(*sidebar))
        entries.push_back(Describe(*entry));
    // Finished before the record is built, because CountSelected reads it there.
    const List<NavigationEntryState> navigation = std::move(entries);
    return {.ActiveNav = ActivePlace(window),
            .SelectedNavigationCount = CountSelected(window, navigation),
            .AccountVisible = account->IsShown(),
            .SearchPlaceholder = Present(FindElement(window, "search")->Own().Placeholder),
            .Collapsed = window.State().IsNavigationNarrow,
            .SidebarLeft = side.left(),
            .SidebarRight = side.right(),
            .SidebarWidth = side.width(),
            .WorkspaceLeft = workspace.left(),
            .WorkspaceWidth = workspace.width(),
            .SidebarAccountBottom = BoxOf(account).bottom(),
            .Navigation = navigation};
}

SettingsPanelState SettingsPanelState::Of(const QWidget& window)
{
    std::vector<SettingsTabState> tabs;
    for (const Button* tab : FindAll<Button>(*FindElement(window, "settingsTabs"))) {
        const QPointF middle = BoxOf(tab).center();
        // The selection is read from the style's name, so a renamed style would report every tab
        // as not selected. The values follow the order of the fields in SettingsTabState.
        tabs.push_back({tab->Text(), tab->Own().Style == "settings-selected", middle.x(), middle.y()});
    }
    return {.SettingsContent = UiReviewProbe::Of(FindElement(window, "settingsContent")), .SettingsTabs = tabs};
}

SettingsState SettingsState::Of(LibraryWindow& window)
{
    const bool isOpen = window.Settings().IsOpen();
    const Element* recognition = FindElement(window, "shareRecognition");
    ImportController& imports = window.Imports();
    // A point just inside the top left corner, not the middle: an element at (300, 200) gives
    // (312, 212). Without the element it is (0, 0).
    const QPointF toggle = recognition ? BoxOf(recognition).topLeft() + QPointF(12, 12) : QPointF();
    return {.SettingsOpen = isOpen,
            .ShareRecognitionEnabled = window.State().Settings.ShareRecognitionEnabled(),
            .ShareDiscoveryCount = imports.Links().CountWaiting(),
            .ShareRecognitionToggleX = toggle.x(),
            .ShareRecognitionToggleY = toggle.y(),
            .ShareProcessingTasks = imports.Queue("baidu").Count() + imports.Queue("quark").Count(),
            .Panel = isOpen ? std::optional(SettingsPanelState::Of(window)) : std::nullopt};
}

}
