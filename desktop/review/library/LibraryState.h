#pragma once

#include "desktop/review/library/AccountState.h"
#include "desktop/review/library/DownloadState.h"

namespace Quillmere {

class ReviewedLibrary;

/// The file that tells test drivers what the main window shows, key by key.
struct LibraryState
{
    qint64 ProcessId = 0;
    qint64 Handle = 0;
    std::optional<AccountState> Account;
    std::optional<DownloadState> Download;
    QString Connection;

    RECORD(LibraryState, ProcessId, Handle, Account, Download, Connection)

    static LibraryState Of(ReviewedLibrary& window);
};

}
