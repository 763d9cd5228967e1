#pragma once

#include "base/Records.h"

namespace Quillmere {

/// Permission to fetch one file of the user's Quark drive.
struct QuarkTicket
{
    QString DocumentId; // as `GuidText` writes it
    QString Filename;
    qint64 SizeBytes = 0;
    QString DownloadUrl; // signed: who knows it can fetch the file
    List<QString> AllowedHosts;
    std::map<QString, QString> Headers; // what the file server wants to see: a cookie
    QString MetadataVersion;            // changes with the file

    RECORD(QuarkTicket, DocumentId, Filename, SizeBytes, Secret(DownloadUrl), AllowedHosts, Secret(Headers),
           MetadataVersion)
};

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
