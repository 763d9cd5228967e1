#include "core/drives/Drive.h"

namespace Quillmere {

decltype(FolderListing::Read) ReaderOf(const Drive& drive, const CurrentSession& session,
                                       const LibraryException& incomplete, std::stop_token stop)
{
    return [&drive, session, incomplete, stop](const QString& folder, int page, const QString& cursor) {
        return drive.Read(session(), {.Folder = folder, .Page = page, .Cursor = cursor}, incomplete, stop);
    };
}

}
