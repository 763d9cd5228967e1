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
    const Deployment& Partners;
    Connections& Network;
    ClientReporting& Reporting;
    const SessionEnd& Session;
    /// Something went wrong that nobody has told the user of.
    Event<>& Failed;
};

/// A run for the program's developers. It sends no reports, either.
bool IsPreview();

/// Runs for tests and reviews send no reports and leave the user's own files alone.
bool IsTestRun(const QStringList& arguments);

}
