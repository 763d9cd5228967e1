#pragma once

#include "core/baidu/BaiduDownloads.h"
#include "core/baidu/BaiduDrive.h"
#include "core/baidu/BaiduRequests.h"
#include "core/baidu/DocumentLinks.h"
#include "core/commerce/Commerce.h"
#include "core/drives/ShareImports.h"
#include "core/pipelines/CloudTransfers.h"
#include "core/pipelines/submissions/DocumentSubmissions.h"
#include "core/pipelines/submissions/SubmissionRequests.h"
#include "core/quark/QuarkDownloads.h"
#include "core/quark/QuarkDrive.h"
#include "core/quark/QuarkRequests.h"
#include "core/quark/QuarkUploads.h"
#include "core/service/Accounts.h"
#include "core/service/Avatars.h"
#include "core/service/Catalogue.h"
#include "core/service/Downloads.h"
#include "core/service/HttpClients.h"
#include "core/service/PublicInformation.h"
#include "core/service/SharedLinks.h"

namespace Quillmere {

/// The whole client of the library's service: every area behind one name. Its calls block and may run on any thread at
/// the same time. It keeps no session: calls that need one take the token that signing in returned.
///
/// Workers hold it by `std::shared_ptr`; `Dispose` cancels what they are doing without waiting for them.
class LibraryClient : public Accounts,
                      public Avatars,
                      public BaiduDownloads,
                      public BaiduRequests,
                      public Catalogue,
                      public CloudTransfers,
                      public Commerce,
                      public DocumentLinks,
                      public DocumentSubmissions,
                      public Downloads,
                      public PublicInformation,
                      public QuarkDownloads,
                      public QuarkRequests,
                      public QuarkUploads,
                      public SharedLinks,
                      public Shares,
                      public SubmissionRequests
{
public:
    LibraryClient(const HttpClients& http, const Deployment& deployment, const Clock& clock = SystemClock);
    ~LibraryClient();

    const RequestFrame& Requests() const { return m_requests; }
    /// The user's drive "baidu" or "quark"; any other name is refused.
    const Drive& DriveOf(const QString& provider) const;
    /// The imports of share links into the drive "baidu" or "quark".
    const ShareImports& ImportsInto(const QString& drive) const;

    void ForgetCookies() const { m_requests.ForgetCookies(); }

    void Dispose();

private:
    const HttpClients m_http;
    const RequestFrame m_requests;
    const BaiduDrive m_baidu;
    const QuarkDrive m_quark;
    const ShareImports m_baiduImports;
    const ShareImports m_quarkImports;
};

/// `LibraryClient::DriveOf` for workers: the result keeps the client alive.
std::shared_ptr<const Drive> DriveOf(const std::shared_ptr<const LibraryClient>& client, const QString& provider);

}
