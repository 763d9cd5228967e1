/*
 * Derives the disk space and the file count of a transfer from its plan; one file at a time lies
 * in the transfer's folder, so the largest decides.
 */
#include "core/pipelines/CloudTransferPlan.h"

#include "base/Errors.h"

#include <algorithm>
#include <limits>

namespace Quillmere {

qint64 CloudTransferPlan::RequiredSpace() const
{
    constexpr qint64 Reserve = 128 * 1024 * 1024;
    // Comparing with the maximum less the reserve keeps the sum below from overflowing, which is
    // undefined for signed integers.
    if (LargestFile > std::numeric_limits<qint64>::max() - Reserve)
        throw Exception(ErrorKind::InvalidData, "A file of the transfer is too large");
    return LargestFile + Reserve;
}

int CloudTransferPlan::Files() const
{
    return int(std::ranges::count_if(
        Items, [](const CloudTransferItem& item) { return item.File && !item.File->IsDirectory; }));
}

}
