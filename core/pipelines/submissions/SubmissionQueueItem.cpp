#include "core/pipelines/submissions/SubmissionQueueItem.h"

#include "base/Errors.h"
#include "base/Text.h"
#include "core/local/PhysicalEntries.h"
#include "core/pipelines/submissions/SubmissionFilenameMetadata.h"
#include "core/pipelines/submissions/SubmissionFormats.h"
#include "core/service/SubmissionDisplay.h"
#include "platform/Folders.h"
#include "platform/InputFile.h"

#include <QFileInfo>

namespace Quillmere {

namespace {

QString UtcText(const DateTime& time)
{
    return QString::fromLatin1(time.ToUtc().ToText().chopped(6)) + "Z"; // for +00:00
}

/// The path with its real folder; empty when that can't be reached.
QString PlaceOf(const QString& path)
{
    try {
        return WithCanonicalParent(path);
    } catch (const Exception&) {
        return {};
    }
}

/// The version of the file at the path. Nothing when there is none that can be read.
std::optional<InputFile::Version> VersionOf(const QString& path)
{
    try {
        ValidatePhysicalEntry(path);
        return InputFile(path).CurrentVersion();
    } catch (const Exception&) {
        return {};
    }
}

}

std::optional<SubmissionPdfPrecheck> SubmissionPdfPrecheck::FromValidatedManifest(const SubmissionManifest& manifest)
{
    if (SubmissionFormats::Extension(manifest.Filename) != "pdf")
        return {};
    return SubmissionPdfPrecheck{manifest.SizeBytes, manifest.Sha256,
                                 SubmissionFilenameMetadata::Read(manifest.Filename).Number};
}

QString SubmissionQueueItem::DisplayName() const
{
    return CloudSource ? CloudSource->Name : QFileInfo(Path).fileName();
}

std::optional<QUuid> SubmissionQueueItem::TrackedId() const
{
    return State == "done" || State == "indexed" ? ParseGuid(SubmissionId) : std::nullopt;
}

bool SubmissionQueueItem::IsSourceUnchanged() const
{
    const auto version = VersionOf(Path);
    return version && version->Size == Size &&
           DateTime::FromText(LastWriteUtc.toLatin1()) == std::optional(version->ModifiedAt);
}

bool SubmissionQueueItem::SetServerStatus(const SubmissionStatusSnapshot& snapshot)
{
    if (ServerUpdatedAt && snapshot.UpdatedAt < *ServerUpdatedAt)
        return false;
    const SubmissionQueueItem before = *this;
    ServerStatus = snapshot.Status;
    ServerUpdatedAt = snapshot.UpdatedAt;
    DocumentId = snapshot.DocumentId;
    State = snapshot.Status == "duplicate" ? "indexed" : "done";
    Message = SubmissionDisplay::Status(snapshot.Status);
    return *this != before;
}

std::optional<SubmissionQueueItem> MakeQueueItem(const QString& path)
{
    const QString place = PlaceOf(path);
    const auto version = VersionOf(place);
    if (!version || !SubmissionFormats::Supported(path) || version->Size == 0 ||
        version->Size > SubmissionFormats::SizeLimit(path))
        return {};
    return SubmissionQueueItem{
        .Id = QUuid::createUuid(), .Path = place, .Size = version->Size, .LastWriteUtc = UtcText(version->ModifiedAt)};
}

SubmissionQueueItem MakeQueueItem(const CloudFile& file, const QString& copy)
{
    return {.Id = QUuid::createUuid(),
            .Path = copy,
            .Size = file.SizeBytes,
            .LastWriteUtc = "0001-01-01T00:00:00",
            .Message = "等待检查网盘文件",
            .Source = file.Provider == "quark" ? "个人夸克网盘投稿" : "个人百度网盘投稿",
            .Title = QFileInfo(file.Name).completeBaseName(),
            .CloudSource = file};
}

}
