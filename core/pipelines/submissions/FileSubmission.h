#pragma once

#include "core/drives/Drive.h"
#include "core/pipelines/submissions/SubmissionRequests.h"
#include "core/pipelines/submissions/SubmittedFile.h"
#include "core/pipelines/submissions/Turns.h"
#include "core/service/CurrentSession.h"

namespace Quillmere {

/// What submissions are made with.
struct SubmissionServices
{
    const SubmissionRequests& Requests;
    DriveChoice DriveOf;
    HttpClient& Uploads;
    const Deployment& Settings;
    Turns& ByContent; // submissions of the same bytes take turns
};

/// One file on its way into the library. The service keeps the parts that have arrived, so that the same file goes on
/// with the rest after a failure.
class FileSubmission
{
public:
    /// Opens the file. A caller that has read it already can give its digests.
    FileSubmission(const SubmissionServices& services, const CurrentSession& session, const SubmittedFile& file,
                   const std::optional<SubmittedDigests>& digests = {});

    SubmissionRecord Run(std::stop_token stop);

private:
    void Check(std::stop_token stop) const;
    SubmissionPreflight Preflight(std::stop_token stop) const;
    SubmissionRecord FindOrCreate(std::stop_token stop) const;
    void CheckTarget(const SubmissionDescriptor& target, const SubmissionRecord& record) const;
    void Send(const SubmissionDescriptor& target, int number, std::stop_token stop) const;

    const SubmissionServices m_services;
    const CurrentSession& m_session;
    const SubmittedFile m_file;
    const SentFile m_content;
    std::optional<SubmittedDigests> m_digests;
    SubmissionManifest m_manifest;
};

}
