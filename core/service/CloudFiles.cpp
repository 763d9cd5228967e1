/*
 * Derives an entry's displayed kind from its name and folder flag.
 */
#include "core/service/CloudFiles.h"

#include "core/local/FileNames.h"

namespace Quillmere {

QString CloudFile::Kind() const
{
    return KindOf(Name, IsDirectory);
}

}
