#include "base/Errors.h"
#include "sampleservice/Connections.h"
#include "updates/client/UpdateClient.h"

#include <QDir>

#include <cstdio>

using namespace Quillmere;

/// Downloads the newest release into an installation, and prints the id by which its launcher installs it:
/// updater FOLDER
int main(int, char** arguments)
{
    const Deployment deployment = Deployment::OfBuild();
    Connections connections(deployment);
    const UpdateClient client(connections.Connect().FileServers, deployment);
    try {
        const QString root = QDir(QString::fromLocal8Bit(arguments[1])).canonicalPath();
        std::puts(client.Download(client.Check({}).SignedText, root, {}, {}).toLatin1());
        return 0;
    } catch (const Exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
