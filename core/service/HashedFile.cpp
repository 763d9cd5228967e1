#include "core/service/HashedFile.h"

#include "base/Errors.h"

#include <QFile>
#include <QRegularExpression>

namespace Quillmere {

bool IsSha256(const QString& text)
{
    static const QRegularExpression form("^[0-9a-fA-F]{64}\\z");
    return form.match(text).hasMatch();
}

QString Sha256OfFile(const QString& path, std::stop_token stop)
{
    QFile file(path);
    errno = 0;
    if (!file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        ThrowSystemError(errno, path);
    Digest digest(Digest::Sha256);
    std::vector<char> buffer(256 * 1024);
    while (const qint64 size = file.read(buffer.data(), qint64(buffer.size()))) {
        ThrowIfCancelled(stop);
        if (size < 0)
            ThrowSystemError(errno, path);
        digest.Add({buffer.data(), size_t(size)});
    }
    return QString::fromLatin1(digest.Take().toHex());
}

HashedFile::HashedFile(FileLock& file) : m_file(file)
{
    m_file.Rewind();
}

QString HashedFile::Sha256() const
{
    return QString::fromLatin1(m_digest.Value().toHex());
}

void HashedFile::Read(qint64 size, std::stop_token stop)
{
    std::vector<char> buffer(64 * 1024);
    while (m_size < size) {
        ThrowIfCancelled(stop);
        const size_t wanted = std::min(buffer.size(), size_t(size - m_size));
        const size_t count = m_file.Read({buffer.data(), wanted});
        if (count == 0)
            return;
        Add({buffer.data(), count});
    }
}

void HashedFile::Cut()
{
    m_file.Truncate(m_size);
}

void HashedFile::Restart()
{
    m_digest.Restart();
    m_size = 0;
    Cut();
}

void HashedFile::Append(std::span<const char> block)
{
    m_file.Write(block);
    Add(block);
}

void HashedFile::Add(std::span<const char> block)
{
    m_digest.Add(block);
    m_size += qint64(block.size());
}

}
