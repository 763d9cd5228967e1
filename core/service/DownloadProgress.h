#pragma once

#include "base/Clock.h"

#include <functional>

namespace Quillmere {

/// Receives how many bytes of the file are on disk.
using DownloadProgress = std::function<void(qint64)>;

/// Passes on at most one value every 100 ms, and always the last one, which is `size`. There may be no receiver.
DownloadProgress Sparse(const DownloadProgress& receiver, qint64 size, const Clock& clock = SystemClock);

}
