#pragma once

#include "core/local/index/IndexedFolder.h"

#include <stop_token>

namespace Quillmere {

class OpenFolder;

/// Whether lists of the user's files leave out the name: it is hidden, a download on its way, or the system's own.
/// `folder` is a path with a slash at its end.
bool IsLeftOut(const std::string& folder, std::string_view name);

/// What a thread is to do in a folder.
struct FolderErrand
{
    std::string Path;
    bool IsWhole;                 // else only what has changed is looked at
    IndexedFolder::Names Changed; // names in it
};

/// What a thread has found in a folder.
struct FolderFindings
{
    FileTable Files;
    IndexedFolder::Names Folders;
};

FolderFindings CarryOut(const FolderErrand& errand, OpenFolder& folder, const std::stop_token& stop);

}
