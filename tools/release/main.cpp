/*
 * A command line tool that makes a signed release from the programs in a build folder, and
 * installs it, publishes it or does both. Run reads the options, gathers program and notices, and
 * lets Release do the rest. Errors travel as exceptions to main, which prints them and returns a
 * failure code.
 */
#include "base/Clock.h"
#include "base/Files.h"
#include "base/Version.h"
#include "tools/release/Release.h"
#include "updates/ReleaseTarget.h"

#include <QCommandLineParser>
#include <QCoreApplication>

#include <cstdio>

using namespace Quillmere;

namespace {

void Run(const QCoreApplication& application)
{
    const QCommandLineOption build("build", "Where the programs lie.", "folder", application.applicationDirPath());
    const QCommandLineOption notes("notes", "What users are told of the release.", "text");
    const QCommandLineOption publish("publish", "Puts package and feed into updates/ of this folder.", "folder");
    const QCommandLineOption install("install", "Lays down a complete first installation.", "folder");
    QCommandLineParser line;
    line.setApplicationDescription("Makes a signed release of a build. SEQUENCE is higher than that of every earlier "
                                   "one.");
    line.addPositionalArgument("KEY", "PEM file with the private key.");
    line.addPositionalArgument("SEQUENCE", "The release's number.");
    line.addOptions({build, notes, publish, install});
    line.addHelpOption();
    line.process(application);
    // showHelp() ends the process, so the code below can count on both positional arguments and at
    // least one target.
    if (line.positionalArguments().size() != 2 || (!line.isSet(publish) && !line.isSet(install)))
        line.showHelp(EXIT_FAILURE);

    const Deployment deployment = Deployment::OfBuild();
    // Release verifies its own signature against the deployment, which takes the public key.
    if (deployment.UpdateKey.isEmpty())
        throw Exception(ErrorKind::Argument, "This build knows no public key. README.md tells how it gets one.");
    const auto file = [&](const char* name) { return line.value(build) + '/' + name; };
    std::vector<ZipFile> files = ReadProgram(file(ReleaseTarget::Program));
    // Added before the release is made, so that the notices are zipped, hashed and listed like the
    // program.
    files.push_back({ReleaseTarget::Notices, ReadFile(file(ReleaseTarget::Notices))});
    const Release release(files,
                          {.Sequence = line.positionalArguments()[1].toLongLong(),
                           .Version = ReleaseVersion,
                           .Notes = line.value(notes),
                           .IssuedAt = SystemClock.Now()},
                          ReadFile(line.positionalArguments()[0]), deployment);
    // Publish makes the same check again, but with both options set that would come too late to
    // keep a refused release off the disk.
    if (line.isSet(publish))
        release.CheckNumber(line.value(publish)); // before anything is installed
    // The launcher isn't part of the package: it goes into the root, the release into a version's
    // folder below.
    if (line.isSet(install))
        release.Install(ReadProgram(file(ReleaseTarget::Launcher)), line.value(install));
    if (line.isSet(publish))
        release.Publish(line.value(publish)); // last: it can't be taken back
}

}

int main(int count, char** arguments)
{
    // Has to exist before Run, which asks it for the program's folder and its arguments.
    const QCoreApplication application(count, arguments);
    try {
        Run(application);
        return EXIT_SUCCESS;
    } catch (const Exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return EXIT_FAILURE;
    }
}
