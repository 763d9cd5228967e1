#pragma once

#include "core/drives/FileUpload.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

class QuarkUploads;

/// Sends local files into the user's Baidu and Quark drives.
class PersonalUploads
{
public:
    PersonalUploads(const RequestFrame& frame, std::shared_ptr<HttpClient> uploads, const Deployment& deployment,
                    const QuarkUploads& quark)
        : m_frame(frame), m_uploads(std::move(uploads)), m_deployment(deployment), m_quark(quark)
    {
    }

    /// `provider` is "baidu" or "quark". "UPLOAD_UNCERTAIN" and "QUARK_UNCERTAIN" mean that the file may be in the
    /// drive or not, and that the user must look before trying again.
    void UploadPersonalFile(const CurrentSession& session, const QString& provider, const FileUpload& upload,
                            std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
    const std::shared_ptr<HttpClient> m_uploads;
    const Deployment m_deployment;
    const QuarkUploads& m_quark;
};

}
