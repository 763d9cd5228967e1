#pragma once

#include "base/Records.h"

namespace Quillmere {

/// A file or folder in a share link's listing.
struct BaiduShareItem
{
    int Index = 0;  // its place in the listing
    int Parent = 0; // the index of its folder; -1 at the top
    QString Name;
    qint64 SizeBytes = 0;
    bool IsDirectory = false;
    QString DocumentId = ""; // once it is in the user's drive, and so is the version
    QString Version = "";

    RECORD(BaiduShareItem, Index, Parent, Name, SizeBytes, IsDirectory, DocumentId, Version)
};

}
