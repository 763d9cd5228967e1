#pragma once

#include "cli/Arguments.h"
#include "cli/CliOutput.h"
#include "cli/SessionStore.h"
#include "platform/ConsoleInput.h"

namespace Quillmere {

class LibraryClient;

/// One run, and what its command works with.
class Program
{
public:
    /// Runs the command that the words name and writes its answer or its failure. Returns the exit code.
    int Run(const QStringList& words);

    /// The session of the signed-in user. Fails when there is none.
    QString RequireSession() const;

    const LibraryClient& Client;
    const SessionStore Session;
    const ConsoleInput Input;
    const CliOutput Output;
    const std::stop_token Stop;
    std::optional<QUuid> OperationRequestId = {}; // from the moment when a purchase or refund is sent
};

}
