#include "core/LibraryClient.h"

#include "core/baidu/BaiduShareImports.h"
#include "core/drives/ShareDrive.h"
#include "core/quark/QuarkShareImports.h"

namespace Quillmere {

LibraryClient::LibraryClient(const HttpClients& http, const Deployment& deployment, const Clock& clock)
    : Accounts(m_requests),
      Avatars(*this, http.FileServers, deployment),
      BaiduDownloads(m_requests, http.FileServers, deployment),
      BaiduRequests(m_requests),
      Catalogue(m_requests),
      CloudTransfers({m_requests, std::bind_front(&LibraryClient::DriveOf, this), clock}),
      Commerce(m_requests),
      DocumentLinks(*this, deployment, clock),
      DocumentSubmissions(*this, std::bind_front(&LibraryClient::DriveOf, this), http.Submissions, deployment),
      Downloads(m_requests, http.FileServers, deployment),
      PublicInformation(m_requests),
      QuarkDownloads(m_requests, http.FileServers),
      QuarkRequests(m_requests),
      QuarkUploads(m_requests, http.Uploads, clock),
      SharedLinks(m_requests),
      Shares(m_requests),
      SubmissionRequests(m_requests),
      m_http(http),
      m_requests(http.Service, deployment, clock),
      m_baidu(m_requests, *this, http.Uploads),
      m_quark(m_requests, *this, *this),
      m_baiduImports(BaiduShareImports(m_requests, *this)),
      m_quarkImports(QuarkShareImports(m_requests, *this))
{
}

LibraryClient::~LibraryClient()
{
    Dispose();
}

const Drive& LibraryClient::DriveOf(const QString& provider) const
{
    if (provider == "baidu")
        return m_baidu;
    if (provider == "quark")
        return m_quark;
    throw LibraryException("CLOUD_INVALID_PROVIDER", "网盘类型无效");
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

std::shared_ptr<const Drive> DriveOf(const std::shared_ptr<const LibraryClient>& client, const QString& provider)
{
    return {client, &client->DriveOf(provider)};
}

}
