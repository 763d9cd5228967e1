#pragma once

#include "desktop/mainwindow/catalogue/CatalogueMode.h"
#include "desktop/mainwindow/catalogue/DocumentGrid.h"
#include "desktop/panels/ListPlaceholder.h"

#include <QTimer>

#include <map>

namespace Quillmere {

class FilterBar;
class LibraryClient;
class StandardUpdatesPanel;
class TabButton;

/// The library as the user sees it: modes and filters above the list of documents or news.
class CatalogueView : public Border
{
public:
    /// `closedTabs` are the titles of tabs that are left out.
    CatalogueView(ListItems<DocumentSummary>& documents, const std::vector<DocumentButton>& buttons,
                  std::shared_ptr<LibraryClient> newsClient, const QStringList& closedTabs);

    FilterBar* Filters() const { return m_filters; }
    DocumentGrid* Grid() const { return m_grid; }
    StandardUpdatesPanel* News() const { return m_news; }

    void ShowMode(CatalogueMode mode);
    void ShowTitle(const QString& title, const QString& count);
    /// Says why there are no documents. An empty title shows the documents again.
    void ShowPlaceholder(const ListPlaceholder::State& state);
    /// Says that the next page is loading or, with a `failure`, that it didn't come.
    void ShowPaging(bool isLoading, const QString& failure);
    /// Fits the filters to the view's width.
    void Resize(int width);

    Event<CatalogueMode> ModeWanted;
    /// The user wants to try the next page once more.
    Event<> RetryWanted;

private:
    Element* Header(const QStringList& closedTabs);

    std::map<CatalogueMode, TabButton*> m_tabs;
    TextBlock* const m_title;
    TextBlock* const m_count;
    Element* const m_heading;
    FilterBar* const m_filters;
    DocumentGrid* const m_grid;
    ListPlaceholder* const m_placeholder = new ListPlaceholder;
    TextBlock* const m_pagingText;
    Button* const m_retry;
    Element* const m_paging;
    QTimer m_pagingDelay;
    Element* const m_documents;
    StandardUpdatesPanel* const m_news;
};

}
