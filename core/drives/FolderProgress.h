#pragma once

#include "base/Records.h"

#include <functional>

namespace Quillmere {

/// How far the download of many files is.
struct FolderProgress
{
    int Completed = 0;
    int Files = 0;
    qint64 Bytes = 0; // those of the current file included
    qint64 Total = 0;
    QString Filename = ""; // the current or last finished one; empty before the first and at the end

    RECORD(FolderProgress, Completed, Files, Bytes, Total, Filename)
};

using FolderProgressReceiver = std::function<void(const FolderProgress&)>;

}
