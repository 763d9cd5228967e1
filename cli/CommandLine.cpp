/*
 * Turns the program's words into its exit code. Help and version are answered on the spot; for
 * anything else the services are built and handed to a `Program`. Results go to file 1 and errors
 * to file 2, and whatever is thrown on the way becomes an error record whose code is returned.
 */
#include "cli/CommandLine.h"

#include "base/Version.h"
#include "cli/Failures.h"
#include "cli/Help.h"
#include "cli/Program.h"
#include "core/LibraryClient.h"
#include "platform/ConsoleOutput.h"
#include "platform/ConsoleProgram.h"
#include "platform/CoreFiles.h"
#include "sampleservice/Connections.h"

namespace Quillmere {

namespace {

/// What the words ask about the program itself; null when they are a command.
const char* Information(const QStringList& words)
{
    // Words behind "--" are no options, so "search -- --help" searches for that text.
    const QStringList options = words.first(words.contains("--") ? words.indexOf("--") : words.size());
    if (words.isEmpty() || words[0] == "help" || options.contains("--help") || options.contains("-h"))
        return HelpText;
    // Must be the only word, because `download` has a "--version" option of its own.
    return words == QStringList("--version") ? ProgramVersion : nullptr;
}

/// Runs a command. This is the program's root: it owns the services that the command works with.
int RunOnService(const QStringList& words, const CliOutput& output, const std::stop_source& stop)
{
    RequestStopOnSignals(stop);
    const Deployment deployment = Deployment::OfBuild();
    Connections connections(deployment);
    const LibraryClient client(connections.Connect(), deployment);
    const SessionStore session([&] { return connections.DataFolder(); });
    return Program{client, session, ConsoleInput(0), output, stop.get_token()}.Run(words);
}

}

int RunCommandLine(const QStringList& words)
{
    ForbidCoreFiles();
    SecureStandardStreams();
    const std::stop_source stop;
    // The streams refer to `stop`, so it has to be declared before `output` and outlive it. `file`
    // is copied, as it is gone once `writeTo` returns.
    const auto writeTo = [&](int file) {
        return [&stop, file](const QByteArray& text) { WriteToConsole(file, text, stop.get_token()); };
    };
    const CliOutput output(writeTo(1), writeTo(2));
    try {
        const char* information = Information(words);
        if (!information)
            return RunOnService(words, output, stop);
        output.WriteLine(information);
        return 0;
    } catch (...) {
        // This also covers a help text that couldn't be written.
        return output.Error(Describe(std::current_exception()));
    }
}

}
