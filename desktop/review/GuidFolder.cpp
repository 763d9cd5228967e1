/*
 * Creates a private temporary folder and removes it, with all it holds, when the object ends.
 */
#include "desktop/review/GuidFolder.h"

#include "base/Errors.h"

#include <QDir>
#include <QUuid>

#include <cerrno>

namespace Quillmere {

GuidFolder::GuidFolder(const QString& prefix)
    : Path(QDir::tempPath() + "/" + prefix + "-" + QUuid::createUuid().toString(QUuid::Id128))
{
    // Reset first, so that no earlier error is reported for this folder.
    errno = 0;
    if (!QDir().mkdir(Path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner))
        ThrowSystemError(errno, Path);
}

GuidFolder::~GuidFolder()
{
    QDir(Path).removeRecursively();
}

}
