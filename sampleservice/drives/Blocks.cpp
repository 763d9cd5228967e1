/*
 * Checks the list of block digests that announces a file, and finds which blocks still have to be
 * sent.
 */
#include "sampleservice/drives/Blocks.h"

#include <QRegularExpression>

namespace Quillmere::Sample {

void CheckBlocks(const List<QString>& blocks, qint64 size)
{
    static const QRegularExpression md5("^[0-9a-f]{32}$");
    // Rounds up, so 9 MiB make 3 blocks. An empty file still has one.
    const qint64 count = std::max<qint64>(1, (size + BlockSize - 1) / BlockSize);
    const bool areDigests =
        std::ranges::all_of(blocks, [](const QString& block) { return md5.match(block).hasMatch(); });
    if (size < 0 || qint64(blocks.size()) != count || !areDigests)
        throw Refusal{422, "INVALID_ARGUMENT", "文件大小或分片校验值无效"};
}

List<int> MissingBlocks(const Call& call, const List<QString>& blocks, qint64 size)
{
    std::vector<int> missing;
    for (int number = 0; number < int(blocks.size()); number++) {
        // The last block holds the rest: of 9 MiB, block 2 has 9 - 8 = 1 MiB.
        const qint64 length = std::min<qint64>(BlockSize, size - qint64(number) * BlockSize);
        if (!call.Contents.Has(blocks[size_t(number)], length))
            missing.push_back(number);
    }
    return missing;
}

}
