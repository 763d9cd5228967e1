/*
 * Joins the connection, the account, the filters and the search into the library's workspace. User
 * actions and events end in Search, which puts the work off while the workspace is inactive or not
 * connected, and otherwise hands a query to m_search or the news panel. The search reports back
 * through Changed, and ShowSearch derives title, count, placeholder and paging line from its
 * phase. m_mode, m_state.SearchText and the filters together determine what is searched, so they
 * must be set before Search is called. Categories are renewed alongside, without holding up the
 * list.
 */
#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "desktop/mainwindow/Connection.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/catalogue/CatalogueView.h"
#include "desktop/mainwindow/catalogue/DefaultIndustrySetting.h"
#include "desktop/mainwindow/catalogue/FilterBar.h"
#include "desktop/mainwindow/catalogue/StandardUpdatesPanel.h"
#include "ui/Accessibility.h"

#include <QLocale>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// Counts from the last catalog taken over; the first search after that renews it.
constexpr auto CategoriesLifetime = 5min;

/// Whether the library knows of the document, but has no file of it.
bool IsMissing(const DocumentSummary& document)
{
    return document.IngestionStatus == "pending_ingest";
}

}

CatalogueWorkspace::CatalogueWorkspace(MainWindowState& state, Connection& connection)
    : m_state(state),
      m_connection(connection),
      m_favorites(state),
      m_search(state, m_favorites),
      m_view(new CatalogueView(m_search.Documents, {FavoriteButton(), DownloadButton(), ShareButton()},
                               state.AccountClient, state.May.ClosedPlaces)),
      m_filters(m_view->Filters())
{
    Listen();
    state.SettingsTabs.Add(SettingsTab::General, [this](StackPanel& content) {
        SettingsPanel::AddSection(content, "默认资料分类", {"进入资料库时，按默认行业和分类加载资料。（下次启动生效）"})
            ->Add(new DefaultIndustrySetting(m_state, m_filters->Industries()));
    });
    // Brings the view into line with the initial mode, as SwitchTo hasn't run yet.
    m_view->ShowMode(m_mode);
    ShowSearch();
}

void CatalogueWorkspace::Listen()
{
    // A new attempt drops the old reason, so that the placeholder goes from the failure to the
    // connecting text.
    m_connection.Beginning.Add(this, [this] {
        m_connectionFailure.clear();
        m_search.Clear();
    });
    m_connection.Made.Add(this, [this](const CategoryCatalog& catalog) {
        // The first catalog selects the defaults from the settings; later ones keep what the user
        // has chosen.
        TakeCategories(catalog, m_state.Settings.DefaultIndustryId, m_state.Settings.DefaultClassificationId);
        if (m_mode != CatalogueMode::News) // they didn't wait for it
            Search();
    });
    m_connection.Failed.Add(this, [this](const QString& reason) {
        m_connectionFailure = reason;
        ShowSearch();
    });
    // The favourites belong to the user who left, so they mustn't stay on the screen. Other modes
    // list the same documents for everyone and keep them.
    m_state.User.Left.Add(this, [this] {
        if (m_mode == CatalogueMode::Favorites)
            m_search.Clear();
    });
    m_state.User.Changed.Add(this, [this] { ShowAccount(); });
    // Whether the buttons are enabled depends on these two, and the rows must ask them again.
    for (Event<>* offer : {&m_state.DownloadEnabled.Changed, &m_state.SubmissionsEnabled.Changed})
        offer->Add(this, [this] { m_search.Documents.Refresh(); });

    m_search.Changed += [this] { ShowSearch(); };
    m_favorites.Changed += [this] { m_search.Documents.Refresh(); };
    // In the favourites a saved change alters the list itself, so it is searched anew; elsewhere
    // the redrawn star is enough.
    m_favorites.Saved += [this] {
        if (m_mode == CatalogueMode::Favorites)
            Search();
    };

    m_view->ModeWanted += [this](CatalogueMode mode) { SwitchTo(mode); };
    m_view->RetryWanted += [this] { m_search.LoadMore(); };
    m_view->Grid()->Scrolled += [this] { LoadAhead(); };
    m_view->Grid()->SizeChanged += [this] { LoadAhead(); };
    m_filters->FilterChanged += [this] { Search(); };
    // Sets the grid's order mark from the filters, which hold the order that Search sends.
    const auto reorder = [this] {
        m_view->Grid()->ShowOrder(m_filters->Order());
        Search();
    };
    m_filters->OrderChanged += reorder;
    m_view->Grid()->OrderWanted += [=, this](const QString& order) {
        // An order picked in the grid goes to the filters first, because reorder reads it from
        // there.
        m_filters->ChooseOrder(order);
        reorder();
    };
}

bool CatalogueWorkspace::IsFavorite(const DocumentSummary& document) const
{
    // As long as nothing is known about a document, being listed among the favourites counts as
    // being one. A known state wins, so a favourite just removed shows an empty star even before
    // the list is renewed.
    return m_favorites.States().Find(document.Id).value_or(m_mode == CatalogueMode::Favorites);
}

DocumentButton CatalogueWorkspace::FavoriteButton()
{
    return {.Header = "收藏",
            .Width = 48,
            .Show = [this](const DocumentSummary& document) -> DocumentButton::Look {
                const FavoriteStates& states = m_favorites.States();
                const bool isFavorite = IsFavorite(document);
                // While a change is being saved, the star is disabled, so a second click can't
                // send the opposite.
                const bool isBusy = states.IsBusy(document.Id);
                return {.Icon = isFavorite ? AppIconKind::StarFilled : AppIconKind::Star,
                        .ToolTip = isBusy       ? "正在更新收藏…"
                                   : isFavorite ? "取消收藏"
                                                : "收藏资料",
                        .IsEnabled = m_state.May.KeepFavorites && document.IsAvailable && !isBusy,
                        .IsActive = isFavorite};
            },
            .Click = [this](const DocumentSummary& document) { m_favorites.Save(document.Id, !IsFavorite(document)); }};
}

DocumentButton CatalogueWorkspace::DownloadButton()
{
    return {.Header = "下载",
            .Width = 48,
            .Show = [this](const DocumentSummary& document) -> DocumentButton::Look {
                // A missing document turns the same button into an upload, before any of the
                // download's conditions are asked.
                if (IsMissing(document))
                    return UploadLook();
                const bool isPreparing = m_preparing.contains(document.Id);
                const bool isEnabled = m_state.DownloadEnabled;
                return {.Icon = isPreparing ? AppIconKind::Refresh : AppIconKind::Download,
                        .ToolTip = isPreparing             ? "正在准备下载…"
                                   : !document.IsAvailable ? "该资料暂不可下载"
                                   : isEnabled             ? "下载资料"
                                                           : "下载服务暂不可用",
                        .IsEnabled = !isPreparing && isEnabled && document.IsAvailable};
            },
            .Click =
                [this](const DocumentSummary& document) {
                    // Makes the same test as Show, so a click does what the icon promises.
                    IsMissing(document) ? UploadWanted(document) : DownloadWanted(document);
                }};
}

/// How the button looks for a document that the library lacks: users who have it can upload it.
DocumentButton::Look CatalogueWorkspace::UploadLook() const
{
    const bool isEnabled = m_state.SubmissionsEnabled;
    return {.Icon = AppIconKind::Upload,
            .ToolTip = isEnabled ? "上传资料" : "投稿服务暂不可用",
            .IsEnabled = isEnabled,
            .IsActive = isEnabled};
}

DocumentButton CatalogueWorkspace::ShareButton()
{
    return {.Header = "分享",
            .Width = 48,
            .Show = [this](const DocumentSummary& document) -> DocumentButton::Look {
                return {.Icon = AppIconKind::Share,
                        .ToolTip = document.IsAvailable ? "分享资料" : "该资料暂不可分享",
                        .IsEnabled = m_state.May.Share && document.IsAvailable};
            },
            .Click = [this](const DocumentSummary& document) { ShareWanted(document); }};
}

void CatalogueWorkspace::ShowPreparing(const QUuid& document, bool isPreparing)
{
    if (isPreparing)
        m_preparing.insert(document);
    else
        m_preparing.remove(document);
    // The icon is worked out from m_preparing only when the rows are redrawn.
    m_search.Documents.Refresh();
}

Element* CatalogueWorkspace::Root()
{
    return m_view;
}

QString CatalogueWorkspace::Title() const
{
    return m_mode == CatalogueMode::Favorites ? "我的收藏" : "资料库";
}

QString CatalogueWorkspace::Entry() const
{
    return m_mode == CatalogueMode::Favorites ? "我的收藏" : "全部资料";
}

QString CatalogueWorkspace::SearchHint() const
{
    return Describe(m_mode).SearchHint;
}

void CatalogueWorkspace::Open(const QString& entry, bool isReturning)
{
    const CatalogueMode mode = entry == "我的收藏" ? CatalogueMode::Favorites : CatalogueMode::All;
    // Coming back to the mode that is still current keeps its text, filters and results. In any
    // other case the mode starts afresh.
    if (!isReturning || mode != m_mode)
        SwitchTo(mode);
}

// Also serves to clear all conditions, by switching to the current mode. The mode and text come
// first, since Changed and Search rely on them, and the filters are reset before the grid reads
// their order.
void CatalogueWorkspace::SwitchTo(CatalogueMode mode, const QString& text)
{
    m_mode = mode;
    m_state.SearchText = text;
    m_filters->Reset(mode);
    m_view->ShowMode(mode);
    m_view->Grid()->ShowOrder(m_filters->Order());
    Changed();
    Search();
}

void CatalogueWorkspace::ShowAdditions(const AdditionsRange& range)
{
    // Set before the switch, which ends in a search with this range.
    m_additions = range;
    SwitchTo(CatalogueMode::Additions);
}

void CatalogueWorkspace::Activate()
{
    // Must come before the search below, which would otherwise be put off again.
    m_isActive = true;
    if (m_connection.IsMade())
        m_state.TellConnected();
    else
        m_connection.Start();
    // If the connection still isn't there, Search leaves itself due, and the handler of Made makes
    // up for it. News runs at once.
    if (m_isSearchDue)
        Search();
}

void CatalogueWorkspace::SetWidth(int width)
{
    m_view->Resize(width);
}

void CatalogueWorkspace::HandleKey(KeyPress& key)
{
    if (m_mode != CatalogueMode::Favorites || !key.Is({}, Qt::Key_Delete) || !m_view->Grid()->HasFocus())
        return;
    key.Handled = true;
    // Saves false rather than toggling, so a selected document that is no longer a favourite isn't
    // added again.
    for (const DocumentSummary& document : m_search.Documents.SelectedItems())
        m_favorites.Save(document.Id, false);
}

void CatalogueWorkspace::FocusResults()
{
    if (m_mode == CatalogueMode::News)
        m_view->News()->FocusResults();
    else
        m_view->Grid()->Focus();
}

void CatalogueWorkspace::Refresh()
{
    // A default QDeadlineTimer has already expired, so the search that follows also renews the
    // categories.
    m_categoriesExpire = QDeadlineTimer();
    Search();
}

void CatalogueWorkspace::Search()
{
    const bool isNews = m_mode == CatalogueMode::News;
    // News needs only an active workspace, all other modes a connection too. An active workspace
    // without a connection therefore searches news at once and leaves documents due.
    m_isSearchDue = !m_isActive || !(isNews || m_connection.IsMade());
    if (m_isSearchDue) // meanwhile the search box may be another workspace's
        return ShowSearch();
    if (isNews)
        return m_view->News()->Search(m_state.SearchText);
    // The flag keeps a second search from starting another renewal while the first one still runs.
    if (m_categoriesExpire.hasExpired() && !m_isRefreshingCategories)
        Spawn(this, RefreshCategories());
    m_favorites.ReadAll();
    // Nobody's favourites can't be asked for; the cleared list lets the placeholder offer the
    // sign-in.
    if (m_mode == CatalogueMode::Favorites && !m_state.User.IsSignedIn())
        m_search.Clear();
    else
        m_search.Start(m_mode,
                       MakeQuery(m_state.SearchText, m_filters->Filter(), m_filters->Order(), SystemClock.Now()),
                       m_additions);
}

void CatalogueWorkspace::LoadAhead()
{
    // After a failure, scrolling doesn't ask again and again; the user's retry calls LoadMore
    // directly.
    if (m_search.Failure().isEmpty() && m_view->Grid()->IsNearEnd())
        m_search.LoadMore();
}

void CatalogueWorkspace::TakeCategories(const CategoryCatalog& catalog, int industryId, int classificationId)
{
    m_filters->SetIndustries(catalog.Industries, industryId, classificationId);
    m_categoriesExpire = QDeadlineTimer(CategoriesLifetime);
}

Task<> CatalogueWorkspace::RefreshCategories()
{
    m_isRefreshingCategories = true;
    try {
        const CategoryCatalog catalog = co_await OnWorker(this, &LibraryClient::Categories, m_state.Client);
        // Read after the wait, as the user may have changed the filters while the categories were
        // loading.
        const DocumentFilter filter = m_filters->Filter();
        TakeCategories(catalog, filter.IndustryId, filter.ClassificationId);
        // The new catalog may lack the chosen industry or classification. If that changed the
        // filter, the list no longer fits it.
        if (m_filters->Filter() != filter)
            Search();
    } catch (const std::exception&) {
        // The list goes on with the categories it has.
    }
    // Reached after a failure as well; otherwise the categories would never be renewed again.
    m_isRefreshingCategories = false;
}

void CatalogueWorkspace::ShowAccount()
{
    if (m_connection.IsMade())
        m_favorites.ReadAll();
    // Favourites cleared for want of a sign-in are searched now. Those already found are only
    // redrawn.
    if (m_mode == CatalogueMode::Favorites && m_search.Current() != SearchController::Phase::Found)
        Search();
    else
        m_search.Documents.Refresh();
}

void CatalogueWorkspace::ShowSearch()
{
    const bool isFailed = m_search.Current() == SearchController::Phase::Failed;
    if (isFailed) {
        m_state.Status = m_search.Failure();
        // Failed additions have a retry in the placeholder, but don't offer to reconnect.
        m_state.OffersReconnect = m_mode != CatalogueMode::Additions;
    } else if (m_search.Current() == SearchController::Phase::Found) {
        m_state.TellConnected();
    }
    m_view->ShowTitle(ListTitle(), CountText());
    const bool isSearching = m_search.Current() == SearchController::Phase::Searching;
    // True only on the step out of a search, so the result is announced once although Changed may
    // come often.
    if (std::exchange(m_isSearching, isSearching) && !isSearching) // not again with each further page
        Announce(m_view, isFailed ? m_search.Failure() : CountText());
    // While the list holds documents, they stay visible, even during a search; the empty state
    // hides the placeholder.
    m_view->ShowPlaceholder(m_search.Documents.Count() > 0 ? ListPlaceholder::State() : Placeholder());
    // A failed search is told by the placeholder. Only the failure of a further page, with
    // documents already found, goes to the paging line.
    m_view->ShowPaging(m_search.IsLoadingMore(), isFailed ? QString() : m_search.Failure());
    // A short first page may not fill the grid, and without a scroll nothing else would ask for
    // the next one.
    LoadAhead();
    if (isFailed || m_search.Current() == SearchController::Phase::Found)
        Searched();
}

QString CatalogueWorkspace::ListTitle() const
{
    switch (m_search.Current()) {
    case SearchController::Phase::Searching: return "正在检索…";
    case SearchController::Phase::Failed: return "检索失败";
    case SearchController::Phase::Found:
        // Favourites keep their own title even with a search text, and a text of blanks counts as
        // none.
        if (m_mode != CatalogueMode::Favorites && !IsBlank(m_search.Query().Text))
            return "搜索结果";
        break;
    case SearchController::Phase::None: break;
    }
    return Describe(m_mode).Title;
}

QString CatalogueWorkspace::CountText() const
{
    // In other phases the total says nothing about the list, so no number is shown.
    if (m_search.Current() != SearchController::Phase::Found)
        return "";
    // The locale groups the digits: a total of 12345 reads "共 12,345 条资料".
    const QString count = "共 " + QLocale(QLocale::Chinese).toString(m_search.Total()) + " 条资料";
    return m_mode == CatalogueMode::Recent ? count + " · 按资料最近更新时间排序。" : count;
}

ListPlaceholder::State CatalogueWorkspace::Placeholder()
{
    // The order of the checks matters: after a failure the connection isn't made either, and the
    // next check alone would hide the reason and the retry.
    if (!m_connectionFailure.isEmpty())
        return {"无法连接资料服务", m_connectionFailure, "重试", [this] { m_connection.Start(); }};
    if (!m_connection.IsMade())
        return {"正在连接…"};
    // Asked before the phase, since a cleared search would otherwise end in the default below and
    // claim to be loading.
    if (m_mode == CatalogueMode::Favorites && !m_state.User.IsSignedIn())
        return {"登录后查看收藏", "", "扫码登录", [this] { m_state.User.SignInWanted(); }};
    const bool isAdditions = m_mode == CatalogueMode::Additions;
    switch (m_search.Current()) {
    case SearchController::Phase::Failed:
        return {isAdditions ? "暂时无法加载上新资料" : "暂时无法加载资料", m_search.Failure(), "重试",
                [this] { Search(); }};
    case SearchController::Phase::Found: return NothingFound();
    default: return {isAdditions ? "正在加载上新资料…" : "正在搜索资料…"};
    }
}

ListPlaceholder::State CatalogueWorkspace::NothingFound()
{
    if (m_mode == CatalogueMode::Additions)
        return {"这段时间暂无新增可下载资料"};
    const bool isFavorites = m_mode == CatalogueMode::Favorites;
    // Goes by the search's query rather than the filters on the screen, so the text fits the
    // result it explains.
    if (IsNarrowed(m_search.Query()))
        return {isFavorites ? "没有找到符合条件的收藏" : "没有找到符合条件的资料",
                "请更换关键词，或调整筛选条件后重试。", "清除全部条件", [this] { SwitchTo(m_mode); }};
    // Only reached without conditions, so the user really has no favourites and is sent to all
    // documents.
    if (isFavorites)
        return {"还没有收藏资料", "在资料列表中点击“收藏”，即可将资料保存在这里。", "浏览资料",
                [this] { SwitchTo(CatalogueMode::All); }};
    return {"暂时没有可展示的资料"};
}

}
