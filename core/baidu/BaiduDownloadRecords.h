#pragma once

#include "base/Records.h"

namespace Quillmere {

/// Permission to fetch one file that a share link has brought into the user's Baidu drive.
struct BaiduShareTicket
{
    QString DocumentId;
    QString Filename;
    qint64 SizeBytes = 0;
    QString DownloadUrl; // signed: whoever knows it can fetch the file
    QString Version;     // of the content: 64 hexadecimal digits, either case

    RECORD(BaiduShareTicket, DocumentId, Filename, SizeBytes, Secret(DownloadUrl), Version)
};

/// What a partial file holds. It lies beside that file.
struct BaiduShareCheckpoint
{
    QString DocumentId;
    QString Version;
    qint64 Size = 0;   // of the whole file
    qint64 Length = 0; // the partial file may have grown since
    QString Hash;      // the SHA-256 of so many bytes

    RECORD(BaiduShareCheckpoint, DocumentId, Version, Size, Length, Hash)
};

}
