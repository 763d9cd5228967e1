/*
 * Turns what the user does into changes of one query (place, text, format and limit) and reads the
 * files for it. Navigation, search and refresh end in `Renew`, which starts `List`; that hands its
 * result to `Show` or `ShowFailure`, but only if no newer request has begun. `m_query` tells what
 * is wanted and `m_shown` what is in the list, and the two differ while a new place is being read.
 * Nothing is read before the first `Search`.
 */
#include "desktop/views/local/LocalBrowser.h"

#include "core/service/Display.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/ViewContext.h"
#include "desktop/views/local/LocalFileGrid.h"
#include "desktop/views/local/LocalFilesPanel.h"

#include <QLocale>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr int PageSize = 500;

const QString& PathOf(const LocalEntry& entry)
{
    return entry.File.Path;
}

}

LocalBrowser::LocalBrowser(const ViewContext& context, LocalLibrary& library, std::function<void()> addFolder,
                           std::chrono::milliseconds delay)
    : m_context(context),
      m_library(library),
      m_addFolder(std::move(addFolder)),
      m_delay(delay),
      m_view(new LocalFilesPanel(context.Frame, m_entries, library.Folders))
{
    m_view->FolderWanted += [this](const QString& folder) {
        Navigate(folder.isEmpty() ? LocalPlace() : LocalPlace{LocalScope::Folder, folder});
    };
    m_view->BackWanted += [this] { Back(); };
    m_view->UpWanted += [this] { Up(); };
    m_view->RefreshWanted += [this] { Refresh(); };
    m_view->MoreWanted += [this] { LoadMore(); };
    m_view->FormatChanged += [this] {
        m_query.Format = m_view->Format();
        Search(m_query.Text);
    };
    m_entries.SelectionChanged += [this] { ShowCount(); };
    m_view->Grid()->SortChanged += [this] { ShowRest(); };
    // A listing may come before all is known. It is read again when the rest arrives, but only if
    // the last one was incomplete or failed.
    m_listings.RestIsHere += [this] {
        if (m_awaitsRest)
            Renew();
    };
    library.Folders.Changed.Add(this, [this] { TakeFolders(); });
    // On the way to another place the old rows stay for 300 ms. A listing that takes 200 ms
    // replaces them directly; one that takes 500 ms leaves a placeholder from 300 ms on.
    m_patience.setSingleShot(true);
    m_patience.setInterval(300ms);
    m_patience.callOnTimeout([this] { Clear({"正在读取文件…"}); });
    m_view->ShowPlace(m_query.Place, false);
    ShowCount();
}

void LocalBrowser::Navigate(const LocalPlace& place)
{
    // Going to the place that is already open adds no step to the history, but still ends the
    // search.
    if (place != m_query.Place)
        m_history.push_back(m_query.Place);
    GoTo(place);
}

// Resets what belongs to the old place: the text, the limit, the rest and the selection. The
// format stays, and so does `m_wanted`, which `Back` and `Up` set before they come here.
void LocalBrowser::GoTo(const LocalPlace& place)
{
    m_query.Place = place;
    m_query.Text.clear();
    m_query.Limit = PageSize;
    // Otherwise `ShowRest` could add files of the old place to the list of the new one.
    m_rest.clear();
    m_view->ShowPlace(place, !m_history.empty());
    m_entries.Select({});
    Moved();
    if (m_hasBegun)
        m_view->Grid()->Focus();
    Refresh();
}

void LocalBrowser::Back()
{
    if (m_history.empty())
        return;
    const LocalPlace place = m_history.back();
    m_history.pop_back();
    // The folder that the user leaves is to be selected in the list they return to, if it has a
    // row there.
    m_wanted = {.Paths = {m_query.Place.Folder}};
    GoTo(place);
}

void LocalBrowser::Up()
{
    const QString above = FolderAbove(m_query.Place, m_library.Folders);
    if (above.isEmpty())
        return;
    m_wanted = {.Paths = {m_query.Place.Folder}};
    // Unlike `Back`, this goes through `Navigate`, so the user can come back down with `Back`.
    Navigate({LocalScope::Folder, above});
}

/// Takes in the added folders. The open one may have gone with one that was removed.
void LocalBrowser::TakeFolders()
{
    const LocalPlace& place = m_query.Place;
    if (place.Scope == LocalScope::Folder && AddedFolderOf(place.Folder, m_library.Folders).isEmpty())
        return Navigate({});
    m_view->ShowPlace(place, !m_history.empty());
    Renew();
}

void LocalBrowser::Search(const QString& text)
{
    m_hasBegun = true;
    m_query.Text = text;
    m_query.Limit = PageSize;
    Refresh();
}

void LocalBrowser::LoadMore()
{
    // The list is read anew with a higher limit, 1000 after 500, rather than just the next page.
    m_query.Limit += PageSize;
    Refresh();
}

// Needs no reading, as the rest came with the listing. The limit is raised as well, so that the
// next `Renew` doesn't take these rows away again. A second call finds `m_rest` empty and does
// nothing.
void LocalBrowser::ShowRest()
{
    if (m_rest.empty())
        return;
    m_query.Limit = MostEntries;
    m_entries.Append(std::exchange(m_rest, {}));
    m_view->OfferMore(false);
    ShowStatus();
    ShowCount();
}

void LocalBrowser::Refresh()
{
    m_message.clear();
    Renew();
}

void LocalBrowser::Renew(const Wanted& wanted)
{
    // An empty `wanted` doesn't replace an earlier one, which waits until a listing is shown.
    if (!wanted.Paths.isEmpty())
        m_wanted = wanted;
    if (m_hasBegun)
        Spawn(this, List());
}

void LocalBrowser::Tell(const QString& text, NotificationKind kind, const QString& about)
{
    m_message = text;
    m_messageAbout = about;
    ShowStatus();
    m_context.Notices.Show({.Text = text, .Kind = kind, .Key = about});
}

// The notice is cleared in any case, but the line below the list only if it is about the same
// matter: a later message stays.
void LocalBrowser::TakeBack(const QString& about)
{
    m_context.Notices.Clear(about);
    if (m_messageAbout != about)
        return;
    m_message.clear();
    ShowStatus();
}

Task<> LocalBrowser::List()
{
    // A copy, since the user may change `m_query` while this waits. The result must be judged by
    // what was asked for.
    const LocalQuery query = m_query;
    const StillMine isNewest(this, {m_requests.Begin().Stop});
    if (m_message.isEmpty())
        m_view->ShowStatus(query.Place.Scope == LocalScope::Recent ? "正在加载最近打开的文件…" : "正在读取文件…");
    // After `Clear`, `m_shown` is empty and differs from any place, so the timer starts then, too.
    // Reading the shown place again leaves its rows alone.
    if (m_shown != query.Place)
        m_patience.start();
    try {
        if (m_delay > 0ms)
            co_await Delay(this, m_delay, isNewest.Stop());
        LocalListing listing = co_await m_listings.Read(query, isNewest.Stop());
        if (isNewest)
            Show(std::move(listing), query);
    } catch (const std::exception&) {
        // A request that has been overtaken may fail without a word; the newer one tells how
        // things stand.
        if (isNewest)
            ShowFailure(std::current_exception());
    }
    if (isNewest)
        m_lastListed = m_requests.Generation();
}

void LocalBrowser::Show(LocalListing listing, const LocalQuery& query)
{
    m_patience.stop();
    m_awaitsRest = !listing.IsComplete;
    m_unreadableNames = listing.UnreadableNames;
    m_rest = std::move(listing.Rest);
    // Only `ShowRest` can bring this about, as it raises the limit without starting a request.
    // Whatever else changes the limit makes this listing outdated.
    if (m_query.Limit > query.Limit) // the user has asked for the rest meanwhile, and may have selected it
        std::ranges::move(std::exchange(m_rest, {}), std::back_inserter(listing.Entries));
    if (m_shown != query.Place)
        m_view->Grid()->ScrollTo(0);
    m_entries.Renew(std::move(listing.Entries), &PathOf);
    m_view->Grid()->ShowPlace(query.Place.Scope, !query.Text.isEmpty());
    // Comes before the placeholder and the status, as `Remarks` says nothing while `m_shown` is
    // empty, and after the test for scrolling, which needs the old place.
    m_shown = query.Place;
    m_view->ShowPlaceholder(m_entries.Count() > 0 ? ListPlaceholder::State() : Nothing(query));
    // A full list hints at more: 500 rows at a limit of 500 bring the button, 499 don't.
    m_view->OfferMore(m_entries.Count() >= m_query.Limit && m_query.Limit < MostEntries);
    // A sorted list has to hold everything, as files left out may belong between the rows that are
    // seen.
    if (m_view->Grid()->SortedColumn() >= 0)
        ShowRest();
    SelectWanted();
    ShowStatus();
    ShowCount();
}

// Uses up `m_wanted`, so that a later listing doesn't move the selection again. Wanted files may
// be in the rest, which is then shown first to give them rows.
void LocalBrowser::SelectWanted()
{
    const Wanted wanted = std::exchange(m_wanted, {});
    const auto isWanted = [&](const LocalEntry& entry) { return wanted.Paths.contains(entry.File.Path); };
    if (std::ranges::any_of(m_rest, isWanted))
        ShowRest();
    std::vector<int> rows;
    for (int row = 0; row < m_entries.Count(); row++)
        if (isWanted(m_entries[row]))
            rows.push_back(row);
    // The exchange comes first in the condition, so the request for the next row is used up even
    // when wanted files were found.
    if (std::exchange(m_selectsNext, false) && rows.empty())
        rows = NextRow();
    if (rows.empty())
        return;
    wanted.AreChosen ? m_entries.Select(rows) : m_entries.Suggest(rows);
    // The first row comes last, so that it is the one in view if there isn't room for both.
    for (const int row : {rows.back(), rows.front()})
        m_view->Grid()->BringIntoView(row);
}

/// The row after those that have gone. None when the user has chosen something meanwhile. Files that were opened once
/// stay in their list even when they have gone.
std::vector<int> LocalBrowser::NextRow() const
{
    const auto isGone = [this](int row) { return m_entries[row].IsMissing; };
    // An empty selection passes, too: that is how it looks when the recycled rows have left the
    // list. Where they stay as missing, say rows 2 and 3 with 2 as the current one, the loop below
    // goes on to row 4.
    if (!std::ranges::all_of(m_entries.Selected(), isGone))
        return {};
    int row = m_entries.Current();
    while (row >= 0 && row < m_entries.Count() && isGone(row))
        row++;
    return {row};
}

void LocalBrowser::Clear(const ListPlaceholder::State& reason)
{
    // With no shown place, `Selected` and `Remarks` are empty, and the next listing counts as one
    // of a new place.
    m_shown.reset();
    m_entries.Set({});
    m_rest.clear();
    m_view->OfferMore(false);
    m_view->ShowPlaceholder(reason);
    ShowCount();
}

void LocalBrowser::ShowFailure(const std::exception_ptr& error)
{
    const QString reason = UserMessages::For(error, "Refresh");
    m_patience.stop();
    // Lets the arrival of the rest start another try.
    m_awaitsRest = true;
    Clear({reason});
    m_view->ShowStatus(m_message);
    if (m_library.IsUnreadable())
        m_view->TellUnreadable(reason);
}

void LocalBrowser::ShowCount()
{
    const QLocale locale(QLocale::Chinese);
    QString text = "当前显示 " + locale.toString(m_entries.Count()) + " 项";
    if (const std::vector<int>& selected = m_entries.Selected(); !selected.empty()) {
        qint64 size = 0;
        for (const int row : selected)
            size += m_entries[row].File.Size;
        text += " · 已选 " + locale.toString(selected.size()) + " 项 · " + Display::Size(size);
    }
    m_view->ShowCount(text);
}

void LocalBrowser::ShowStatus()
{
    m_view->ShowStatus(QString(m_message + ' ' + Remarks()).trimmed());
}

/// What to say about the files in the list.
QString LocalBrowser::Remarks() const
{
    if (!m_shown)
        return {};
    QStringList remarks;
    if (m_awaitsRest)
        remarks += FilesNotReady;
    if (m_entries.Count() >= m_query.Limit)
        remarks += "已显示部分结果，可加载更多或缩小搜索范围。";
    if (m_unreadableNames > 0)
        remarks += "另有 " + QString::number(m_unreadableNames) + " 项的名称无法识别。";
    return remarks.join(' ');
}

// The order of the tests matters. A list that is still incomplete must not be called empty, and
// one narrowed by text or format must not be taken for an empty folder.
ListPlaceholder::State LocalBrowser::Nothing(const LocalQuery& query) const
{
    const LocalScope scope = query.Place.Scope;
    if (m_awaitsRest)
        return {FilesNotReady};
    if (query.IsNarrowed())
        return {scope == LocalScope::Recent ? "没有找到符合条件的最近打开文件" : "没有找到符合条件的文件",
                "请更换关键词或文件格式筛选条件后重试。"};
    if (scope == LocalScope::Folder && m_unreadableNames > 0)
        return {"没有可以显示的项目", Remarks()};
    if (scope == LocalScope::Folder)
        return {"此文件夹为空", "可以新建文件夹，或将文件粘贴到这里。"};
    if (scope == LocalScope::Recent)
        return {"暂无最近打开的文件", "通过Tarvane本地文件功能打开的文件，会按最近打开时间显示在这里。"};
    if (scope == LocalScope::Downloaded)
        return {"还没有下载文件", "从资料库或网盘下载文件后，会显示在这里。"};
    if (m_library.Folders.Get().isEmpty())
        return {"尚未添加本地文件夹", "添加本地文件夹后，即可在Tarvane中搜索和管理其中的文件。", "添加本地文件夹",
                m_addFolder};
    return {"已添加的文件夹中暂无文件",
            "所添加的文件夹中暂时没有可展示的文件。可以打开其中一个文件夹，新建文件夹或粘贴文件。"};
}

}
