#pragma once

#include "base/Records.h"

namespace Quillmere {

/// What came of sharing one file of the user's Baidu drive.
struct BaiduShareExportRow
{
    QString Name;
    QString Status;
    QString Link; // empty when there is none, like the next two
    QString Code;
    QString Expires; // in local time
    int Attempts = 0;
    QString Error;

    RECORD(BaiduShareExportRow, Name, Status, Secret(Link), Secret(Code), Expires, Attempts, Error)
};

/// The list with which users hand on the links of a batch.
namespace BaiduShareExcel {

/// Writes the list, in place of a file of that name.
void Write(const QString& path, const std::vector<BaiduShareExportRow>& rows);

}

}
