#include "core/drives/CloudTransferPlan.h"

#include "base/Errors.h"
#include "platform/FreeSpace.h"

#include <algorithm>
#include <limits>

namespace Quillmere {

qint64 CloudTransferPlan::RequiredSpace() const
{
    if (LargestFile > std::numeric_limits<qint64>::max() - ReservedSpace)
        throw Exception(ErrorKind::InvalidData, "A file of the transfer is too large");
    return LargestFile + ReservedSpace;
}

int CloudTransferPlan::Files() const
{
    return int(std::ranges::count_if(
        Items, [](const CloudTransferItem& item) { return item.File && !item.File->IsDirectory; }));
}

}
