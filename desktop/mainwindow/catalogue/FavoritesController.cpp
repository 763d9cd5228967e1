#include "desktop/mainwindow/catalogue/FavoritesController.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/shell/UserMessages.h"

namespace Quillmere {

namespace {

constexpr char NoticeKey[] = "favorites";

}

FavoritesController::FavoritesController(MainWindowState& state) : m_state(state)
{
    state.User.Changed.Add(this, [this](const Account::Change&) { Forget(); });
    state.User.Cleared.Add(this, [this] { Forget(); });
}

void FavoritesController::Forget()
{
    m_states.Clear();
    m_state.Notices.Clear(NoticeKey);
}

void FavoritesController::Toggle(const QUuid& id)
{
    if (!m_state.User.IsSignedIn())
        m_state.User.AskToSignIn(Account::Wish::Favorite, [=, this] { Save(id, true); });
    else if (m_states.Begin(id))
        Spawn(this, Change(id, {}));
}

void FavoritesController::Save(const QUuid& id, bool isWanted)
{
    if (m_state.User.IsSignedIn() && m_states.Begin(id))
        Spawn(this, Change(id, isWanted));
}

Task<> FavoritesController::Change(QUuid id, std::optional<bool> isWanted)
{
    const StillMine mine(this, {m_state.User.Stop()});
    Changed();
    if (!isWanted) {
        if (!m_states.Find(id))
            co_await Read(id);
        if (const std::optional<bool> isFavorite = m_states.Find(id))
            isWanted = !*isFavorite;
    }
    if (mine && isWanted)
        co_await Write(id, *isWanted);
    if (!mine)
        co_return;
    m_states.End(id);
    Changed();
}

Task<> FavoritesController::Read(QUuid id)
{
    const int begunAt = m_states.Now();
    const std::optional<bool> isFavorite = co_await Ask(
        "LoadFavoriteState", OnWorker(this, &LibraryClient::Favorite, m_state.AccountClient, m_state.User.Token(), id));
    if (isFavorite)
        m_states.TakeRead(id, *isFavorite, begunAt);
}

Task<> FavoritesController::Write(QUuid id, bool isWanted)
{
    const StillMine mine(this, {m_state.User.Stop()});
    const bool wasFavorite = m_states.Find(id).value_or(false);
    m_state.Notices.Clear(NoticeKey);
    m_states.BeginWrite(id);
    const std::optional<bool> isFavorite = co_await Ask(
        "SaveFavorite",
        For(this, ToItsEnd(&LibraryClient::SetFavorite, m_state.AccountClient, m_state.User.Token(), id, isWanted)));
    if (!mine)
        co_return;
    m_states.EndWrite(id, isFavorite);
    if (!isFavorite)
        co_return;
    Saved();
    TellSaved(id, *isFavorite, wasFavorite && !isWanted && !*isFavorite);
}

Task<std::optional<bool>> FavoritesController::Ask(const char* operation, Task<FavoriteState> call)
{
    const StillMine mine(this, {m_state.User.Stop()});
    const QString token = m_state.User.Token();
    try {
        const FavoriteState state = co_await call;
        if (mine)
            co_return state.IsFavorite;
    } catch (const std::exception&) {
        if (mine)
            TellFailure(std::current_exception(), token, operation);
    }
    co_return std::nullopt;
}

void FavoritesController::TellFailure(const std::exception_ptr& error, const QString& token, const char* operation)
{
    if (m_state.User.EndIfRefused(error, token))
        m_state.Notices.Show(
            {.Text = "登录已过期，请重新扫码登录后查看收藏。", .Kind = NotificationKind::Warning, .Key = NoticeKey});
    else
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
