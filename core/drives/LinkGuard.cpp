#include "core/drives/LinkGuard.h"

#include "base/Errors.h"
#include "platform/Folders.h"

namespace Quillmere {

void RefuseLinks(const QString& path)
{
    if (HasLink(path))
        throw Exception::ForUser(ErrorKind::Io, "保存位置包含链接，请选择实际文件夹。");
}

}
