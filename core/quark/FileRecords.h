#pragma once

#include "base/Records.h"

namespace Quillmere {

struct CloudFile;
struct FolderPage;

/// A file or folder in the user's Quark drive.
struct QuarkEntry
{
    QUuid Id;
    QString Name;
    qint64 SizeBytes = 0;
    bool IsDirectory = false;
    std::optional<qint64> UpdatedAt; // Unix time: above 1,000,000,000,000 in milliseconds, else in seconds

    RECORD(QuarkEntry, Id, Name, SizeBytes, IsDirectory, UpdatedAt)
};

struct QuarkPage
{
    List<QuarkEntry> Items;
    bool HasMore = false;
    QString Cursor; // with which the next page is asked for

    RECORD(QuarkPage, Items, HasMore, Cursor)
};

// These convert records for code that serves both drives.

CloudFile ToCloudFile(const QuarkEntry& entry);
FolderPage ToFolderPage(const QuarkPage& page);

/// Permission to fetch one file, from an address that expires.
struct QuarkTicket
{
    QString DocumentId; // a GUID
    QString Filename;
    qint64 SizeBytes = 0;
    QString DownloadUrl;
    List<QString> AllowedHosts;         // that the address may lead to
    std::map<QString, QString> Headers; // to send with the request: a cookie
    QString MetadataVersion;            // another one when the file has changed

    RECORD(QuarkTicket, DocumentId, Filename, SizeBytes, Secret(DownloadUrl), AllowedHosts, Secret(Headers),
           MetadataVersion)
};

}
