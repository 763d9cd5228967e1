/*
 * Builds the share imports for the Baidu drive from that drive's constants and two callbacks: one
 * passes an item's download on to `downloads`, the other reads a saved checkpoint and tells how
 * far it got.
 */
#include "core/baidu/BaiduShareImports.h"

#include "core/baidu/BaiduDownloadRecords.h"
#include "core/baidu/BaiduShareLinks.h"
#include "core/drives/DownloadSource.h"
#include "core/drives/ShareImportRecords.h"

namespace Quillmere {

ShareImports BaiduShareImports(const RequestFrame& frame, const BaiduDownloads& downloads)
{
    return {frame, BaiduShareDrive(),
            [&downloads](const CurrentSession& session, const ShareItem& item, const QString& target,
                         const FileDownload& options, std::stop_token stop) {
                return downloads.BaiduShareDownload(session, item, target, options, stop);
            },
            [](const ShareItem& item, const QByteArray& json) -> std::optional<qint64> {
                const auto checkpoint = ParseCheckpoint<BaiduShareCheckpoint>(json);
                // A checkpoint counts only for the same document, size and version. Otherwise the
                // length would belong to other content, so the answer is nullopt.
                const bool fits = checkpoint && checkpoint->DocumentId == item.DocumentId &&
                                  checkpoint->Size == item.SizeBytes && checkpoint->Version == item.Version;
                return fits ? std::optional(checkpoint->Length) : std::nullopt;
            }};
}

}
