/*
 * Tells the space available at a path that need not exist yet, by asking its nearest existing
 * parent.
 */
#include "platform/FreeSpace.h"

#include "base/Errors.h"

#include <filesystem>

namespace Quillmere {

qint64 FreeSpace(const QString& path)
{
    std::filesystem::path folder = std::filesystem::absolute(path.toStdU16String());
    std::error_code missing, error;
    while (folder.has_relative_path() && !std::filesystem::exists(folder, missing))
        folder = folder.parent_path();
    const std::filesystem::space_info space = std::filesystem::space(folder, error);
    if (error)
        ThrowSystemError(error.value(), path);
    // Zero capacity means an unknown size, not a full disk.
    return space.capacity > 0 ? qint64(space.available) : UntoldSpace;
}

}
