#include "desktop/mainwindow/downloads/DownloadRecord.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Text.h"
#include "core/local/FileNames.h"
#include "core/service/Documents.h"
#include "platform/FileLock.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

namespace Quillmere {

namespace {

constexpr qsizetype LongestName = 160;

void Try(const auto& action)
{
    try {
        action();
    } catch (const Exception&) {
        ReportError(std::current_exception(), "download", false);
    }
}

void RemoveFile(const QString& path)
{
    if (QFileInfo::exists(path))
        FileLock(path).Remove();
}

}

DownloadRecord DownloadRecord::New(const QUuid& document, const FileVersion& version, const QString& folder,
                                   const QDateTime& now)
{
    const QString prefix = now.toString("yyyyMMdd-HHmmss-zzz-");
    const QString partialSuffix = DownloadRecord().PartialPath();
    const QString name = FitFileName(SafeName(version.Filename), prefix.size() + partialSuffix.size(), LongestName);
    return {.Document = document,
            .Version = version.Id,
            .Target = QDir(folder).filePath(prefix + (IsBlank(name) ? "资料" : name)),
            .Name = version.Filename,
            .Size = version.SizeBytes,
            .Sha256 = version.Sha256};
}

std::optional<DownloadRecord> DownloadRecord::Load(const QString& path)
{
    try {
        const auto record = ReadJson<DownloadRecord>(ReadFile(path), JsonNames::AsDeclared);
        return record && QDir::isAbsolutePath(record->Target) ? record : std::nullopt;
    } catch (const Exception&) {
        return {};
    }
}

void DownloadRecord::GoOnFrom(const DownloadRecord& former) const
{
    if (former.Version != Version || former.Target == Target || !QFileInfo::exists(former.PartialPath()))
        return;
    Try([&] { FileLock(former.PartialPath(), FileLock::Access::Usual).Rename(PartialPath()); });
}

void DownloadRecord::Keep(const QString& path) const
{
    Try([&] {
        MakeFolderOf(path);
        ReplaceFile(path, WriteJson(*this, JsonNames::AsDeclared));
    });
}

void DownloadRecord::Forget(const QString& path) const
{
    RemoveFile(PartialPath());
    RemoveFile(path);
}

bool DownloadRecord::IsComplete() const
{
    const QFileInfo target(Target);
    return target.isFile() && target.size() == Size && !QFileInfo::exists(PartialPath());
}

qint64 DownloadRecord::DownloadedBytes() const
{
    return QFileInfo(PartialPath()).size();
}

}
