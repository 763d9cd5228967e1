#pragma once

#include "core/drives/ShareImport.h"

namespace Quillmere {

/// Records of imports that ended long ago, in the folder where the program keeps them.
inline void StoreImports(const ShareDrive& drive, const QString& folder, int count)
{
    for (int i = 0; i < count; i++)
        ShareImport{.Owner = "a", .ShareId = "thousand", .LocalRoot = folder, .Status = "completed"}.Save(drive,
                                                                                                          folder);
}

}
