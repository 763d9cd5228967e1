#pragma once

#include "base/Records.h"

namespace Quillmere {

/// What a partial file holds. It lies beside that file, as JSON with the names as they are declared.
struct QuarkDownloadCheckpoint
{
    QString DocumentId;
    QString Filename;
    qint64 Size = 0;        // of the whole file
    qint64 PartialSize = 0; // the partial file may have grown since
    QString PartialSha256;  // of so many bytes
    QString MetadataVersion;

    RECORD(QuarkDownloadCheckpoint, DocumentId, Filename, Size, PartialSize, PartialSha256, MetadataVersion)
};

}
