/*
 * Reads the signed-in user's favourites and writes changes to them, keeping what the service
 * answers in m_states. Save starts a change, asking for sign-in first if needed; Change then marks
 * the write, waits for the service, and tells listeners and the user how it ended. Reads and
 * writes may overlap, so reads carry the moment they began, and work that outlives its user's
 * session leaves the states alone.
 */
#include "desktop/mainwindow/catalogue/FavoritesController.h"

#include "core/service/SearchQuery.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/shell/UserMessages.h"

namespace Quillmere {

namespace {

constexpr char NoticeKey[] = "favorites";

}

FavoritesController::FavoritesController(MainWindowState& state) : m_state(state)
{
    state.User.Left.Add(this, [this] { Forget(); });
}

void FavoritesController::Forget()
{
    m_isRead = false;
    m_states.Clear();
    m_state.Notices.Clear(NoticeKey);
}

void FavoritesController::ReadAll()
{
    // The exchange stands last, so the flag is set only when a read really starts. A call before
    // sign-in leaves it unset, and a later call can still read.
    if (m_state.May.KeepFavorites && m_state.User.IsSignedIn() && !std::exchange(m_isRead, true))
        Spawn(this, FetchAll());
}

Task<> FavoritesController::FetchAll()
{
    const StillMine mine(this, {m_state.User.Stop()});
    SearchQuery query{.Sort = "favorites", .PageSize = 100};
    try {
        // Starting total at 1 lets the first page be asked for before the real number is known.
        // Counting from page 1, a total of 250 takes three pages: 200 < 250 goes on, 300 < 250
        // stops.
        for (int total = 1; mine && (query.Page - 1) * query.PageSize < total; query.Page++) {
            total = (co_await Fetch(query, mine.Stop())).Total;
            Changed();
        }
    } catch (const std::exception&) {
        // After a change of user the flag may already stand for the next user's read, so it is
        // left alone.
        if (mine)
            m_isRead = false;
    }
}

Task<DocumentPage> FavoritesController::Fetch(SearchQuery query, std::stop_token stop)
{
    // Must be taken before the wait: a document written while the page is under way then keeps its
    // newer state.
    const int begunAt = m_states.Now();
    DocumentPage page =
        co_await OnWorker(this, &LibraryClient::Favorites, m_state.Client, m_state.User.Token(), query, stop);
    if (!stop.stop_requested()) {
        for (const DocumentSummary& document : page.Items)
            m_states.TakeListed(document.Id, begunAt);
    }
    co_return page;
}

void FavoritesController::Save(const QUuid& id, bool isWanted)
{
    if (!m_state.User.IsSignedIn())
        m_state.User.AskToSignIn(Account::Wish::Favorite, [=, this] { Save(id, isWanted); }, id);
    else if (m_states.Begin(id))
        Spawn(this, Change(id, isWanted));
}

Task<> FavoritesController::Change(QUuid id, bool isWanted)
{
    const StillMine mine(this, {m_state.User.Stop()});
    const QString token = m_state.User.Token();
    // Must be read before the write replaces it; it decides whether undo is offered.
    const bool wasFavorite = m_states.Find(id).value_or(false);
    FavoriteState state;
    std::exception_ptr failure;
    Changed();
    m_state.Notices.Clear(NoticeKey);
    m_states.BeginWrite(id);
    try {
        state = co_await For(this, ToItsEnd(&LibraryClient::SetFavorite, m_state.Client, token, id, isWanted));
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    // End would create an entry for the document again, among states that may now belong to
    // another user.
    if (!mine)
        co_return;
    if (!failure)
        m_states.EndWrite(id, state.IsFavorite);
    // Comes after EndWrite, because End takes a write without a result for a failed one. It also
    // has to precede the repeated Save below, which Begin would refuse while the document is busy.
    m_states.End(id);
    Changed(); // the star has the keyboard again, before its row goes or a notice comes
    if (!failure) {
        Saved();
        TellSaved(id, state.IsFavorite, wasFavorite && !isWanted && !state.IsFavorite);
    } else if (m_state.User.EndIfRefused(failure, token)) {
        Save(id, isWanted);
    } else {
        m_state.Notices.Show(
            {.Text = UserMessages::For(failure, "SaveFavorite"), .Kind = NotificationKind::Error, .Key = NoticeKey});
    }
}

void FavoritesController::TellSaved(const QUuid& id, bool isFavorite, bool isUndoable)
{
    Notification notice{
        .Text = isFavorite ? "已加入收藏" : "已取消收藏", .Kind = NotificationKind::Success, .Key = NoticeKey};
    if (isUndoable) {
        const StillMine mine(this, {m_state.User.Stop()});
        const int savedAt = m_states.Now();
        notice.Action = [=, this] { Save(id, true); };
        // Undo is offered only while this save is the latest write to the document. Any later one
        // gets a higher count than savedAt and withdraws it.
        notice.Guard = [=, this] { return mine && !m_states.IsBusy(id) && m_states.IsUnchangedSince(id, savedAt); };
    }
    m_state.Notices.Show(notice);
}

}
