#include "desktop/mainwindow/catalogue/FavoritesController.h"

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
    m_states.Clear();
    m_state.Notices.Clear(NoticeKey);
}

void FavoritesController::Toggle(const QUuid& id)
{
    if (!m_state.User.IsSignedIn())
        Save(id, !m_states.Find(id).value_or(false));
    else if (m_states.Begin(id))
        Spawn(this, Change(id, {}));
}

void FavoritesController::Save(const QUuid& id, bool isWanted)
{
    if (!m_state.User.IsSignedIn())
        m_state.User.AskToSignIn(Account::Wish::Favorite, [=, this] { Save(id, isWanted); }, id);
    else if (m_states.Begin(id))
        Spawn(this, Change(id, isWanted));
}

Task<> FavoritesController::Change(QUuid id, std::optional<bool> isWanted)
{
    const StillMine mine(this, {m_state.User.Stop()});
    const QString token = m_state.User.Token();
    std::exception_ptr failure;
    Changed();
    try {
        if (!isWanted)
            isWanted = !co_await Read(id);
        if (mine)
            co_await Write(id, *isWanted);
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (!mine)
        co_return;
    m_states.End(id);
    Changed();
    if (failure && m_state.User.EndIfRefused(failure, token))
        isWanted ? Save(id, *isWanted) : Toggle(id);
    else if (failure)
        TellFailure(failure, isWanted ? "SaveFavorite" : "LoadFavoriteState");
}

Task<bool> FavoritesController::Read(QUuid id)
{
    if (const std::optional<bool> known = m_states.Find(id))
        co_return *known;
    const StillMine mine(this, {m_state.User.Stop()});
    const int begunAt = m_states.Now();
    const FavoriteState state =
        co_await OnWorker(this, &LibraryClient::Favorite, m_state.Client, m_state.User.Token(), id);
    if (mine)
        m_states.TakeRead(id, state.IsFavorite, begunAt);
    co_return state.IsFavorite;
}

Task<> FavoritesController::Write(QUuid id, bool isWanted)
{
    const StillMine mine(this, {m_state.User.Stop()});
    const bool wasFavorite = m_states.Find(id).value_or(false);
    m_state.Notices.Clear(NoticeKey);
    m_states.BeginWrite(id);
    const FavoriteState state =
        co_await For(this, ToItsEnd(&LibraryClient::SetFavorite, m_state.Client, m_state.User.Token(), id, isWanted));
    if (!mine)
        co_return;
    m_states.EndWrite(id, state.IsFavorite);
    Saved();
    TellSaved(id, state.IsFavorite, wasFavorite && !isWanted && !state.IsFavorite);
}

void FavoritesController::TellFailure(const std::exception_ptr& error, const char* operation)
{
    m_state.Notices.Show(
        {.Text = UserMessages::For(error, operation), .Kind = NotificationKind::Error, .Key = NoticeKey});
}

void FavoritesController::TellSaved(const QUuid& id, bool isFavorite, bool isUndoable)
{
    Notification notice{
        .Text = isFavorite ? "已加入收藏" : "已取消收藏", .Kind = NotificationKind::Success, .Key = NoticeKey};
    if (isUndoable) {
        const StillMine mine(this, {m_state.User.Stop()});
        const int savedAt = m_states.Now();
        notice.Action = [=, this] { Save(id, true); };
        notice.Guard = [=, this] { return mine && !m_states.IsBusy(id) && m_states.IsUnchangedSince(id, savedAt); };
    }
    m_state.Notices.Show(notice);
}

}
