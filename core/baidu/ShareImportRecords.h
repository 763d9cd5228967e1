#pragma once

#include "core/drives/ShareImportRecords.h"

namespace Quillmere {

struct BaiduShareContext
{
    QString BindingId; // of the user's drive
    QString AccountName = "";

    RECORD(BaiduShareContext, BindingId, AccountName)
};

struct BaiduShareItem
{
    int Index = 0;  // in the list
    int Parent = 0; // index of its folder, -1 at the top
    QString Name;
    qint64 SizeBytes = 0;
    bool IsDirectory = false;
    QString DocumentId = ""; // the GUID of the copy in the user's drive
    QString Version = "";    // of the copy's content: 64 hexadecimal digits

    RECORD(BaiduShareItem, Index, Parent, Name, SizeBytes, IsDirectory, DocumentId, Version)
};

using BaiduShareInspect = ShareInspect;
using BaiduShareJob = ShareJob<BaiduShareItem>;

/// Permission to fetch one of the copies, from an address that expires.
struct BaiduShareTicket
{
    QString DocumentId;
    QString Filename;
    qint64 SizeBytes = 0;
    QString DownloadUrl;
    QString Version;

    RECORD(BaiduShareTicket, DocumentId, Filename, SizeBytes, Secret(DownloadUrl), Version)
};

}
