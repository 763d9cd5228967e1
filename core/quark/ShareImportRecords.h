#pragma once

#include "core/drives/ShareImportRecords.h"

namespace Quillmere {

struct QuarkShareContext
{
    QString BindingId; // of the user's drive

    RECORD(QuarkShareContext, BindingId)
};

struct QuarkShareItem
{
    int Index = 0;  // in the list
    int Parent = 0; // index of its folder, -1 at the top
    QString Name;
    qint64 SizeBytes = 0;
    bool IsDirectory = false;
    QString DocumentId = ""; // the GUID of the copy in the user's drive

    RECORD(QuarkShareItem, Index, Parent, Name, SizeBytes, IsDirectory, DocumentId)
};

using QuarkShareInspect = ShareInspect;
using QuarkShareJob = ShareJob<QuarkShareItem>;

}
