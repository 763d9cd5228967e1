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
    /// `createClient` makes a client of its own each time.
    Connection(MainWindowState& state, std::function<std::shared_ptr<LibraryClient>()> createClient);

    /// When the library is shown for the first time, and when the user wants to try again. Does nothing while it is
    /// being made.
    void Start();
    bool IsMade() const { return m_phase == Phase::Made; }

    /// The client is about to be replaced: what it was asked for counts no more.
    Event<> Beginning;
    Event<const CategoryCatalog&> Made;
    /// With the reason, for the user.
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
