#pragma once

#include "desktop/mainwindow/catalogue/FavoriteStates.h"
#include "ui/Event.h"
#include "ui/Tasks.h"

namespace Quillmere {

struct FavoriteState;
struct MainWindowState;

/// Adds documents to the user's favourites and takes them out. What is shown is always the service's own answer.
class FavoritesController : public QObject
{
public:
    explicit FavoritesController(MainWindowState& state);

    // Both ask a user who isn't signed in to do so first, and then go on.

    void Toggle(const QUuid& id);
    void Save(const QUuid& id, bool isWanted);

    const FavoriteStates& States() const { return m_states; }
    /// Of a list of favourites that was asked for at that moment.
    void TakeListed(const QUuid& id, int begunAt) { m_states.TakeRead(id, true, begunAt); }

    Event<> Changed;
    /// The service has another list of favourites now.
    Event<> Saved;

private:
    /// Without a wish, to the opposite of what the service says.
    Task<> Change(QUuid id, std::optional<bool> isWanted);
    Task<bool> Read(QUuid id);
    Task<> Write(QUuid id, bool isWanted);
    void TellFailure(const std::exception_ptr& error, const char* operation);
    void TellSaved(const QUuid& id, bool isFavorite, bool isUndoable);
    void Forget();

    MainWindowState& m_state;
    FavoriteStates m_states;
};

}
