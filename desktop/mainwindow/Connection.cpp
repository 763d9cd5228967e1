/*
 * Makes the client for the service and loads the configuration and categories through it. Start
 * lets one attempt run at a time, Make tells its course through the events and the shared status,
 * and Load replaces the client. A failed attempt returns to `None`, from where Start can try
 * again.
 */
#include "desktop/mainwindow/Connection.h"

#include "core/service/Categories.h"
#include "core/service/PublicConfig.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/shell/UserMessages.h"

namespace Quillmere {

namespace {

constexpr char Module[] = "Initialize";

}

Connection::Connection(MainWindowState& state, std::function<std::shared_ptr<LibraryClient>()> createClient)
    : m_state(state), m_createClient(std::move(createClient))
{
    state.Work.AddForUpdates([this] { return m_phase == Phase::BeingMade; });
}

void Connection::Start()
{
    if (m_phase == Phase::BeingMade)
        return;
    if (const Activity* activity = m_state.Work.RefusingReconnect())
        m_state.Notify(activity->ReconnectRefusal);
    else
        Spawn(this, Make());
}

Task<> Connection::Make()
{
    // Set before the first wait, so that a Start during the attempt returns at once.
    m_phase = Phase::BeingMade;
    m_state.Status = "正在连接…";
    m_state.OffersReconnect = false;
    // Must come before Load, which disposes the old client that listeners may still be waiting
    // for.
    Beginning.Guarded(Module);
    QString failure;
    try {
        const CategoryCatalog catalog = co_await Load();
        // Set before `Made` is raised, as its listeners may ask IsMade.
        m_phase = Phase::Made;
        m_state.TellConnected();
        Made.Guarded(Module, catalog);
        co_return;
    } catch (const std::exception&) {
        failure = UserMessages::For(std::current_exception(), Module);
    }
    m_phase = Phase::None;
    m_state.Status = failure;
    m_state.OffersReconnect = true;
    Failed.Guarded(Module, failure);
}

Task<CategoryCatalog> Connection::Load()
{
    // This may also be the client of a failed attempt, which stays in the state until the next
    // one.
    if (m_state.Client)
        m_state.Client->Dispose();
    m_state.Client = m_createClient();
    const PublicConfig config = co_await OnWorker(this, &LibraryClient::Config, m_state.Client);
    CategoryCatalog catalog = co_await OnWorker(this, &LibraryClient::Categories, m_state.Client);
    const PublicFeatures features = config.Features.value_or(PublicFeatures());
    // Both sides must agree: a service that offers downloads still gives false here when
    // `May.Transfer` is false.
    m_state.DownloadEnabled = features.Download && m_state.May.Transfer;
    m_state.SubmissionsEnabled = features.Submissions && m_state.May.Transfer;
    co_return catalog;
}

}
