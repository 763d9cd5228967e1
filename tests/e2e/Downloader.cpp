#include "core/LibraryClient.h"
#include "sampleservice/Connections.h"

#include <cstdio>

using namespace Quillmere;

/// Downloads one document as any program does, for tests that kill it and for measurements:
/// downloader SESSION DOCUMENT-ID FILE
int main(int, char** arguments)
{
    const Deployment deployment = Deployment::OfBuild();
    Connections connections(deployment);
    const LibraryClient client(connections.Connect(), deployment);
    try {
        const DocumentDetail document = client.Detail(QUuid(arguments[2]), {});
        client.Download({.DocumentId = document.Id, .Version = document.Versions[0], .Destination = arguments[3]},
                        arguments[1], {});
        return 0;
    } catch (const Exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
