#include "core/service/CloudFiles.h"

#include "base/Files.h"

namespace Quillmere {

QString CloudFile::Kind() const
{
    if (IsDirectory)
        return "文件夹";
    const QString extension = Extension(Name);
    return extension.isEmpty() ? "文件" : extension.sliced(1).toUpper() + " 文件";
}

}
