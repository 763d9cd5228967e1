#include "core/quark/QuarkShareImports.h"

#include "base/Text.h"
#include "core/drives/DownloadSource.h"
#include "core/drives/ShareImportRecords.h"
#include "core/quark/QuarkDownloadCheckpoint.h"
#include "core/quark/QuarkShareLinks.h"

namespace Quillmere {

ShareImports QuarkShareImports(const RequestFrame& frame, const QuarkDownloads& downloads)
{
    return {frame, QuarkShareDrive(),
            [&downloads](const CurrentSession& session, const ShareItem& item, const QString& target,
                         const FileDownload& options, std::stop_token stop) {
                return downloads.QuarkDownload(session, ParseGuid(item.DocumentId).value_or(QUuid()), target, options,
                                               stop);
            },
            [](const ShareItem& item, const QByteArray& json) -> std::optional<qint64> {
                const auto checkpoint = ParseCheckpoint<QuarkDownloadCheckpoint>(json, JsonNames::AsDeclared);
                const bool fits = checkpoint && ParseGuid(checkpoint->DocumentId) == ParseGuid(item.DocumentId) &&
                                  checkpoint->Size == item.SizeBytes;
                return fits ? std::optional(checkpoint->PartialSize) : std::nullopt;
            }};
}

}
