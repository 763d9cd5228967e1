#include "desktop/mainwindow/SmokeTest.h"

#include "base/Errors.h"
#include "core/service/SearchQuery.h"
#include "desktop/mainwindow/Connection.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/shell/Workspace.h"

#include <QCoreApplication>

using namespace std::chrono_literals;

namespace Quillmere {

SmokeTest::SmokeTest(MainWindowState& state, Connection& connection, Workspace& library)
    : m_state(state), m_connection(connection), m_library(library)
{
    m_duration.start();
    connection.Made.Add(this, [this](const CategoryCatalog&) { Spawn(this, Run()); });
    connection.Failed.Add(this, [this](const QString&) { Spawn(this, Run()); });
}

Task<> SmokeTest::Run()
{
    int result = EXIT_FAILURE;
    try {
        co_await Check();
        m_state.Status = QString("验收通过 · HTTPS 连接与真实资料目录 · %1 ms").arg(m_duration.elapsed());
        co_await Delay(this, 2s); // to be seen
        result = EXIT_SUCCESS;
    } catch (const std::exception&) {
        m_state.Status = UserMessages::For(std::current_exception(), "SmokeTest");
    }
    QCoreApplication::exit(result);
}

Task<> SmokeTest::Check()
{
    const QString standard = "GB 50016";
    co_await Search({});
    co_await SearchInWindow(standard);
    co_await Search(standard);
}

Task<> SmokeTest::Search(QString text)
{
    const DocumentPage page =
        co_await OnWorker(this, &LibraryClient::Search, m_state.Client, SearchQuery{.Text = text});
    if (page.Total < int(page.Items.size()))
        throw Exception(ErrorKind::InvalidData, "Invalid catalog response");
}

Task<> SmokeTest::SearchInWindow(QString text)
{
    m_state.SearchText = text;
    m_library.Search();
    if (m_connection.IsMade())
        co_await Happened(this, this, [this](QObject* scope, Wakeup wake) { m_library.Searched.Add(scope, wake); });
}

}
