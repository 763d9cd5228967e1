#include "core/service/Downloads.h"

#include "base/Text.h"

namespace Quillmere {

DownloadTicket Downloads::DownloadAddress(const QUuid& documentId, const QUuid& versionId, const QString& session,
                                          bool allowOverage, std::stop_token stop) const
{
    const QString path =
        "api/v1/documents/" + GuidText(documentId) + "/download-ticket?version_id=" + GuidText(versionId);
    return m_frame.AuthRequest<DownloadTicket>("POST", allowOverage ? path + "&allow_overage=true" : path, session,
                                               stop);
}

}
