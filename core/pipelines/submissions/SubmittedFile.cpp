/*
 * Prepares a local file for submission and works out what the service is told of it. `Validated`
 * comes first, because it fills the gaps that the later steps rely on and refuses what can't be
 * submitted. `SubmittedDigests::Of` then reads the contents, and `MakeManifest` joins both results
 * into one record, with a client key derived from the details and the hash.
 */
#include "core/pipelines/submissions/SubmittedFile.h"

#include "base/Text.h"
#include "core/pipelines/submissions/SubmissionFilenameMetadata.h"
#include "core/pipelines/submissions/SubmissionFormats.h"
#include "core/service/LibraryException.h"

#include <QFileInfo>

namespace Quillmere {

namespace {

void AddDefaults(SubmittedFile& file)
{
    if (file.Name.isEmpty())
        file.Name = QFileInfo(file.Path).fileName();
    const auto told = SubmissionFilenameMetadata::Read(file.Name);
    // A null title means that none was given. An empty one that isn't null stays as it is, and
    // `Validated` then refuses it as blank.
    if (file.Title.isNull())
        file.Title = told.Title.isNull() ? QFileInfo(file.Name).completeBaseName() : told.Title;
    if (file.DocumentNo.isNull())
        file.DocumentNo = told.Number;
    if (!file.Progress)
        file.Progress = [](qint64) {};
    if (!file.Stage)
        file.Stage = [](const QString&) {};
    if (!file.ManifestMade)
        file.ManifestMade = [](const SubmissionManifest&) {};
}

/// The first three fields of a GUID are little-endian here.
QUuid ToGuid(const QByteArray& digest)
{
    QByteArray bytes;
    // Reverses the first three fields: a digest that starts with 01 02 03 04 05 06 07 08 gives a
    // GUID that starts with 04030201-0605-0807. The next eight bytes keep their order, and the
    // rest of the digest is dropped.
    for (const int position : {3, 2, 1, 0, 5, 4, 7, 6})
        bytes += digest[position];
    return QUuid::fromRfc4122(bytes + digest.mid(8, 8));
}

QUuid ClientKeyOf(const SubmittedFile& file, const QString& sha256)
{
    // The order and the line breaks are part of the key: changing either gives the same file
    // another key.
    QStringList details{file.Name, file.Title, file.Source, sha256};
    if (file.BatchId)
        details += GuidText(*file.BatchId);
    if (!file.DocumentNo.isNull())
        details += file.DocumentNo;
    return ToGuid(Digest::Of(Digest::Sha256, details.join('\n').toUtf8()));
}

}

SubmittedFile Validated(SubmittedFile file)
{
    AddDefaults(file);
    const bool isValid = !IsBlank(file.Title) && file.Title.size() <= 300 && file.DocumentNo.size() <= 200 &&
                         file.Source.size() <= 1000 && (file.RightsConfirmed || !IsBlank(file.Source)) &&
                         SubmissionFormats::Supported(file.Name);
    if (!isValid)
        throw LibraryException("INVALID_SUBMISSION", "请选择支持的文件，并确认提交声明");
    return file;
}

SubmittedDigests SubmittedDigests::Of(const SentFile& file, std::stop_token stop)
{
    Digest sha256(Digest::Sha256);
    std::vector<QString> blocks;
    file.ForEachBlock({AddTo(sha256), ListMd5(blocks)}, stop);
    return {QString::fromLatin1(sha256.Take().toHex()), std::move(blocks)};
}

SubmissionManifest MakeManifest(const SubmittedFile& file, qint64 size, const SubmittedDigests& digests)
{
    return {.ClientKey = ClientKeyOf(file, digests.Sha256),
            .Filename = file.Name,
            .Title = file.Title.trimmed(),
            .Source = file.Source.trimmed(),
            .Description = "",
            .DocumentNo = file.DocumentNo,
            .SizeBytes = size,
            .Sha256 = digests.Sha256,
            .Blocks = digests.Blocks,
            .BatchId = file.BatchId,
            .RightsConfirmed = file.RightsConfirmed,
            .RightsVersion = file.RightsConfirmed ? "v1" : QString()};
}

}
