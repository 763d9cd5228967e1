/*
 * Gathers into one record how the main window stands on favourites and notices. The state of the
 * selected document comes from the library's data, that of the notice and its buttons from the
 * elements, and the write count and last kind of notice from the review.
 */
#include "desktop/review/library/WorkspaceState.h"

#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"
#include "desktop/review/DeclaredName.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/library/WorkspaceReview.h"

namespace Quillmere {

namespace {

WorkspaceButtonState Describe(const char* name, const Element* button)
{
    const QPointF middle = BoxOf(button).center();
    return {.Name = name, .Enabled = button->isEnabled(), .X = middle.x(), .Y = middle.y()};
}

/// The star of the selected document, if its row is in sight.
const Element* FavoriteButton(const LibraryWindow& window, int row)
{
    const auto* list = static_cast<const ListView*>(FindElement(window, "documents"));
    // A row of -1 must not reach ElementOf. A row without an element gives null as well, and then
    // there is no star to describe.
    const Element* shown = row < 0 ? nullptr : list->ElementOf(row);
    return shown ? FindElement(*shown, "收藏") : nullptr;
}

}

WorkspaceState WorkspaceState::Of(LibraryWindow& window, const WorkspaceReview& review)
{
    const ListItems<DocumentSummary>& documents = window.Library().Results().Documents;
    const FavoriteStates& favorites = window.Library().Favorites();
    // Only the first selected row counts. Without a selection the row is -1, and the test for row
    // >= 0 below keeps documents from being indexed with it.
    const int row = documents.Selected().empty() ? -1 : documents.Selected().front();
    const Element* notice = FindElement(window, "notice");
    const Element* undo = FindElement(*notice, "undo");
    std::vector buttons{Describe("undo", undo), Describe("dismiss", FindElement(*notice, "dismiss"))};
    // Undo and dismiss are listed even while the notice is hidden, the star only when its row has
    // an element.
    if (const Element* favorite = FavoriteButton(window, row))
        buttons.push_back(Describe("favorite", favorite));
    return {.FavoriteWrites = review.Service->FavoriteWrites,
            .FavoriteActive = row >= 0 && favorites.Find(documents[row].Id).value_or(false),
            .FavoriteBusy = favorites.IsAnyBusy(),
            .Notice = notice->isVisible(),
            .Message = Present(window.State().Notices.Current().Text),
            .Undo = undo->isVisible(),
            .NoticeKind = DeclaredName<NotificationKind::Error>(review.LastNotice),
            .Buttons = std::move(buttons)};
}

}
