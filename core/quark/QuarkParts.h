#pragma once

#include "core/drives/SentFile.h"
#include "core/quark/TaskRecords.h"
#include "core/quark/UploadRecords.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

/// Sends the parts of a file to the servers that the Quark drive's service names for each.
class QuarkParts
{
public:
    QuarkParts(const RequestFrame& frame, HttpClient& uploads, const CurrentSession& session)
        : m_frame(frame), m_uploads(uploads), m_session(session)
    {
    }

    /// Returns the proofs that all parts of the task have arrived.
    List<QuarkPartReceipt> Send(const SentFile& file, const QuarkTask& task,
                                const std::function<void(qint64)>& progress, std::stop_token stop) const;

private:
    /// Asks where a part goes. Returns the request that sends it, still without the part itself.
    HttpRequest Authorize(const QuarkUploadPart& part, std::stop_token stop) const;
    QString Send(const HttpRequest& part, std::stop_token stop) const;

    const RequestFrame& m_frame;
    HttpClient& m_uploads;
    const CurrentSession& m_session;
};

}
