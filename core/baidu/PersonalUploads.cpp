/*
 * Sends a file by way of `QuarkUploads` when the provider is "quark"; any other value starts a
 * `BaiduUpload` that lives for this one file.
 */
#include "core/baidu/PersonalUploads.h"

#include "core/baidu/BaiduUpload.h"
#include "core/quark/QuarkUploads.h"

namespace Quillmere {

void PersonalUploads::UploadPersonalFile(const CurrentSession& session, const QString& provider,
                                         const FileUpload& upload, std::stop_token stop) const
{
    if (provider == "quark")
        m_quark.QuarkUpload(session, upload, stop);
    else
        BaiduUpload(upload, m_frame, session).Run(*m_uploads, m_deployment, stop);
}

}
