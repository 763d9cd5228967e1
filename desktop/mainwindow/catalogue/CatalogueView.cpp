/*
 * Lays out the library and switches between its parts; it decides nothing about searches itself.
 * The owner calls the Show methods with what it has found out, and the view reports clicks through
 * ModeWanted and RetryWanted. Documents and news share one row, of which ShowMode shows exactly
 * one. The line about the next page has a timer, so ShowPaging may take effect a little later than
 * it is called.
 */
#include "desktop/mainwindow/catalogue/CatalogueView.h"

#include "desktop/mainwindow/catalogue/FilterBar.h"
#include "desktop/mainwindow/catalogue/StandardUpdatesPanel.h"
#include "desktop/panels/TabButton.h"
#include "ui/Kit.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// How long the next page may take before a line says that it is loading: one that only flashes up disturbs.
constexpr auto PagingPatience = 300ms;
/// With less width inside the view, the filters stand in two lines.
constexpr int WideFiltersFrom = 748;

}

CatalogueView::CatalogueView(ListItems<DocumentSummary>& documents, const std::vector<DocumentButton>& buttons,
                             std::shared_ptr<LibraryClient> newsClient, const QStringList& closedTabs)
    : Border({.Background = Colors::White, .Border = Colors::Border, .Radius = 8, .Padding = 8}),
      m_title(new TextBlock({}, {.FontSize = 14, .Weight = 700, .V = Center})),
      m_count(new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center})),
      m_heading(new HStack({.Spacing = 8, .Margin = {8, 0}, .V = Center}, {m_title, m_count})),
      m_filters(new FilterBar),
      m_grid(new DocumentGrid(documents, buttons)),
      m_pagingText(new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center})),
      m_retry(new Button("重试", [this] { RetryWanted(); }, {.Style = "flat", .MinHeight = 30, .Height = 30})),
      m_paging(new Border({.Background = Colors::Panel, .Height = 34, .Padding = {8, 0}, .Visible = false},
                          new Columns("*,80", {m_pagingText, m_retry}))),
      m_documents(new Rows("*,auto", {m_grid, m_paging})),
      m_news(new StandardUpdatesPanel(std::move(newsClient)))
{
    SetContent(new Rows("36,auto,*", {Header(closedTabs), m_filters, m_documents, m_news}));
    m_news->Set({.Row = 2}); // in the documents' place
    m_grid->setObjectName("documents");
    m_news->setObjectName("standardUpdates");
    m_grid->SetOverlay(m_placeholder);
    m_retry->SetSuccessor(m_grid);
    // Fires once per start, and only then does the line appear; ShowPaging stops it when the page
    // comes sooner.
    m_pagingDelay.setSingleShot(true);
    m_pagingDelay.callOnTimeout([this] { m_paging->Show(true); });
}

Element* CatalogueView::Header(const QStringList& closedTabs)
{
    auto* tabs = new HStack(12);
    for (const CatalogueMode mode : {CatalogueMode::All, CatalogueMode::Recent, CatalogueMode::Popular,
                                     CatalogueMode::News, CatalogueMode::Additions}) {
        const QString& title = Describe(mode).Title;
        // A tab that is left out never gets into m_tabs, so ShowMode needs no check for it.
        if (!closedTabs.contains(title))
            m_tabs[mode] = tabs->Add(new TabButton(title, [=, this] { ModeWanted(mode); }));
    }
    return new Columns("auto,*,auto", {tabs, m_heading});
}

void CatalogueView::ShowMode(CatalogueMode mode)
{
    // Favourites have an entry of their own in the navigation and go without the tabs.
    const bool hasTabs = mode != CatalogueMode::Favorites;
    for (const auto& [other, tab] : m_tabs) {
        tab->Select(other == mode);
        tab->Show(hasTabs);
    }
    // Without tabs the heading moves from the right-hand column to the left one, where they stood.
    m_heading->Set({.Column = hasTabs ? 2 : 0, .Visible = mode != CatalogueMode::News});
    m_filters->Show(mode != CatalogueMode::News && mode != CatalogueMode::Additions);
    m_documents->Show(mode != CatalogueMode::News);
    m_news->Show(mode == CatalogueMode::News);
    m_grid->ShowAdditions(mode == CatalogueMode::Additions);
}

void CatalogueView::ShowTitle(const QString& title, const QString& count)
{
    m_title->SetText(title);
    m_count->SetText(count);
}

void CatalogueView::ShowPlaceholder(const ListPlaceholder::State& state)
{
    // Must be asked before the placeholder is hidden: only a change from visible to hidden may
    // move the focus.
    const bool isFilled = state.Title.isEmpty() && m_placeholder->isVisible();
    m_placeholder->Tell(state);
    m_placeholder->Show(!state.Title.isEmpty());
    // The window itself has the focus when the control that had it is gone. If the user is typing
    // elsewhere, the focus stays there.
    if (isFilled && window()->focusWidget() == window())
        m_grid->Focus(); // whoever has pressed the placeholder's button goes on there
}

void CatalogueView::ShowPaging(bool isLoading, const QString& failure)
{
    m_pagingText->SetText(isLoading ? "正在加载更多资料…" : "加载更多资料失败 · " + failure);
    m_retry->Show(!isLoading);
    if (!isLoading) {
        // Otherwise a timer started for this page could still show the line after the page has
        // come.
        m_pagingDelay.stop();
        // An empty failure means that nothing is left to tell, and the line goes.
        m_paging->Show(!failure.isEmpty());
    } else if (!m_paging->IsShown()) {
        // Only a hidden line waits. After a failed page it is already there, and a retry changes
        // its text at once.
        m_pagingDelay.start(PagingPatience);
    }
}

void CatalogueView::Resize(int width)
{
    // Takes off the padding of 8 on both sides: a width of 764 leaves 748 and keeps one line, 763
    // leaves 747 and gives two.
    m_filters->SetNarrow(width - 2 * 8 < WideFiltersFrom);
}

}
