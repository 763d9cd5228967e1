#pragma once

#include "desktop/mainwindow/catalogue/FavoriteStates.h"
#include "ui/Event.h"
#include "ui/Tasks.h"

namespace Quillmere {

struct DocumentPage;
struct MainWindowState;
struct SearchQuery;

/// Adds documents to the user's favourites and takes them out. What is shown is always the service's own answer.
class FavoritesController : public QObject
{
public:
    explicit FavoritesController(MainWindowState& state);

    /// Reads all favourites in the background, once for each user, so that every list can show them. When that fails,
    /// nobody is told; the next call tries again.
    void ReadAll();
    /// Reads one page of the favourites, for the list that shows nothing else, and notes them in `States`.
    Task<DocumentPage> Fetch(SearchQuery query, std::stop_token stop);

    /// Asks a user who isn't signed in to do so first, and then goes on.
    void Save(const QUuid& id, bool isWanted);

    const FavoriteStates& States() const { return m_states; }

    Event<> Changed;
    /// The service has another list of favourites now.
    Event<> Saved;

private:
    Task<> FetchAll();
    Task<> Change(QUuid id, bool isWanted);
    void TellSaved(const QUuid& id, bool isFavorite, bool isUndoable);
    void Forget();

    MainWindowState& m_state;
    FavoriteStates m_states;
    bool m_isRead = false; // or being read
};

}
