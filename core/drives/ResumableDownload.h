#pragma once

#include "core/drives/Checkpoints.h"
#include "core/drives/FileDownload.h"
#include "core/service/DownloadTarget.h"

namespace Quillmere {

/// Fetches a file from a drive into the target's partial file. What a checkpoint proves to be there isn't fetched
/// again: a connection that breaks, a killed program or a power cut costs some seconds of the transfer.
class ResumableDownload
{
public:
    ResumableDownload(const DownloadSource& source, DownloadTarget& target);

    /// Fetches the file, gives it its name unless `options` leave that to the caller, and returns its SHA-256. A
    /// partial file that its checkpoint doesn't explain isn't used: it may be another version's.
    QString Run(const FileDownload& options, std::stop_token stop);

private:
    void TakeUpPartial(std::stop_token stop);
    bool ReadPartial(std::stop_token stop);
    void Fetch(const DownloadProgress& progress, std::stop_token stop);
    void ReadBody(HttpReply& reply, const DownloadProgress& progress, std::stop_token stop);

    const DownloadSource& m_source;
    DownloadTarget& m_target;
    HashedFile m_file;
    Checkpoints m_checkpoints;
};

}
