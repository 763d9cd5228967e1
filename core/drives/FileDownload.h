#pragma once

#include "core/service/DownloadProgress.h"

#include <QString>

namespace Quillmere {

/// What the download of one file from a drive tells, and who pays for it.
struct FileDownload
{
    DownloadProgress Progress = {};
    /// Gets the SHA-256 in hexadecimal when the file is complete, before it takes its name: what must be remembered of
    /// it can be saved first. When it throws, the file keeps its partial name, and the next download ends there.
    std::function<void(const QString& sha256)> Verified = {};
    /// Leaves it to the caller to give the complete file its name, and to remove the checkpoint.
    bool KeepsPartialName = false;
    QString CouponOperation = {}; // of a transfer between the drives; empty for all others
};

}
