#pragma once

#include "base/Records.h"
#include "core/drives/FileUpload.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

struct QuarkTask;

/// What became of one of several files.
struct QuarkBatchItem
{
    QString Filename;
    QString Status; // "completed", "incomplete" after a failure, "not-started" for all files behind that one
    QString TaskId;
    QString ErrorCode; // of the failure

    RECORD(QuarkBatchItem, Filename, Status, TaskId, ErrorCode)
};

/// Sends local files into the user's Quark drive. "QUARK_UNCERTAIN" means that a file may be there or not, and that the
/// user must look at the upload's task before trying again.
class QuarkUploads
{
public:
    QuarkUploads(const RequestFrame& frame, std::shared_ptr<HttpClient> uploads, const Clock& clock)
        : m_frame(frame), m_uploads(std::move(uploads)), m_clock(clock)
    {
    }

    /// Returns a task that is completed.
    QuarkTask QuarkUpload(const CurrentSession& session, const FileUpload& upload, std::stop_token stop) const;

    /// Waits some seconds for a task whose outcome is open, and returns it completed.
    QuarkTask VerifyQuarkUpload(const CurrentSession& session, const QString& taskId, std::stop_token stop) const;

    /// Sends the files in turn, until one fails, which is no failure of the call. Each begins `progress` anew.
    std::vector<QuarkBatchItem> QuarkUploadBatch(const CurrentSession& session, const QStringList& paths,
                                                 const QString& folder, const std::function<void(qint64)>& progress,
                                                 std::stop_token stop) const;

private:
    QuarkBatchItem TryUpload(const CurrentSession& session, const FileUpload& upload, std::stop_token stop) const;

    const RequestFrame& m_frame;
    const std::shared_ptr<HttpClient> m_uploads;
    const Clock& m_clock;
};

}
