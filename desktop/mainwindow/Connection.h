#pragma once

#include "ui/Event.h"
#include "ui/Tasks.h"

namespace Quillmere {

struct CategoryCatalog;
class LibraryClient;
struct MainWindowState;

/// Connects the library to the service: makes the client, asks what the service offers, and loads the categories.
class Connection : public QObject
{
public:
    /// `createClient` makes a new client each time.
    Connection(MainWindowState& state, std::function<std::shared_ptr<LibraryClient>()> createClient);

    /// Connects, or connects anew. Does nothing while that is under way. Refuses, and tells the user why, while
    /// something at work still needs the old client.
    void Start();
    bool IsMade() const { return m_phase == Phase::Made; }

    /// The client is about to be replaced: what it was asked for counts no more.
    Event<> Beginning;
    Event<const CategoryCatalog&> Made;
    /// The connection couldn't be made. Carries the reason, for the user.
    Event<const QString&> Failed;

private:
    enum class Phase { None, BeingMade, Made };

    Task<> Make();
    Task<CategoryCatalog> Load();

    MainWindowState& m_state;
    const std::function<std::shared_ptr<LibraryClient>()> m_createClient;
    Phase m_phase = Phase::None;
};

}
