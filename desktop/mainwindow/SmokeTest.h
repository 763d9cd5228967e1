#pragma once

#include "ui/Tasks.h"

#include <QElapsedTimer>

namespace Quillmere {

class Connection;
struct MainWindowState;
class Workspace;

/// What the program does when it is started with "--smoke-test": as soon as it is connected, or can't be, it searches
/// the library, by itself and through the window, and ends with the exit code 0, or 1 when something is wrong.
class SmokeTest : public QObject
{
public:
    SmokeTest(MainWindowState& state, Connection& connection, Workspace& library);

private:
    Task<> Run();
    Task<> Check();
    Task<> Search(QString text);
    Task<> SearchInWindow(QString text);

    MainWindowState& m_state;
    Connection& m_connection;
    Workspace& m_library;
    QElapsedTimer m_duration;
};

}
