#pragma once

#include "sampleservice/Routes.h"

/// Files on their way into a Baidu drive, as the MD5s of their blocks.
namespace Quillmere::Sample {

constexpr int BlockSize = 4 * 1024 * 1024;

/// Refuses what can't be the blocks of a file of this size.
void CheckBlocks(const List<QString>& blocks, qint64 size);

/// Blocks that the service knows already, from whatever file, needn't be sent again.
List<int> MissingBlocks(const Call& call, const List<QString>& blocks, qint64 size);

}
