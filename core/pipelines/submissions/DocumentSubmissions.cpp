#include "core/pipelines/submissions/DocumentSubmissions.h"

#include "core/pipelines/submissions/CloudSubmission.h"

namespace Quillmere {

SubmissionRecord DocumentSubmissions::SubmitFile(const CurrentSession& session, const SubmittedFile& file,
                                                 std::stop_token stop) const
{
    return FileSubmission(Services(), session, file).Run(stop);
}

SubmissionRecord DocumentSubmissions::SubmitCloudFile(const CurrentSession& session, const CloudFile& source,
                                                      const SubmittedFile& copy, const QString& cacheRoot,
                                                      std::stop_token stop) const
{
    CloudSubmission submission(Services(), session, source, copy, cacheRoot);
    const auto turn = m_turns.Take("drive files", stop);
    return submission.Run(stop);
}

SubmissionServices DocumentSubmissions::Services() const
{
    return {m_requests, m_driveOf, *m_uploads, m_deployment, m_turns};
}

}
