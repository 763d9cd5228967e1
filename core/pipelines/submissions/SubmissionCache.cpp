#include "core/pipelines/submissions/SubmissionCache.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Text.h"
#include "core/local/FileNames.h"
#include "core/pipelines/TransferCache.h"
#include "core/pipelines/submissions/SubmissionFormats.h"
#include "platform/Folders.h"
#include "platform/ReplaceByTmp.h"

#include <QDirIterator>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr qint64 LargestCache = 512 * 1024 * 1024;

bool IsUsableName(const QString& name)
{
    const auto isForbidden = [](QChar c) { return QStringView(u"\"<>|:*?\\/").contains(c); };
    return !IsBlank(name) && name.size() <= 255 && !HasControlCharacter(name) &&
           std::ranges::none_of(name, isForbidden) && !name.endsWith(' ') && !name.endsWith('.');
}

qint64 SizeOf(const QString& folder)
{
    qint64 size = 0;
    QDirIterator files(folder, QDir::Files | QDir::Hidden | QDir::System | QDir::NoSymLinks,
                       QDirIterator::Subdirectories);
    while (files.hasNext())
        size += files.nextFileInfo().size();
    return size;
}

}

bool CanSubmitCloudFile(const CloudFile& file)
{
    return (file.Provider == "baidu" || file.Provider == "quark") && !file.Id.isNull() && !file.IsDirectory &&
           IsUsableName(file.Name) && SubmissionFormats::Supported(file.Name) && file.SizeBytes > 0 &&
           file.SizeBytes <= SubmissionFormats::SizeLimit(file.Name);
}

QString CachedName(const QString& name)
{
    constexpr std::string_view longestSuffix = ".quark.part.json.tmp";
    return FitFileName(SafeName(name), longestSuffix.size());
}

void CheckCloudSubmissionCacheSpace(const QString& folder, qint64 incomingBytes,
                                    const std::function<qint64(const QString& folder)>& size)
{
    if (incomingBytes < 0)
        throw Exception(ErrorKind::Argument, "No file has this size");
    const qint64 used = size ? size(folder) : SizeOf(folder);
    if (used < 0 || incomingBytes > LargestCache || used > LargestCache - incomingBytes)
        throw LibraryException("CLOUD_CACHE_LIMIT", "投稿缓存已达 512 MiB 上限，请取消不再需要的任务后重试。");
}

void DeleteCloudSubmissionPayload(const QString& path) noexcept
{
    try {
        if (!HasLink(QFileInfo(path).path()))
            DeleteTransferCacheFiles(path);
    } catch (const Exception&) {
        // It can't be reached.
    }
}

std::optional<CloudSubmissionCheckpoint> ReadSubmissionCheckpoint(const QString& path)
{
    try {
        return ReadJson<CloudSubmissionCheckpoint>(ReadFile(path), JsonNames::AsDeclared);
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::NotFound || error.Kind() == ErrorKind::Json)
            return {};
        throw;
    }
}

void WriteSubmissionCheckpoint(const QString& path, const CloudSubmissionCheckpoint& checkpoint)
{
    ReplaceByTmp(path, WriteJson(checkpoint, JsonNames::AsDeclared));
}

}
