#pragma once

#include "ui/Event.h"

#include <QStringList>

namespace Quillmere {

class ClientReporting;
class Connections;
struct Deployment;
struct Launch;
class SessionEnd;

/// What the program makes once and its windows share.
struct ProgramServices
{
    const QStringList& Arguments; // without the program's name
    const Launch& Start;          // how the launcher has started the program
    const Quillmere::Deployment& Deployment;
    Connections& Network;
    ClientReporting& Reporting;
    const SessionEnd& Session;
    /// Something went wrong that nobody has told the user of.
    Event<>& Failed;
};

/// Whether this is a run for the program's developers. Such runs send no reports.
bool IsPreview();

/// Whether this is a run for tests or reviews. Such runs send no reports.
bool IsTestRun(const QStringList& arguments);

}
