#pragma once

#include "core/drives/Drive.h"
#include "core/pipelines/submissions/Turns.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

class SubmissionRequests;
struct SubmissionRecord;
struct SubmissionServices;
struct SubmittedFile;

/// Submits the user's files to the library. After a failure the same call goes on: the service has each file once, and
/// gets only the parts that it lacks.
class DocumentSubmissions
{
public:
    DocumentSubmissions(const SubmissionRequests& requests, DriveChoice driveOf, std::shared_ptr<HttpClient> uploads,
                        const Deployment& deployment)
        : m_requests(requests), m_driveOf(std::move(driveOf)), m_uploads(std::move(uploads)), m_deployment(deployment)
    {
    }

    /// "SUBMISSION_ALREADY_INDEXED" names the document that has this content already.
    SubmissionRecord SubmitFile(const CurrentSession& session, const SubmittedFile& file, std::stop_token stop) const;

    /// The same for a file in one of the user's drives, by way of a local copy, one at a time. `copy.Path` names a
    /// folder of its own below `cacheRoot`, and there `CachedName`.
    SubmissionRecord SubmitCloudFile(const CurrentSession& session, const CloudFile& source, const SubmittedFile& copy,
                                     const QString& cacheRoot, std::stop_token stop) const;

private:
    SubmissionServices Services() const;

    const SubmissionRequests& m_requests;
    const DriveChoice m_driveOf;
    const std::shared_ptr<HttpClient> m_uploads;
    const Deployment m_deployment;
    mutable Turns m_turns;
};

}
