#include "core/LibraryClient.h"

namespace Quillmere {

LibraryClient::LibraryClient(std::shared_ptr<HttpClient> service, std::shared_ptr<HttpClient> fileServers,
                             const Deployment& deployment, const Clock& clock)
    : Accounts(m_requests),
      Catalogue(m_requests),
      Commerce(m_requests),
      Downloads(m_requests, std::move(fileServers), deployment),
      PublicInformation(m_requests),
      Shares(m_requests),
      m_requests(std::move(service), deployment, clock)
{
}

LibraryClient::~LibraryClient()
{
    Dispose();
}

void LibraryClient::Dispose()
{
    m_requests.Dispose();
    DisposeFileServers();
}

}
