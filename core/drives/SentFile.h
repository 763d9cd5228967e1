#pragma once

#include "base/Digest.h"
#include "base/List.h"
#include "platform/InputFile.h"

#include <functional>
#include <stop_token>
#include <vector>

namespace Quillmere {

/// A local file on its way to a server. Nothing keeps other programs from writing to it meanwhile.
class SentFile
{
public:
    static constexpr qint64 BlockSize = 4 * 1024 * 1024;

    explicit SentFile(const QString& path);

    /// The file's size when it was opened, whatever becomes of it.
    qint64 Size() const { return m_opened.Size; }

    using BlockReceiver = std::function<void(const QByteArray& block)>;
    /// Reads the file once and shows each block to all receivers, which work side by side. An empty file has one block
    /// too.
    void ForEachBlock(const std::vector<BlockReceiver>& receivers, std::stop_token stop) const;

    QByteArray Read(qint64 offset, qint64 size, std::stop_token stop) const;
    QByteArray ReadBlock(qint64 number, std::stop_token stop) const;

    /// Throws "本地文件已变化，请重新选择上传。" when the file isn't what it was when it was opened.
    void RequireUnchanged() const;

private:
    const InputFile m_file;
    const InputFile::Version m_opened;
};

/// Whether the numbers are those of blocks, `count` in all, each once at most.
bool AreBlocks(const List<int>& numbers, size_t count);

// Receivers for `ForEachBlock`.

SentFile::BlockReceiver AddTo(Digest& digest);
/// Lists the MD5 of each block in lower-case hexadecimal digits.
SentFile::BlockReceiver ListMd5(std::vector<QString>& digests);

}
