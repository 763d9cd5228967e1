#pragma once

#include "core/pipelines/submissions/FileSubmission.h"
#include "core/service/CloudFiles.h"

namespace Quillmere {

/// One file of the user's drives on its way into the library, through the cache on this computer.
class CloudSubmission
{
public:
    /// `copy` says where the local copy goes: into a folder of its own below `cacheRoot`. The name that the library
    /// gets is the one in the drive.
    CloudSubmission(const SubmissionServices& services, const CurrentSession& session, const CloudFile& source,
                    const SubmittedFile& copy, const QString& cacheRoot);

    /// The copy is gone when the submission has an outcome. Until then the next attempt goes on with it.
    SubmissionRecord Run(std::stop_token stop);

private:
    void RejectCacheLinks() const;
    std::optional<SubmissionManifest> LastManifest() const;
    SubmissionRecord Submit(std::stop_token stop) const;
    std::optional<SubmissionRecord> AskBeforeDownload(const SubmissionManifest& manifest, std::stop_token stop) const;
    std::optional<SubmittedDigests> VerifyCopy(const SubmissionManifest& manifest, std::stop_token stop) const;
    void Download(std::stop_token stop) const;
    SubmissionRecord SubmitCopy(const std::optional<SubmittedDigests>& digests, std::stop_token stop) const;

    const SubmissionServices m_services;
    const CurrentSession& m_session;
    const CloudFile m_source;
    const SubmittedFile m_copy;
    const Drive& m_drive; // that holds the source
    const QString m_cacheRoot;
    const QString m_folder;     // of the copy
    const QString m_checkpoint; // beside it
    QString m_fingerprint;      // of the source's version
};

}
