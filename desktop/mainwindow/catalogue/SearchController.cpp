/*
 * Runs a search over the catalogue, the favorites or the latest additions and gathers its pages in
 * one list. Start resets the feed and the list, and LoadMore then asks the feed which page is due;
 * Load fetches that page through Fetch and appends it or hands the error to Fail. The phase and
 * the failure text change before Changed fires, so listeners read a finished state.
 */
#include "desktop/mainwindow/catalogue/SearchController.h"

#include "core/service/News.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/catalogue/FavoritesController.h"
#include "desktop/shell/UserMessages.h"

namespace Quillmere {

SearchController::SearchController(MainWindowState& state, FavoritesController& favorites)
    : m_state(state), m_favorites(favorites)
{
}

void SearchController::Start(CatalogueMode mode, const SearchQuery& query, const AdditionsRange& additions)
{
    m_mode = mode;
    m_additions = additions;
    m_query = query;
    m_feed.Reset(query);
    // Set without Enter: Load enters this same phase again, and Changed then fires after the old
    // list has gone.
    m_phase = Phase::Searching;
    EmptyList();
    LoadMore();
}

void SearchController::Clear()
{
    m_feed.Clear();
    EmptyList();
    Enter(Phase::None);
}

void SearchController::EmptyList()
{
    // Freeing thousands of documents would make the window hang.
    Spawn(this, OnWorker(this, [](std::vector<DocumentSummary>) {}, Documents.Set({})));
}

void SearchController::Enter(Phase phase)
{
    m_phase = phase;
    m_failure.clear();
    Changed();
}

void SearchController::LoadMore()
{
    if (const auto page = m_feed.NextPage())
        Spawn(this, Load(*page));
}

Task<> SearchController::Load(IncrementalDocumentFeed::PageRequest page)
{
    // Turns false once the page's request is stopped, so a late answer leaves the list and the
    // phase alone.
    const StillMine mine(this, {page.Request.Stop});
    // Taken before the wait, so that Fail passes on the session in force when the page was asked
    // for.
    const QString token = m_state.User.Token();
    // The phase stays, but the last failure is cleared and listeners learn that a page is on its
    // way.
    Enter(m_phase);
    std::optional<std::vector<DocumentSummary>> added;
    try {
        added = m_feed.Take(page, co_await Fetch(page.Query, page.Request.Stop));
    } catch (const std::exception&) {
        m_feed.Fail(page, std::current_exception());
    }
    if (!mine)
        co_return;
    if (!added)
        co_return Fail(m_feed.Error(), token);
    Documents.Append(*added);
    Enter(Phase::Found);
}

Task<DocumentPage> SearchController::Fetch(SearchQuery query, std::stop_token stop)
{
    switch (m_mode) {
    case CatalogueMode::Favorites: return m_favorites.Fetch(query, stop);
    case CatalogueMode::Additions: return FetchAdditions(query, stop);
    default: return OnWorker(this, &LibraryClient::Search, m_state.Client, query, stop);
    }
}

/// The first page tells where the range begins and ends, so that later ones stay in it while more documents are added.
Task<DocumentPage> SearchController::FetchAdditions(SearchQuery query, std::stop_token stop)
{
    const CatalogAdditionPage page =
        co_await OnWorker(this, &LibraryClient::CatalogAdditions, m_state.Client, m_additions.After,
                          m_additions.Through, query.Page, query.PageSize, stop);
    // A stopped request must not write here, since m_additions may belong to the next search by
    // now.
    if (!stop.stop_requested()) {
        if (m_additions.After.isEmpty())
            m_additions.After = page.After;
        if (m_additions.Through.isEmpty())
            m_additions.Through = page.Through;
    }
    co_return DocumentPage{page.Items, page.Page, page.PageSize, page.Total};
}

void SearchController::Fail(const std::exception_ptr& error, const QString& token)
{
    if (m_mode == CatalogueMode::Favorites && m_state.User.EndIfRefused(error, token))
        return m_state.User.IsSignedIn() ? LoadMore() : Clear();
    // A failure while Searching leaves nothing to show. In Found, the phase stays and so do the
    // documents that came before.
    const bool isFirstPage = m_phase == Phase::Searching;
    m_phase = isFirstPage ? Phase::Failed : m_phase;
    m_failure = UserMessages::For(error, isFirstPage ? "SearchAsync" : "LoadMore");
    Changed();
}

}
