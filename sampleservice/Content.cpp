/*
 * Makes repeatable filler bytes and digests content block by block, so that neither needs a whole
 * large file in memory.
 */
#include "sampleservice/Content.h"

#include "base/Digest.h"

namespace Quillmere::Sample {

Content MakeNoise(qint64 size, quint32 seed)
{
    constexpr qint64 longestBlock = 1 << 20;
    QByteArray block(std::min(size, longestBlock), 0);
    // The seed wraps at 32 bits. The top byte is taken because the low bits of such a generator
    // repeat after a few steps.
    for (char& byte : block)
        byte = char((seed = seed * 1'664'525 + 1'013'904'223) >> 24);
    return {size, [block](qint64 offset, std::span<char> into) {
                while (!into.empty()) {
                    // The block repeats, so offset 1,048,577 of a large file reads byte 1 again.
                    const qint64 start = offset % block.size();
                    const size_t count = std::min(into.size(), size_t(block.size() - start));
                    std::copy_n(block.begin() + start, count, into.begin());
                    into = into.subspan(count);
                    offset += qint64(count);
                }
            }};
}

QString Sha256(const Content& content)
{
    constexpr qint64 blockSize = 1 << 20;
    Digest digest(Digest::Sha256);
    QByteArray block(std::min(blockSize, content.Size), 0);
    for (qint64 offset = 0; offset < content.Size; offset += blockSize) {
        // The last part may be shorter: 2,500,000 bytes are read as 1,048,576 twice and then
        // 402,848.
        const std::span part(block.data(), size_t(std::min(blockSize, content.Size - offset)));
        content.Copy(offset, part);
        digest.Add(part);
    }
    return digest.Take().toHex();
}

}
