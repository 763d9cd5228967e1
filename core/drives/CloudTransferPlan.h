#pragma once

#include "core/service/CloudFiles.h"

namespace Quillmere {

struct CloudTransferItem
{
    int Parent = -1; // index of its folder in the plan, always an earlier one; -1 for the root
    std::optional<CloudFile> File;

    RECORD(CloudTransferItem, Parent, File)
};

/// What is copied from one drive into the other: a file, or a folder with all that it holds.
struct CloudTransferPlan
{
    List<CloudTransferItem> Items = List<CloudTransferItem>::Empty(); // the root first
    qint64 TotalBytes = 0;
    qint64 LargestFile = 0; // in bytes

    /// What must be free on the disk that the files pass through, one at a time.
    qint64 RequiredSpace() const;
    /// How many items aren't folders.
    int Files() const;

    RECORD(CloudTransferPlan, Items, TotalBytes, LargestFile, Computed(&CloudTransferPlan::RequiredSpace),
           Computed(&CloudTransferPlan::Files))
};

}
