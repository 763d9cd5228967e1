#pragma once

#include "base/HttpThread.h"
#include "core/LibraryClient.h"
#include "sampleservice/SampleService.h"
#include "tests/e2e/LargeFiles.h"
#include "tests/e2e/TlsServer.h"

namespace Quillmere {

/// The sample service over real connections, and a client of it. The session of its user is "s".
class TlsSample
{
public:
    explicit TlsSample(const Sample::DriveOptions& drives = {})
        : Service(std::make_shared<SampleService>(Settings, SampleOptions{.Drives = drives, .Session = "s"}))
    {
    }

    const Deployment Settings = Deployment::OfBuild();
    const std::shared_ptr<SampleService> Service;
    const TlsServer Server{Service->Connect(std::chrono::hours(1)), SampleHosts};
    HttpThread Thread;
    const LibraryClient Client{Connect(), Settings};

private:
    HttpClients Connect()
    {
        Server.SetEnvironment();
        return CreateHttpClients(Thread);
    }
};

}
