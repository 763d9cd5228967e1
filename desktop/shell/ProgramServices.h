#pragma once

#include <QStringList>

namespace Quillmere {

class ClientReporting;
class Connections;
struct Deployment;
class SessionEnd;

/// What the program makes once and its windows share.
struct ProgramServices
{
    const QStringList& Arguments; // without the program's name
    const Deployment& Partners;
    Connections& Network;
    ClientReporting& Reporting;
    const SessionEnd& Session;
};

/// What the command line asks of the main window.
struct MainWindowFlags
{
    explicit MainWindowFlags(const QStringList& arguments);

    bool IsSmokeTest;
    bool IsUiTest;
    bool IsTrayTest;
    bool IsLocalTest;
    bool IsReadOnlyReview;
};

/// Such runs send no reports.
bool IsTestRun(const QStringList& arguments);

}
