#pragma once

#include "core/local/index/IndexedFolder.h"

namespace Quillmere {

struct FileQuery;

struct FolderPlace
{
    IndexedFolder* Folder;
    std::string Path;
};

struct FileHit
{
    IndexedFolder* Folder;
    size_t File;  // in its table
    qint64 Ticks; // when it was modified
    size_t Place; // of its folder
};

struct FileHits
{
    std::vector<FileHit> Files; // newest first, up to the query's limit
    int UnreadableNames = 0;    // see `FoundFiles`
};

/// Searches the folders whose paths begin with `scope`, on several threads.
FileHits FindFiles(const FileQuery& query, const std::string& scope, const std::vector<FolderPlace>& folders);

}
