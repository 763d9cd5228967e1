/*
 * Turns the catalogue's parts into plain values. Results and rows come from the search controller,
 * while tabs, table and filter are read from elements in the window. Each Of reads the present
 * state anew and keeps nothing between calls.
 */
#include "desktop/review/library/CatalogueState.h"

#include "base/Text.h"
#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"
#include "desktop/panels/TabButton.h"
#include "ui/ComboBox.h"

namespace Quillmere {

ResultsState ResultsState::Of(const SearchController& results)
{
    const ListItems<DocumentSummary>& documents = results.Documents;
    const IncrementalDocumentFeed& feed = results.Feed();
    // Only the first selected row is told. Nothing selected gives -1, and then the id is left null
    // rather than read from the list.
    const int row = documents.Selected().empty() ? -1 : documents.Selected().front();
    // A feed on page 0 is told as page 1.
    return {.Selected = row < 0 ? QString() : GuidText(documents[row].Id),
            .Row = row,
            .Page = std::max(1, feed.Page()),
            .Total = feed.Total(),
            .LoadedCount = documents.Count(),
            .HasMore = feed.HasMore(),
            .LoadingMore = results.IsLoadingMore(),
            .MoreFailed = feed.Error() != nullptr};
}

List<CatalogTabState> CatalogTabState::Of(CatalogueWorkspace& library)
{
    std::vector<CatalogTabState> tabs;
    for (const TabButton* tab : FindAll<TabButton>(*library.Root())) {
        const QPointF middle = BoxOf(tab).center();
        // Hidden tabs are left out, so an index here needn't be the tab's index in the window.
        if (tab->IsShown())
            tabs.push_back({tab->ShownText(), middle.x(), middle.y()});
    }
    return tabs;
}

TableState TableState::Of(const QWidget& window)
{
    // The header's height comes from the grid's measures, not from this box.
    const QRectF table = BoxOf(FindElement(window, "documents"));
    return {.TableX = table.x(),
            .TableY = table.y(),
            .TableHeight = table.height(),
            .TableWidth = table.width(),
            .TableHeaderHeight = DocumentGrid::Measures.Header};
}

AllDocumentsState AllDocumentsState::Of(const QWidget& window)
{
    // The static cast requires the element named `updatedFilter` to be a ComboBox.
    const auto* filter = static_cast<const ComboBox*>(FindElement(window, "updatedFilter"));
    const QRectF box = BoxOf(filter);
    AllDocumentsState state{.UpdatedFilter = UpdatedFilterState{.X = box.x(),
                                                                .Y = box.y(),
                                                                .Width = box.width(),
                                                                .Height = box.height(),
                                                                .SelectedIndex = filter->SelectedIndex(),
                                                                .IsOpen = filter->IsOpen(),
                                                                .HasTooltip = !filter->ToolTipText().isEmpty()}};
    for (const Button* button : FindAll<Button>(*FindElement(window, "documents"))) {
        const bool isDownload = button->objectName() == "下载" && button->isEnabled() && !button->size().isEmpty();
        // The first usable download button whose tooltip isn't null wins; an empty tooltip that
        // isn't null counts too.
        if (isDownload && state.RowDownloadTooltip.isNull())
            state.RowDownloadTooltip = button->ToolTipText();
    }
    return state;
}

List<CatalogRowState> CatalogRowState::Of(const SearchController& results)
{
    std::vector<CatalogRowState> rows;
    for (int row = 0; row < results.Documents.Count(); row++) {
        const DocumentSummary& document = results.Documents[row];
        // The values go in by position, so they must keep the order of CatalogRowState's fields.
        // The title is told by its length in UTF-16 units: `年报` gives 2.
        rows.push_back(
            {int(document.Title.size()), document.IsAvailable, IsBlank(document.DocumentNo), document.DocumentStatus});
    }
    return rows;
}

}
