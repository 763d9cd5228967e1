#pragma once

#include "base/Deployment.h"
#include "core/service/HttpClients.h"

#include <QString>

#include <chrono>
#include <memory>

namespace Quillmere {

class SampleService;

/// Decides whom a program talks to, and where its data lies. With TARVANE_SAMPLE_SERVICE=1 in the environment, all its
/// clients lead to the built-in sample service and its data has a folder of its own.
///
/// The program's root object owns one. What it hands out is made when it is first asked for.
class Connections
{
public:
    explicit Connections(const Deployment& deployment);
    ~Connections();

    /// A new client for the library's service, which waits no longer than `limit` for a reply.
    std::shared_ptr<HttpClient> ConnectToService(std::chrono::milliseconds limit = std::chrono::seconds(20));
    /// New clients for everything that the library's client needs.
    HttpClients Connect();

    QString DataFolder() const;
    bool IsSample() const { return m_isSample; }

private:
    HttpThread& Thread();
    SampleService& Sample();

    const Deployment m_deployment;
    const bool m_isSample;
    std::unique_ptr<HttpThread> m_thread;
    std::shared_ptr<SampleService> m_sample;
};

}
