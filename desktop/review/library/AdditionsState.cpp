/*
 * Describes the notice of new documents from the tray and the window's own notice, the fixture's
 * counts and the library's list.
 */
#include "desktop/review/library/AdditionsState.h"

#include "desktop/mainwindow/LibraryWindow.h"
#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"
#include "desktop/review/fixtures/CatalogueFixture.h"

namespace Quillmere {

namespace {

void TellList(const CatalogueWorkspace& library, AdditionsState& state)
{
    // In other modes both fields keep their defaults, so an ordinary list isn't taken for new
    // documents.
    if (library.Mode() != CatalogueMode::Additions)
        return;
    const ListItems<DocumentSummary>& documents = library.Results().Documents;
    state.CatalogAdditionsPinned = !library.OfferedAdditions().Through.isEmpty();
    state.CatalogAdditionsRow = documents.Count() > 0 ? documents[0].Title : QString();
}

void TellNotice(const AdditionsNotice& notice, AdditionsState& state)
{
    // Submitted means that a text has been recorded, whether or not the tray still shows it.
    state.CatalogAdditionsNoticeSubmitted = !notice.LastText().isEmpty();
    state.CatalogAdditionsMessage = notice.LastText();
    if (const auto& last = notice.Last()) {
        state.CatalogAdditionsCursor = last->Cursor;
        state.CatalogAdditionsDay = last->Date.toString(Qt::ISODate);
    }
}

}

AdditionsState AdditionsState::Of(LibraryWindow& window, const CatalogueFixture& service)
{
    AdditionsState state{.CatalogAdditionsNoticeVisible = window.Tray() && window.Tray()->IsNotificationVisible(),
                         .CatalogAdditionsNoticeQueryCount = service.NoticeQueries};
    // The total is told only once the service has been asked; until then it is left out, not 0.
    if (service.NoticeQueries > 0)
        state.CatalogAdditionsNoticeTotal = service.AdditionsTotal();
    if (window.Additions())
        TellNotice(*window.Additions(), state);
    TellList(window.Library(), state);
    return state;
}

}
