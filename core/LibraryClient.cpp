#include "core/LibraryClient.h"

#include "core/baidu/BaiduShareImports.h"
#include "core/quark/QuarkShareImports.h"

namespace Quillmere {

LibraryClient::LibraryClient(const HttpClients& http, const Deployment& deployment, const Clock& clock)
    : Accounts(m_requests),
      Avatars(*this, http.FileServers, deployment),
      BaiduDownloads(m_requests, http.FileServers, deployment),
      BaiduDrive(m_requests),
      Catalogue(m_requests),
      CloudTransfers({m_requests, *this, *this, clock}),
      Commerce(m_requests),
      DocumentLinks(*this, deployment, clock),
      DocumentSubmissions(*this, *this, *this, http.Submissions, deployment),
      Downloads(m_requests, http.FileServers, deployment),
      PersonalDrives(m_requests, *this, *this),
      PersonalUploads(m_requests, http.Uploads, deployment, *this),
      PublicInformation(m_requests),
      QuarkDownloads(m_requests, http.FileServers),
      QuarkDrive(m_requests),
      QuarkUploads(m_requests, http.Uploads, clock),
      Shares(m_requests),
      SubmissionRequests(m_requests),
      m_http(http),
      m_requests(http.Service, deployment, clock),
      m_baiduImports(BaiduShareImports(m_requests, *this)),
      m_quarkImports(QuarkShareImports(m_requests, *this))
{
}

LibraryClient::~LibraryClient()
{
    Dispose();
}

const ShareImports& LibraryClient::ImportsInto(const QString& drive) const
{
    return drive == m_quarkImports.Drive().Provider ? m_quarkImports : m_baiduImports;
}

void LibraryClient::Dispose()
{
    for (const auto& client : {m_http.Service, m_http.FileServers, m_http.Uploads, m_http.Submissions})
        client->Dispose();
}

}
