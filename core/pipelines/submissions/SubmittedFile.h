#pragma once

#include "core/drives/SentFile.h"
#include "core/service/SubmissionRecords.h"

namespace Quillmere {

/// A local file, and what the user says of it.
struct SubmittedFile
{
    QString Path;
    QString Name = {};   // with the extension, where the path has another one
    QString Source = ""; // where the document comes from; can be blank when the rights are confirmed
    bool RightsConfirmed = false;
    std::optional<QUuid> BatchId = {}; // the same for files that were added together
    QString Title = {};                // read from the name when it is null, like the next one
    QString DocumentNo = {};

    // Called on the submission's thread.
    std::function<void(qint64)> Progress = {};                        // how many bytes have come or gone
    std::function<void(const QString&)> Stage = {};                   // what happens next, in Chinese
    std::function<void(const SubmissionManifest&)> ManifestMade = {}; // before the service hears of the file
};

/// Fills in the name, title, number and callbacks that the caller has left out. Throws "INVALID_SUBMISSION" for a file
/// that can't be submitted.
SubmittedFile Validated(SubmittedFile file);

struct SubmittedDigests
{
    QString Sha256;
    List<QString> Blocks; // the MD5 of each

    /// Reads the file once.
    static SubmittedDigests Of(const SentFile& file, std::stop_token stop);
};

/// What the service is told. The client key in it is the same for the same file with the same details.
SubmissionManifest MakeManifest(const SubmittedFile& file, qint64 size, const SubmittedDigests& digests);

}
