/*
 * Takes a snapshot of the cloud drives in a LibraryWindow, as plain values for the UI review.
 * CloudState::Of gets the browser, its files and its panel, finds the panel's elements by name,
 * and leaves the larger parts of the result to the helpers. Place, folders and rows come from the
 * browser's own data, while tools, tiles, links and positions are read from the widgets, so that
 * one can be checked against the other. CloudServiceState::Of copies the fixture's counters and
 * the state of the review's own download.
 */
#include "desktop/review/library/CloudState.h"

#include "desktop/panels/account/LoginDialog.h"
#include "desktop/review/DeclaredName.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/library/CloudReview.h"
#include "desktop/review/library/LocalFilesState.h"
#include "desktop/shell/FileCells.h"
#include "desktop/shell/FilePresentation.h"
#include "desktop/views/cloud/CloudFilesPanel.h"
#include "desktop/views/cloud/CloudLibraryView.h"
#include "ui/Button.h"

#include <QApplication>

namespace Quillmere {

namespace {

// The centre of the element's box, a point to click: a box from x = 10 with a width of 40 gives x
// = 30.
QPointF MiddleOf(const Element* element)
{
    return BoxOf(element).center();
}

// Searches the program's top-level windows, because the dialog isn't part of the panel, and reads
// the first that fits.
QuarkBindingState BindingOf()
{
    for (const QWidget* window : QApplication::topLevelWidgets()) {
        // The class alone doesn't decide: the title must be the Quark one too, and a dialog that
        // exists but is hidden doesn't count.
        const bool isBinding = dynamic_cast<const LoginDialog*>(window) && window->isVisible() &&
                               window->windowTitle() == LoginTexts::Quark.Title;
        if (isBinding)
            return {.QuarkAuthStatus = FindElement(*window, "state")->ShownText(),
                    .QuarkAuthQrVisible = FindElement(*window, "code")->isVisible(),
                    .QuarkAuthRefreshEnabled = FindElement(*window, "refresh")->isEnabled()};
    }
    // Still a record, not nothing: the status is a null string and both flags are false.
    // CloudState::Binding therefore has a value even without a dialog.
    return {};
}

// Joins what the browser knows with what the account knows. A refusal counts as Reauthorize only
// if there is a user; without one it is simply a missing sign-in, which LoggedIn shows.
CloudPlaceState PlaceOf(const CloudBrowser& browser, const Account& user)
{
    return {.Folder = browser.Way().CurrentId(),
            .Parent = browser.Way().ParentId(),
            .Query = Present(browser.SearchText()),
            .Active = browser.IsActive(),
            .Loading = browser.IsLoading(),
            .Reauthorize = browser.IsRefused() && user.User(),
            .LoggedIn = user.IsSignedIn(),
            .Count = browser.Files().Count(),
            .History = browser.Way().WayBack()};
}

// Describes the list view, even while the panel shows tiles. The header is as high as a row, so
// both heights come from the same constant. NameCells counts the cells found in the table, not the
// files.
CloudListState TableOf(const CloudFilesPanel& panel, const ListView& table)
{
    const QRectF box = BoxOf(&table);
    const std::vector<const FileNameCell*> cells = FindAll<FileNameCell>(table);
    return {.ShortDates = panel.IsNarrow(),
            .TableX = box.x(),
            .TableY = box.y(),
            .TableHeight = box.height(),
            .RowHeight = CloudFilesPanel::RowHeight,
            .HeaderHeight = CloudFilesPanel::RowHeight,
            .Scroll = table.Offset(),
            .TableFocused = table.hasFocus(),
            .NameCells = int(cells.size()),
            .NameStemLimit = WidestName(cells)};
}

// Tells the five tools in the fixed order of the names below, whatever their places on the screen.
List<CloudToolState> ToolsOf(const CloudFilesPanel& panel)
{
    std::vector<CloudToolState> tools;
    for (const char* id : {"upload", "newFolder", "operations", "list", "tile"}) {
        // Neither this cast nor the one to Icon is checked. Each of the names must belong to a
        // Button whose content is an Icon; a tool with other content needs its own handling here.
        const auto* button = static_cast<const Button*>(FindElement(panel, id));
        const QRectF box = BoxOf(button);
        const AppIconKind icon = static_cast<const Icon*>(button->Content())->Picture();
        tools.push_back({.Id = id,
                         .Icon = DeclaredName<AppIconKind::FilePresentation>(icon),
                         .Tooltip = button->ToolTipText(),
                         .Enabled = button->isEnabled(),
                         .X = box.center().x(),
                         .Y = box.center().y(),
                         .Width = box.width(),
                         .Height = box.height()});
    }
    return tools;
}

// Tells only the rows for which the view has an element, so an entry's position isn't its row. If
// just rows 4 to 6 of 20 have one, the result has three entries and the first is files[4]; the Id
// tells which file it is.
List<CloudTileState> TilesOf(const ListItems<CloudFile>& files, const ListView& tiles)
{
    std::vector<CloudTileState> shown;
    for (int row = 0; row < files.Count(); row++) {
        const Element* tile = tiles.ElementOf(row);
        if (!tile)
            continue;
        const QRectF box = BoxOf(tile);
        shown.push_back({.Id = files[row].Id,
                         .Name = files[row].Name,
                         .Selected = files.IsSelected(row),
                         .X = box.center().x(),
                         .Y = box.center().y(),
                         .Width = box.width(),
                         .Height = box.height()});
    }
    return shown;
}

// The way to the current folder as the navigation keeps it, in the order of its path. LinksOf
// tells what the panel makes of it.
List<CloudFolderState> FoldersOf(const CloudNavigationState& way)
{
    std::vector<CloudFolderState> folders;
    for (const CloudLocation& folder : way.Path())
        folders.push_back({folder.Id, folder.Name});
    return folders;
}

List<CloudLinkState> LinksOf(const Element& path)
{
    std::vector<CloudLinkState> links;
    for (const Button* link : FindAll<Button>(path))
        links.push_back({link->isEnabled(), link->Text(), MiddleOf(link).x(), MiddleOf(link).y()});
    return links;
}

// Unlike TilesOf, this covers all files the browser holds, in sight or not, so Index is both the
// row and the position in the result.
List<CloudRowState> RowsOf(const ListItems<CloudFile>& files)
{
    std::vector<CloudRowState> rows;
    for (int row = 0; row < files.Count(); row++) {
        const CloudFile& file = files[row];
        // Worked out once for both the icon and Suffix, so the two can't disagree. The directory
        // flag goes in as well, since a folder's name may contain a dot.
        const QString suffix = FileNameParts::From(file.Name, file.IsDirectory).Extension;
        rows.push_back({.Index = row,
                        .Id = file.Id,
                        .Name = file.Name,
                        .Directory = file.IsDirectory,
                        .Icon = DeclaredName<FileKind::Other>(FilePresentation::Kind(file.IsDirectory, suffix)),
                        .Suffix = suffix,
                        .Size = file.SizeBytes});
    }
    return rows;
}

}

CloudState CloudState::Of(LibraryWindow& window)
{
    const CloudBrowser& browser = window.Drives().Browser();
    const ListItems<CloudFile>& files = browser.Files();
    const CloudFilesPanel& panel = *browser.Panel();
    const auto* table = static_cast<const ListView*>(FindElement(panel, "files"));
    const ListView& shown = panel.Shown();
    // Compares addresses: the panel shows either the list found above or another view, which is
    // then taken for the tiles.
    const bool isTiles = &shown != table;
    // Sought in the view on show rather than in the whole panel, so that Empty, Title and the
    // action belong to what the user sees.
    const Element* placeholder = FindElement(shown, "placeholder");
    const Element* more = FindElement(panel, "more");
    // Measured without asking whether the buttons are visible. A reader should look at Empty
    // before it uses the action's position, and at More before that of "more".
    const QPointF baidu = MiddleOf(FindElement(panel, "baidu")), quark = MiddleOf(FindElement(panel, "quark")),
                  back = MiddleOf(FindElement(panel, "back")), up = MiddleOf(FindElement(panel, "up")),
                  action = MiddleOf(FindElement(*placeholder, "action"));
    std::vector<QUuid> selected;
    for (const int row : files.Selected())
        selected.push_back(files[row].Id);
    // The order of the fields matters here. Initializers in braces run from first to last, so
    // Selected still sees the ids before SelectedIds moves them away. Selected is the name of the
    // first selected row, or a null string without a selection.
    return {.Binding = BindingOf(),
            .Provider = browser.Drive().Provider,
            .BaiduProviderX = baidu.x(),
            .BaiduProviderY = baidu.y(),
            .QuarkProviderX = quark.x(),
            .QuarkProviderY = quark.y(),
            .Place = PlaceOf(browser, window.State().Drives.User),
            .Empty = placeholder->isVisible(),
            .Title = Present(FindElement(*placeholder, "title")->ShownText()),
            .Status = Present(FindElement(panel, "status")->ShownText()),
            .More = more->isVisible(),
            .MoreText = Present(more->ShownText()),
            .Table = TableOf(panel, *table),
            .Selected = selected.empty() ? QString() : files[files.Selected()[0]].Name,
            .SelectedIds = std::move(selected),
            .ViewMode = isTiles ? "tile" : "list",
            .Toolbar = ToolsOf(panel),
            .Tiles = isTiles ? TilesOf(files, shown) : List<CloudTileState>::Empty(),
            .BackX = back.x(),
            .BackY = back.y(),
            .UpX = up.x(),
            .UpY = up.y(),
            .MoreX = MiddleOf(more).x(),
            .MoreY = MiddleOf(more).y(),
            .ActionX = action.x(),
            .ActionY = action.y(),
            .Breadcrumbs = FoldersOf(browser.Way()),
            .BreadcrumbButtons = LinksOf(*FindElement(panel, "breadcrumbs")),
            .Rows = RowsOf(files)};
}

// The counters are copied as they stand now; a later request needs a new call. The download's
// state comes from the review, which runs the download itself.
CloudServiceState CloudServiceState::Of(const CloudReview& review)
{
    const CloudDrivesFixture& fixture = *review.Service;
    return {.CloudFixtureRequests = fixture.Requests,
            .CloudFixtureCompleted = fixture.Completed,
            .CloudFixtureBlocked = fixture.Blocked,
            .CloudCredentialViolations = fixture.CredentialViolations,
            .CloudDownloadRequests = fixture.DownloadRequests,
            .CloudDownloadState = review.DownloadState};
}

}
