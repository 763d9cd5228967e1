/*
 * Describes the view of the user's own files: the rows and their selection, the path above them,
 * the tabs of the folders and the cells that the list has made. LocalFilesState::Of reads the
 * browser, its panel and the grid, and the helpers each turn one of these into plain values. The
 * path is added at the end, because three fields come from one walk over it. When the local record
 * cannot be read, the result is a record with nothing but defaults.
 */
#include "desktop/review/library/LocalFilesState.h"

#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/library/LocalFilesReview.h"
#include "desktop/shell/FileCells.h"
#include "desktop/shell/FilePresentation.h"
#include "desktop/views/local/LocalFileGrid.h"
#include "desktop/views/local/LocalFilesPanel.h"
#include "ui/Button.h"

namespace Quillmere {

namespace {

// The enum's value is the index into the table, so the names must stand in the order of the enum,
// and a new kind needs a name here.
const char* NameOf(FileKind kind)
{
    constexpr const char* names[] = {"Folder", "Pdf", "Word", "Excel", "Image", "Other"};
    return names[size_t(kind)];
}

const char* NameOf(SortDirection direction)
{
    // Indexed like the table above, so it depends on the order of SortDirection in the same way.
    constexpr const char* names[] = {"None", "Ascending", "Descending"};
    return names[size_t(direction)];
}

// Lists every entry the browser holds, whether or not it is scrolled into view.
List<LocalRowState> RowsOf(const LocalBrowser& browser)
{
    std::vector<LocalRowState> rows;
    const ListItems<LocalEntry>& entries = browser.Entries();
    // The time of an entry is reported as its opening time only in the recent files; in other
    // scopes OpenedUtc stays empty.
    const bool isRecent = browser.Place().Scope == LocalScope::Recent;
    for (int row = 0; row < entries.Count(); row++) {
        const LocalEntry& entry = entries[row];
        const LocalFile& file = entry.File;
        rows.push_back({.Index = row,
                        .Name = file.Name(),
                        .Path = file.Path,
                        .Directory = file.IsDirectory,
                        .Available = !entry.IsMissing,
                        .OpenedUtc = isRecent ? std::optional(entry.Time.ToUtc()) : std::nullopt,
                        .Icon = NameOf(FilePresentation::Kind(file.IsDirectory, file.Extension())),
                        .Suffix = Present(FileNameParts::From(file.Name(), file.IsDirectory).Extension),
                        .Selected = entries.IsSelected(row)});
    }
    return rows;
}

List<QString> NamesOf(const std::vector<LocalEntry>& entries)
{
    std::vector<QString> names;
    for (const LocalEntry& entry : entries)
        names.push_back(entry.File.Name());
    return names;
}

// Counts the cells that exist in the list now and sets them beside the number made so far. If 40
// were made and 25 are left, NameCellsCreated is 40 and the other three counts are 25.
NameCellsState CellsIn(const QWidget& list, int created)
{
    const std::vector<const FileNameCell*> cells = FindAll<FileNameCell>(list);
    const int alive = int(cells.size());
    return {.NameStemLimit = WidestName(cells),
            .NameCellsTracked = alive,
            .NameCellsCreated = created,
            .NameCellsAlive = alive,
            .NameCellsAttached = alive};
}

List<LocalRootState> RootsIn(const QWidget& panel, const QStringList& folders)
{
    std::vector<LocalRootState> roots;
    for (const QString& folder : folders) {
        // The tab of a folder is named after the folder's full text, so the same string finds it.
        const Element* tab = FindElement(panel, qPrintable(folder));
        const QPointF middle = BoxOf(tab).center();
        // Folders without a visible tab are left out, so the result can be shorter than the list
        // of folders.
        if (tab && tab->IsShown())
            roots.push_back({folder, middle.x(), middle.y()});
    }
    return roots;
}

// Sorts a part of the path by its type: a button, else an icon as the separator, else a label.
// Only a button can be enabled.
BreadcrumbState Describe(const Element& part)
{
    const auto* button = dynamic_cast<const Button*>(&part);
    // A button's text belongs to its content, so that is asked instead of the button.
    const Element& text = button ? *button->Content() : part;
    const QRectF box = BoxOf(&part);
    return {.Kind = button                             ? "button"
                    : part.Kind() == ElementKind::Icon ? "separator"
                                                       : "label",
            .Name = text.ShownText(),
            .Enabled = button && button->isEnabled(),
            .X = box.center().x(),
            .Y = box.center().y(),
            .Right = box.right()};
}

// Tells the path twice: as the labels worked out from the place, and as the elements that are on
// the screen. A reader can compare the two.
void TellPath(const QWidget& panel, const LocalPlace& place, const QStringList& folders, LocalFilesState& state)
{
    std::vector<QString> labels;
    for (const BreadcrumbSegment& segment : BreadcrumbsOf(place, folders))
        labels.push_back(segment.Label);
    const auto* path = static_cast<const Border*>(FindElement(panel, "breadcrumbs"));
    std::vector<BreadcrumbState> parts;
    // The path may have no content yet; then the list of parts is empty, while the labels are
    // still given.
    if (const auto* row = static_cast<const Panel*>(path->Content())) {
        for (const Element* part : row->Children())
            parts.push_back(Describe(*part));
    }
    state.Breadcrumbs = labels;
    state.BreadcrumbRight = BoxOf(path).right();
    state.BreadcrumbParts = parts;
}

}

// Gives the width in the layout of the widest name, taken from the second child of each cell.
// Without cells it is 0.
int WidestName(const std::vector<const FileNameCell*>& cells)
{
    int widest = 0;
    for (const FileNameCell* cell : cells)
        widest = std::max(widest, cell->Children()[1]->width());
    return widest;
}

LocalFilesState LocalFilesState::Of(LocalLibraryView& files, LocalFilesReview& review, bool isBusy)
{
    // Returns before anything of the browser or its panel is read.
    if (files.Library().IsUnreadable())
        return {};
    const LocalBrowser& browser = files.Browser();
    const ListItems<LocalEntry>& entries = browser.Entries();
    const LocalFilesPanel& panel = *browser.Panel();
    const LocalFileGrid& list = *panel.Grid();
    const QPointF menu = BoxOf(FindElement(panel, "menu")).center();
    const QRectF box = BoxOf(&list);
    const QStringList& headers = list.Headers();
    // CreatedCells() does more than read: it settles the cells noted since the last call, adding
    // those that still exist within the list, so cells destroyed before this point are not
    // counted.
    LocalFilesState state{.MenuX = menu.x(),
                          .MenuY = menu.y(),
                          .Folder = browser.Place().Folder.isEmpty() ? QString() : browser.Place().Folder,
                          .Query = Present(browser.SearchText()),
                          .Scope = int(browser.Place().Scope),
                          .Count = entries.Count(),
                          .Busy = isBusy,
                          .Message = Present(FindElement(panel, "status")->ShownText()),
                          .SelectedCount = int(entries.Selected().size()),
                          .Table = LocalTableState{box.x(), box.y(), box.width(), box.height()},
                          .NameCells = CellsIn(list, review.CreatedCells()),
                          .Loading = browser.IsListing(),
                          .LoadRevision = browser.Listings(),
                          .Scroll = double(list.Offset()),
                          .TableFocused = list.HasFocus(),
                          .SortColumn = list.SortedColumn(),
                          .SortDirection = NameOf(list.Direction()),
                          .Columns = std::vector<QString>(headers.begin(), headers.end()),
                          .Rows = RowsOf(browser),
                          .SelectedNames = NamesOf(entries.SelectedItems()),
                          .Roots = RootsIn(panel, files.Library().Folders)};
    // The folders are the same ones that RootsIn gets, as the labels are worked out relative to
    // them.
    TellPath(panel, browser.Place(), files.Library().Folders, state);
    return state;
}

}
