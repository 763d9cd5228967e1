#pragma once

#include "core/drives/FolderTree.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

/// For `FolderListing`: reads the folders of the user's "baidu" or "quark" drive. Throws `incomplete` when a page
/// leaves out what it should hold.
std::function<FolderPage(const QString& folder, int page, const QString& cursor)>
ReadFolders(const RequestFrame& frame, const CurrentSession& session, const QString& provider,
            const LibraryException& incomplete, std::stop_token stop);

}
