/*
 * Downloads one version of a document into a file or, with "--quote", only writes the service's
 * quote for it. The options are checked first, then the session is required, and only then is the
 * service asked about the document. The content goes to the temporary path of an `OutputFile`,
 * which is committed after the client has returned without an exception; the result is written
 * last.
 */
#include "cli/CliException.h"
#include "cli/Commands.h"
#include "cli/OutputFile.h"
#include "cli/Program.h"
#include "core/LibraryClient.h"

#include <algorithm>

namespace Quillmere {

namespace {

struct DownloadResult
{
    QUuid DocumentId;
    QUuid VersionId;
    QString Path;
    qint64 SizeBytes = 0;
    QString Sha256;
    std::optional<int> DailyDownloadRemaining;
    std::optional<int> DailyDownloadLimit;

    RECORD(DownloadResult, DocumentId, VersionId, Path, SizeBytes, Sha256, DailyDownloadRemaining, DailyDownloadLimit)
};

/// The wanted version, without one the primary or else the first.
FileVersion ChooseVersion(const DocumentDetail& document, const std::optional<QUuid>& wanted)
{
    const List<FileVersion>& versions = document.Versions;
    const FileVersion* chosen = std::ranges::find_if(
        versions, [&](const FileVersion& version) { return wanted ? version.Id == *wanted : version.IsPrimary; });
    // A wanted version that isn't there is never replaced by another. Without any versions
    // `begin()` equals `end()`, so this case, too, ends in the exception below.
    if (chosen == versions.end() && !wanted)
        chosen = versions.begin();
    if (chosen == versions.end())
        throw CliException("VERSION_NOT_AVAILABLE", "所选资料当前没有可下载的指定版本。", 4);
    return *chosen;
}

void Quote(Program& program, const QUuid& documentId, std::optional<QUuid> versionId)
{
    const QString session = program.RequireSession();
    // The document is looked up only when no version was named; a named one goes into the quote as
    // it is.
    if (!versionId)
        versionId = ChooseVersion(program.Client.Detail(documentId, program.Stop), {}).Id;
    program.Output.Write(program.Client.QuoteDownload(documentId, *versionId, session, program.Stop));
}

}

void Download(Program& program, const Arguments& arguments)
{
    const bool isQuote = arguments.Has("--quote");
    if (isQuote && (arguments.Has("--out") || arguments.Has("--allow-coupon")))
        throw CliException::Usage("--quote 不接受 --out 或 --allow-coupon。");
    const QUuid documentId = Arguments::ParseGuid(arguments.Positionals()[0], "资料 ID");
    std::optional<QUuid> versionId;
    if (arguments.Has("--version"))
        versionId = Arguments::ParseGuid(arguments.Options()["--version"], "版本 ID");
    // Returns before "--out" is required, since a quote writes no file.
    if (isQuote)
        return Quote(program, documentId, versionId);

    const QString path = arguments.Require("--out");
    const QString session = program.RequireSession();
    // Comes before the document is looked up, so an exception here spares that request.
    const OutputFile file(path);
    const FileVersion version = ChooseVersion(program.Client.Detail(documentId, program.Stop), versionId);
    // Size and hash are those that the service lists for the version, not measured on the file.
    DownloadResult result{.DocumentId = documentId,
                          .VersionId = version.Id,
                          .Path = file.FinalPath(),
                          .SizeBytes = version.SizeBytes,
                          .Sha256 = version.Sha256};
    const DocumentDownload download{.DocumentId = documentId,
                                    .Version = version,
                                    .Destination = file.TemporaryPath(),
                                    .AllowOverage = arguments.Has("--allow-coupon"),
                                    .OnQuota = [&](int remaining, int limit) {
                                        // Writes into `result` by reference, so it must outlive
                                        // the download. If this is never called, both fields stay
                                        // empty.
                                        result.DailyDownloadRemaining = remaining;
                                        result.DailyDownloadLimit = limit;
                                    }};
    program.Client.Download(download, session, program.Stop);
    // Not reached when the download throws. It precedes the result, so that no success is reported
    // for a file whose commit failed.
    file.Commit();
    program.Output.Write(result);
}

}
