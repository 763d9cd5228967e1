#pragma once

#include "desktop/mainwindow/catalogue/DocumentGrid.h"
#include "desktop/mainwindow/catalogue/FavoritesController.h"
#include "desktop/mainwindow/catalogue/SearchController.h"
#include "desktop/panels/ListPlaceholder.h"
#include "desktop/shell/Workspace.h"

#include <QDeadlineTimer>
#include <QSet>

namespace Quillmere {

class CatalogueView;
struct CategoryCatalog;
class Connection;
class FilterBar;

/// The library: its documents, searched and narrowed down, and the user's favourites.
class CatalogueWorkspace : public QObject, public Workspace
{
public:
    CatalogueWorkspace(MainWindowState& state, Connection& connection);

    Element* Root() override;
    QString Title() const override;
    QString Entry() const override;
    void Open(const QString& entry, bool isReturning) override;
    QString SearchHint() const override;
    void Search() override;
    void Activate() override;
    void Deactivate() override { m_isActive = false; }
    void HandleKey(KeyPress& key) override;
    void FocusResults() override;
    void Refresh() override;
    void SetWidth(int width) override;

    /// Searches all documents, whatever was shown before.
    void SearchAll(const QString& text) { SwitchTo(CatalogueMode::All, text); }
    /// Sets what the tab of additions lists from now on.
    void OfferAdditions(const AdditionsRange& range) { m_additions = range; }
    void ShowAdditions(const AdditionsRange& range);
    const AdditionsRange& OfferedAdditions() const { return m_additions; }
    CatalogueMode Mode() const { return m_mode; }
    const SearchController& Results() const { return m_search; }
    const FavoriteStates& Favorites() const { return m_favorites.States(); }

    Event<const DocumentSummary&> DownloadWanted;
    Event<const DocumentSummary&> ShareWanted;
    /// The user wants to upload a document that the library doesn't have yet.
    Event<const DocumentSummary&> UploadWanted;
    /// Shows whether the document's download is being prepared. Meanwhile its button waits.
    void ShowPreparing(const QUuid& document, bool isPreparing);

private:
    void Listen();
    /// Whether the document's star is set.
    bool IsFavorite(const DocumentSummary& document) const;
    DocumentButton FavoriteButton();
    DocumentButton DownloadButton();
    DocumentButton::Look UploadLook() const;
    DocumentButton ShareButton();

    void SwitchTo(CatalogueMode mode, const QString& text = {});
    void ShowAccount();
    void ShowSearch();
    /// Loads the next page before its place comes into sight.
    void LoadAhead();
    QString ListTitle() const;
    QString CountText() const;
    ListPlaceholder::State Placeholder();
    ListPlaceholder::State NothingFound();

    void TakeCategories(const CategoryCatalog& catalog, int industryId, int classificationId);
    Task<> RefreshCategories();

    MainWindowState& m_state;
    Connection& m_connection;
    FavoritesController m_favorites;
    SearchController m_search;
    CatalogueMode m_mode = CatalogueMode::All;
    AdditionsRange m_additions;
    bool m_isActive = false;
    bool m_isSearchDue = false;
    bool m_isSearching = false;
    QSet<QUuid> m_preparing;
    QString m_connectionFailure;
    QDeadlineTimer m_categoriesExpire;
    bool m_isRefreshingCategories = false;
    CatalogueView* const m_view;
    FilterBar* const m_filters;
};

}
