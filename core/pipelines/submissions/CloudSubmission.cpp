#include "core/pipelines/submissions/CloudSubmission.h"

#include "base/Text.h"
#include "core/drives/LinkGuard.h"
#include "core/pipelines/TransferCache.h"
#include "core/pipelines/submissions/SubmissionCache.h"
#include "platform/FileLock.h"
#include "platform/Folders.h"

#include <QFileInfo>

namespace Quillmere {

namespace {

/// How many bytes the cache needs for a file besides its content.
constexpr qint64 CompanionBytes = 64 * 1024;

SubmittedFile CopyOf(const CloudFile& source, SubmittedFile copy, const QString& cacheRoot)
{
    if (!copy.RightsConfirmed || !CanSubmitCloudFile(source) ||
        QFileInfo(copy.Path).fileName() != CachedName(source.Name))
        throw LibraryException("INVALID_SUBMISSION", "请选择支持的网盘文件，并确认提交声明。");
    if (!IsWithin(QFileInfo(copy.Path).path(), cacheRoot))
        throw Exception::ForUser(ErrorKind::Io, "投稿缓存路径无效。");
    copy.Name = source.Name;
    return Validated(copy);
}

/// Whether a refusal makes the local copy useless.
bool IsOver(const LibraryException& refusal)
{
    return refusal.Code == "SUBMISSION_ALREADY_INDEXED" || refusal.Code == "UPLOAD_FILE_CHANGED";
}

}

CloudSubmission::CloudSubmission(const SubmissionServices& services, const CurrentSession& session,
                                 const CloudFile& source, const SubmittedFile& copy, const QString& cacheRoot)
    : m_services(services),
      m_session(session),
      m_source(source),
      m_copy(CopyOf(source, copy, cacheRoot)),
      m_drive(services.DriveOf(source.Provider)),
      m_cacheRoot(cacheRoot),
      m_folder(QFileInfo(copy.Path).path()),
      m_checkpoint(m_folder + "/source.json")
{
}

SubmissionRecord CloudSubmission::Run(std::stop_token stop)
{
    ValidateTransferCache(m_cacheRoot);
    ValidateTransferCache(m_folder);
    const FileLock lock(m_cacheRoot + "/.submission.lock"); // other programs use the cache too
    RejectCacheLinks();
    m_copy.Stage("正在检查源文件与历史记录");
    m_fingerprint = m_drive.VersionOf(m_session(), m_source, stop);
    try {
        const SubmissionRecord record = Submit(stop);
        DeleteCloudSubmissionPayload(m_copy.Path);
        return record;
    } catch (const LibraryException& refusal) {
        if (IsOver(refusal))
            DeleteCloudSubmissionPayload(m_copy.Path);
        throw;
    }
}

void CloudSubmission::RejectCacheLinks() const
{
    for (const QString& path : {m_copy.Path, m_checkpoint, m_checkpoint + ".tmp"})
        RefuseLinks(path, "投稿缓存包含链接，请更换缓存目录。");
}

SubmissionRecord CloudSubmission::Submit(std::stop_token stop) const
{
    std::optional<SubmittedDigests> digests;
    if (const auto manifest = LastManifest()) {
        if (const auto record = AskBeforeDownload(*manifest, stop))
            return *record;
        digests = VerifyCopy(*manifest, stop);
    }
    if (!digests)
        Download(stop);
    if (m_drive.VersionOf(m_session(), m_source, stop) != m_fingerprint)
        throw LibraryException("UPLOAD_FILE_CHANGED", "源文件已变化，请刷新后重新添加。");
    return SubmitCopy(digests, stop);
}

/// The manifest that an earlier attempt has made for the same version. A copy under another name goes.
std::optional<SubmissionManifest> CloudSubmission::LastManifest() const
{
    const auto checkpoint = ReadSubmissionCheckpoint(m_checkpoint);
    if (!checkpoint || !checkpoint->Manifest)
        return {};
    const SubmissionManifest& manifest = *checkpoint->Manifest;
    if (manifest.Filename == m_source.Name) {
        const bool isSame = checkpoint->Fingerprint == m_fingerprint && manifest.SizeBytes == m_source.SizeBytes;
        return isSame ? checkpoint->Manifest : std::nullopt;
    }
    CloudFile renamed = m_source;
    renamed.Name = manifest.Filename;
    if (CanSubmitCloudFile(renamed))
        DeleteCloudSubmissionPayload(m_folder + "/" + CachedName(renamed.Name));
    return {};
}

std::optional<SubmissionRecord> CloudSubmission::AskBeforeDownload(const SubmissionManifest& manifest,
                                                                   std::stop_token stop) const
{
    m_copy.Stage("正在下载前查重");
    const SubmissionRequests& requests = m_services.Requests;
    const auto preflight = requests.Preflight(m_session(), manifest, "此文件已收录，已跳过下载和上传。", stop);
    if (preflight.Decision == "new")
        return {};
    return requests.Conclude(m_session(), requests.FindOrCreate(m_session(), manifest, preflight, stop), stop);
}

/// The copy's digests. Nothing when there is no copy, or another one than the manifest says.
std::optional<SubmittedDigests> CloudSubmission::VerifyCopy(const SubmissionManifest& manifest,
                                                            std::stop_token stop) const
{
    if (QFileInfo(m_copy.Path).size() != m_source.SizeBytes)
        return {};
    m_copy.Stage("正在核验本地缓存");
    const SubmittedDigests digests = SubmittedDigests::Of(SentFile(m_copy.Path), stop);
    return digests.Sha256 == manifest.Sha256 ? std::optional(digests) : std::nullopt;
}

void CloudSubmission::Download(std::stop_token stop) const
{
    const QString& path = m_copy.Path;
    QFile::remove(path);
    CheckCloudSubmissionCacheSpace(QFileInfo(m_folder).path(), // the user's own
                                   std::max<qint64>(0, m_source.SizeBytes + CompanionBytes - PartialBytes(path)));
    m_copy.Stage("正在从网盘下载到本机");
    DownloadIntoCache(path, m_source.SizeBytes, FreeSpace,
                      [&] { return m_drive.Download(m_session, m_source, path, "", m_copy.Progress, stop); });
    if (QFileInfo(path).size() != m_source.SizeBytes)
        throw LibraryException("UPLOAD_FILE_CHANGED", "源文件大小已变化，请重新添加。");
}

SubmissionRecord CloudSubmission::SubmitCopy(const std::optional<SubmittedDigests>& digests, std::stop_token stop) const
{
    SubmittedFile copy = m_copy;
    copy.ManifestMade = [this](const SubmissionManifest& manifest) {
        WriteSubmissionCheckpoint(m_checkpoint, {m_fingerprint, manifest});
        m_copy.ManifestMade(manifest);
    };
    return FileSubmission(m_services, m_session, copy, digests).Run(stop);
}

}
