/*
 * Keeps a digest and a byte count in step with one file, so that a partial file can be continued
 * without a second pass. Bytes found on the disk enter through Read and new ones through Append,
 * and both end in Add.
 */
#include "core/service/HashedFile.h"

#include "base/Errors.h"

namespace Quillmere {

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
        // The loop's condition keeps the difference positive, so the cast can't wrap. For 100000
        // bytes, full reads ask for 65536 and then 34464.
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
    // Has to be zero before Cut, which truncates to this size.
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
