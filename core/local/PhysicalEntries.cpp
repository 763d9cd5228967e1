/*
 * Checks existence first, and as that follows links, a link whose target is gone is reported as
 * missing.
 */
#include "core/local/PhysicalEntries.h"

#include "base/Errors.h"
#include "platform/Folders.h"

#include <QFileInfo>

namespace Quillmere {

void ValidatePhysicalEntry(const QString& path)
{
    if (!QFileInfo::exists(path))
        throw Exception::ForUser(ErrorKind::NotFound, "文件已移动或删除，请刷新列表。");
    if (HasLink(path))
        throw Exception::ForUser(ErrorKind::Io, "请通过文件所在文件夹操作链接文件。");
}

}
