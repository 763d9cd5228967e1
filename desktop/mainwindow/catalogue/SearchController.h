#pragma once

#include "core/service/IncrementalDocumentFeed.h"
#include "desktop/mainwindow/catalogue/AdditionsRange.h"
#include "desktop/mainwindow/catalogue/CatalogueMode.h"
#include "ui/ListItems.h"
#include "ui/Tasks.h"

namespace Quillmere {

class FavoritesController;
struct MainWindowState;

/// Finds the documents that the library lists, page by page. Only the newest search may answer.
class SearchController : public QObject
{
public:
    enum class Phase { None, Searching, Found, Failed };

    SearchController(MainWindowState& state, FavoritesController& favorites);

    /// `additions` counts in that mode alone.
    void Start(CatalogueMode mode, const SearchQuery& query, const AdditionsRange& additions = {});
    /// Empties the list. What was asked for counts no more.
    void Clear();
    /// Does nothing while a page is on its way, and after the last one.
    void LoadMore();

    Phase Current() const { return m_phase; }
    const SearchQuery& Query() const { return m_query; }
    const IncrementalDocumentFeed& Feed() const { return m_feed; }
    int Total() const { return m_feed.Total(); }
    bool IsLoadingMore() const { return m_phase == Phase::Found && m_feed.IsLoading(); }
    /// Why the last page didn't come, for the user. Empty when it did.
    const QString& Failure() const { return m_failure; }

    ListItems<DocumentSummary> Documents;
    Event<> Changed;

private:
    Task<> Load(IncrementalDocumentFeed::PageRequest page);
    Task<DocumentPage> Fetch(SearchQuery query, std::stop_token stop);
    Task<DocumentPage> FetchAdditions(SearchQuery query, std::stop_token stop);
    void Fail(const std::exception_ptr& error, const QString& token);
    void EmptyList();
    void Enter(Phase phase);

    MainWindowState& m_state;
    FavoritesController& m_favorites;
    IncrementalDocumentFeed m_feed;
    CatalogueMode m_mode = CatalogueMode::All;
    SearchQuery m_query;
    AdditionsRange m_additions;
    Phase m_phase = Phase::None;
    QString m_failure;
};

}
