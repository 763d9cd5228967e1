#include "core/LibraryClient.h"

namespace Quillmere {

LibraryClient::LibraryClient(const HttpClients& http, const Deployment& deployment, const Clock& clock)
    : Accounts(m_requests),
      BaiduDownloads(m_requests, http.FileServers, deployment),
      BaiduDrive(m_requests),
      Catalogue(m_requests),
      Commerce(m_requests),
      Downloads(m_requests, http.FileServers, deployment),
      PersonalDrives(m_requests, *this, *this),
      PublicInformation(m_requests),
      QuarkDownloads(m_requests, http.FileServers),
      QuarkDrive(m_requests),
      Shares(m_requests),
      m_http(http),
      m_requests(http.Service, deployment, clock)
{
}

LibraryClient::~LibraryClient()
{
    Dispose();
}

void LibraryClient::Dispose()
{
    for (const auto& client : {m_http.Service, m_http.FileServers, m_http.Uploads})
        client->Dispose();
}

}
