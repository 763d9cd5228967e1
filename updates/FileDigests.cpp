#include "updates/FileDigests.h"

#include "base/Digest.h"
#include "base/Errors.h"

#include <QFile>

#include <cerrno>

namespace Quillmere {

namespace {

constexpr size_t BlockSize = 256 * 1024;

QString ReadDigest(const QString& path)
{
    QFile file(path);
    errno = 0;
    if (!file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        ThrowSystemError(errno, path);
    Digest digest(Digest::Sha256);
    std::vector<char> block(BlockSize);
    qint64 size = 0;
    while ((size = file.read(block.data(), BlockSize)) > 0)
        digest.Add({block.data(), size_t(size)});
    if (size < 0)
        ThrowSystemError(errno, path);
    return QString::fromLatin1(digest.Value().toHex());
}

}

QString FileDigests::Sha256(const QString& path)
{
    const FileStamp stamp = FileStamp::Of(path);
    if (const auto known = m_known.find(stamp); known != m_known.end())
        return known->second;
    const QString digest = ReadDigest(path);
    if (FileStamp::Of(path) == stamp)
        m_known.emplace(stamp, digest);
    return digest;
}

}
