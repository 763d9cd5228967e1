#include "desktop/mainwindow/downloads/DownloadRecord.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Text.h"
#include "core/drives/LocalNames.h"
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

/// Makes a new name for the file, which leaves room for `suffix` bytes behind it.
QString NewFileName(const QString& name, const QDateTime& now, qsizetype suffix)
{
    const QString prefix = now.toString("yyyyMMdd-HHmmss-zzz-");
    const QString local = FitFileName(SafeName(name), prefix.size() + suffix, LongestName);
    return prefix + (IsBlank(local) ? "资料" : local);
}

QString NewFolderName(const QString& name, const QDateTime& now)
{
    const QString chance = QUuid::createUuid().toString(QUuid::Id128).first(8);
    return now.toString("yyyyMMdd-HHmmss-") + chance + "-" + LocalName(name);
}

}

DownloadRecord DownloadRecord::Of(const QUuid& document, const FileVersion& version)
{
    return {.Document = document,
            .Version = version.Id,
            .Name = version.Filename,
            .Size = version.SizeBytes,
            .Sha256 = version.Sha256};
}

DownloadRecord DownloadRecord::Of(const CloudFile& file, const QString& user)
{
    return {.Document = file.Id,
            .Version = file.VersionId,
            .Name = file.Name,
            .Size = file.SizeBytes,
            .Drive = file.Provider,
            .User = user,
            .IsFolder = file.IsDirectory};
}

DownloadRecord DownloadRecord::In(const QString& folder, const QDateTime& now) const
{
    DownloadRecord record = *this;
    record.Target.clear(); // what comes behind it is left of the partial paths
    const QString name =
        IsFolder ? NewFolderName(Name, now) : NewFileName(Name, now, record.PartialPaths().last().size());
    record.Target = QDir(folder).filePath(name);
    return record;
}

CloudFile DownloadRecord::InDrive() const
{
    return {.Id = Document,
            .VersionId = Version,
            .Name = Name,
            .IsDirectory = IsFolder,
            .SizeBytes = Size,
            .Provider = Drive};
}

bool DownloadRecord::IsSameFile(const DownloadRecord& other) const
{
    return Document == other.Document && Version == other.Version && Drive == other.Drive;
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

DownloadRecord DownloadRecord::GoOnFrom(const DownloadRecord& former, std::stop_token stop) const
{
    if (IsFolder || !IsSameFile(former))
        return *this;
    const QFileInfo target(former.Target);
    const bool goesOn = QFileInfo(former.PartialPath()).isWritable();
    DownloadRecord file = *this;
    if (goesOn)
        file.Target = target.dir().filePath(QFileInfo(Target).fileName());
    if (!target.exists() && target.dir() == QFileInfo(file.Target).dir())
        file.Target = former.Target;
    else if (goesOn && !stop.stop_requested())
        file.TakeOver(former);
    return file;
}

void DownloadRecord::TakeOver(const DownloadRecord& former) const
{
    const QStringList from = former.PartialPaths();
    const QStringList to = PartialPaths();
    Try([&] {
        for (qsizetype i = 0; i < from.size(); i++) {
            if (QFileInfo::exists(from[i]))
                FileLock(from[i], FileLock::Access::Usual).Rename(to[i]);
        }
    });
}

void DownloadRecord::Keep(const QString& path) const
{
    if (IsFolder)
        return;
    Try([&] {
        MakeFolderOf(path);
        ReplaceFile(path, WriteJson(*this, JsonNames::AsDeclared));
    });
}

void DownloadRecord::Forget() const
{
    for (const QString& partial : PartialPaths()) {
        if (QFileInfo::exists(partial))
            FileLock::Await(partial).Remove(); // a transfer may just be ending
    }
}

bool DownloadRecord::IsComplete() const
{
    const QFileInfo target(Target);
    return target.isFile() && target.size() == Size && !QFileInfo::exists(PartialPath());
}

QString DownloadRecord::PartialPath() const
{
    return Target + (Drive == "quark" ? ".quark.part" : ".part");
}

QStringList DownloadRecord::PartialPaths() const
{
    const QString path = PartialPath();
    if (IsFolder)
        return {};
    return Drive == "quark" ? QStringList{path, path + ".json", path + ".json.tmp"} : QStringList{path};
}

qint64 DownloadRecord::DownloadedBytes() const
{
    return GoesOn() ? QFileInfo(PartialPath()).size() : 0;
}

}
