#pragma once

#include "core/service/RequestFrame.h"

namespace Quillmere {

struct SubmissionDescriptor;
struct SubmissionManifest;
struct SubmissionPage;
struct SubmissionPreflight;
struct SubmissionRecord;
struct SubmissionStatusPage;

/// The service's records of what users submit, and the steps by which a file gets there.
class SubmissionRequests
{
public:
    explicit SubmissionRequests(const RequestFrame& frame) : m_frame(frame) {}

    /// The user's own submissions, 30 on a page. An empty status stands for all.
    SubmissionPage Submissions(const QString& session, int page, const QString& status, std::stop_token stop) const;
    /// The statuses of 1 to 100 submissions.
    SubmissionStatusPage SubmissionStatuses(const QString& session, const std::vector<QUuid>& ids,
                                            std::stop_token stop) const;

    /// Asks whether the service knows the content. When the library has it, that is "SUBMISSION_ALREADY_INDEXED" with
    /// the document's id and the message `indexed`.
    SubmissionPreflight Preflight(const QString& session, const SubmissionManifest& manifest, const QString& indexed,
                                  std::stop_token stop) const;
    /// Finds the submission that an earlier attempt has begun, or creates one. A manifest that comes again leads to the
    /// same.
    SubmissionRecord FindOrCreate(const QString& session, const SubmissionManifest& manifest,
                                  const SubmissionPreflight& preflight, std::stop_token stop) const;
    /// Returns the record as it stands in the end, when the service has all of the file. Completes the submission if it
    /// only waits for that. Nothing when the service needs more.
    std::optional<SubmissionRecord> Conclude(const QString& session, const SubmissionRecord& record,
                                             std::stop_token stop) const;
    /// Tells where the missing parts go.
    SubmissionDescriptor Prepare(const QString& session, const QString& id, std::stop_token stop) const;
    /// Tells the service that all parts are there.
    SubmissionRecord CompleteSubmission(const QString& session, const QString& id, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
