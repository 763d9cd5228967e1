#pragma once

#include "base/Digest.h"
#include "platform/FileLock.h"

#include <stop_token>
#include <vector>

namespace Quillmere {

/// A partial file that is read from its beginning as far as it is of use, and grows from there. It knows the SHA-256 of
/// what it holds at any time, so that nothing is read again at the end.
class HashedFile
{
public:
    explicit HashedFile(FileLock& file);

    /// How many bytes were read and appended so far.
    qint64 Size() const { return m_size; }
    /// The SHA-256 of these bytes, in lower-case hexadecimal.
    QString Sha256() const;

    /// Reads on, to a size of `size` or to the end of what is on the disk.
    void Read(qint64 size, std::stop_token stop);
    /// Cuts off what wasn't read.
    void Cut();
    /// Begins with an empty file.
    void Restart();
    void Append(std::span<const char> block);

    FileLock& File() { return m_file; }

private:
    void Add(std::span<const char> block);

    FileLock& m_file;
    Digest m_digest{Digest::Sha256};
    qint64 m_size = 0;
};

}
