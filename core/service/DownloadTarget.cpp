#include "core/service/DownloadTarget.h"

#include "base/Errors.h"
#include "base/Files.h"

#include <QFileInfo>

namespace Quillmere {

namespace {

void RequireFree(const QFileInfo& target)
{
    if (target.exists() || target.isSymLink())
        throw Exception::ForUser(ErrorKind::AlreadyExists, "目标文件已存在，请更换文件名");
}

/// The destination's full path, which must be free. Its folder is made.
QString FreePath(const QString& destination)
{
    const QFileInfo target(destination);
    RequireFree(target);
    MakeFolderOf(destination);
    return target.absoluteFilePath();
}

}

DownloadTarget::DownloadTarget(const QString& destination, const QString& suffix)
    : m_path(FreePath(destination)), m_partial(m_path + suffix, FileLock::Access::Usual)
{
}

DownloadTarget::~DownloadTarget()
{
    const bool hasFinished = m_partial.Path() == m_path;
    try {
        if (!hasFinished && !m_isKept && m_partial.Size() == 0)
            m_partial.Remove();
    } catch (const Exception&) {
        // An empty file does no harm.
    }
}

void DownloadTarget::Reserve(qint64 size)
{
    RequireFree(QFileInfo(m_path)); // another download may have taken the name just before the partial file was ours
    m_partial.Reserve(size);
}

QString DownloadTarget::Finish()
{
    m_partial.Rename(m_path);
    return m_path;
}

}
