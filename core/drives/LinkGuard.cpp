#include "core/drives/LinkGuard.h"

#include "base/Errors.h"
#include "platform/Folders.h"

namespace Quillmere {

void RefuseLinks(const QString& path, const QString& message)
{
    if (HasLink(path))
        throw Exception::ForUser(ErrorKind::Io, message);
}

}
