/*
 * Fills a neighbouring file and renames it over the target.
 */
#include "platform/ReplaceByTmp.h"

#include "base/Errors.h"
#include "platform/FileLock.h"

#include <filesystem>

namespace Quillmere {

void ReplaceByTmp(const QString& path, const QByteArray& content)
{
    const QString next = path + ".tmp";
    {
        FileLock file(next, FileLock::Access::Usual);
        // A leftover from a killed run may be longer than the new content, and its end would stay.
        file.Truncate(0);
        file.Write(content);
        file.Flush();
    }
    std::error_code error;
    std::filesystem::rename(next.toStdU16String(), path.toStdU16String(), error);
    if (error)
        ThrowSystemError(error.value(), path);
}

}
