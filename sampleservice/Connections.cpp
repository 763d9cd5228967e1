/*
 * Decides once, in the constructor, between the real service and the built-in sample one, and each
 * later call follows that choice. The HTTP thread and the sample service are made by the first
 * call that needs them and are then reused for later clients. Nothing here locks, so first calls
 * must not come from two threads at once.
 */
#include "sampleservice/Connections.h"

#include "base/HttpThread.h"
#include "platform/Folders.h"
#include "sampleservice/SampleService.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// The share links that the README names.
std::vector<Sample::SampleShare> SampleLinks()
{
    return {{.Id = "sampleCode",
             .Files = {{"桥梁资料/图纸/总平面图.pdf", 900'000}, {"桥梁资料/说明.docx", 40'000}},
             .Passcode = "8k2m"},
            {.Id = "sampleSlow", .Files = {{"隧道资料/监测报告.pdf", 2'000'000}}, .SavingTime = 60s},
            {.Id = "sampleFails", .Files = {{"失效资料/清单.xlsx", 20'000}}, .FailsToSave = true}};
}

}

Connections::Connections(const Deployment& deployment)
    : m_deployment(deployment), m_isSample(qgetenv("TARVANE_SAMPLE_SERVICE") == "1")
{
}

// Defined here, where HttpThread is a complete type, because unique_ptr needs that to delete it.
Connections::~Connections() = default;

std::shared_ptr<HttpClient> Connections::ConnectToService(std::chrono::milliseconds limit)
{
    // Just one branch is evaluated, so a sample run makes no HttpThread here.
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
    // This is reached only when m_isSample is set, so DataFolder gives the sample's folder and
    // never the user's own.
    if (!m_sample)
        m_sample = std::make_shared<SampleService>(m_deployment,
                                                   SampleOptions{.Drives = {.Shares = SampleLinks(), .FreeLinks = 20},
                                                                 .Folder = DataFolder() + "/sample-service"});
    return *m_sample;
}

}
