#include "sampleservice/Connections.h"

#include "base/HttpThread.h"
#include "platform/Folders.h"
#include "sampleservice/SampleService.h"

using namespace std::chrono_literals;

namespace Quillmere {

Connections::Connections(const Deployment& deployment)
    : m_deployment(deployment), m_isSample(qgetenv("TARVANE_SAMPLE_SERVICE") == "1")
{
}

Connections::~Connections() = default;

std::shared_ptr<HttpClient> Connections::ConnectToService(std::chrono::milliseconds limit)
{
    return m_isSample ? Sample().Connect(limit) : CreateSecureHttpClient(Thread(), limit);
}

HttpClients Connections::Connect()
{
    return m_isSample ? Sample().ConnectAll() : CreateHttpClients(Thread());
}

QString Connections::DataFolder() const
{
    return Quillmere::DataFolder(m_isSample ? DataSet::Sample : DataSet::Own);
}

HttpThread& Connections::Thread()
{
    if (!m_thread)
        m_thread = std::make_unique<HttpThread>();
    return *m_thread;
}

SampleService& Connections::Sample()
{
    if (!m_sample)
        m_sample = std::make_shared<SampleService>(
            m_deployment, SampleOptions{.Drives = {.FreeLinks = 20}, .Folder = DataFolder() + "/sample-service"});
    return *m_sample;
}

}
