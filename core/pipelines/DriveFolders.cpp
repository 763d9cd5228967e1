/*
 * Gives both drives the same page reader for folder listings: Quark pages by number and cursor,
 * Baidu by an offset carried in the cursor. The returned function refers to `frame`, which must
 * outlive it.
 */
#include "core/pipelines/DriveFolders.h"

#include "core/baidu/BaiduDrive.h"
#include "core/quark/QuarkDrive.h"

namespace Quillmere {

std::function<FolderPage(const QString&, int, const QString&)>
ReadFolders(const RequestFrame& frame, const CurrentSession& session, const QString& provider,
            const LibraryException& incomplete, std::stop_token stop)
{
    if (provider == "quark")
        return [&frame, session, stop](const QString& folder, int page, const QString& cursor) {
            const QuarkFolderPart part{.Folder = folder, .Page = page, .Cursor = cursor};
            return ToFolderPage(QuarkDrive(frame).QuarkFiles(session(), part, stop));
        };
    return [&frame, session, incomplete, stop](const QString& folder, int, const QString& cursor) {
        // An empty cursor gives offset 0; 100 items read at offset 200 make the next cursor "300".
        const int offset = cursor.toInt();
        const CloudPage page = BaiduDrive(frame).CloudFiles(session(), folder, "", offset, stop);
        // An empty page that promises more would leave the offset where it is, and the same page
        // would be read again.
        if (page.Truncated || (page.HasMore && page.Items.IsEmpty()))
            throw incomplete;
        return FolderPage{page.Items, page.HasMore, QString::number(offset + int(page.Items.size()))};
    };
}

}
