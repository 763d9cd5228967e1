#include "core/pipelines/submissions/FileSubmission.h"

#include "base/Text.h"
#include "core/drives/BlockForm.h"
#include "core/pipelines/submissions/SubmissionFileValidation.h"
#include "core/pipelines/submissions/SubmissionFormats.h"
#include "core/service/FileServerAddress.h"

namespace Quillmere {

namespace {

/// Whether the text is nothing but the origin of one of the drives' file servers.
bool IsAllowedUploadHost(const QString& host, const Deployment& deployment)
{
    const std::optional<QUrl> url = ReadHttpsAddress(RequestedAddress(host));
    return url && IsFileServer(*url, deployment) && (url->path().isEmpty() || url->path() == "/") && !url->hasQuery();
}

QByteArray AddressOf(const SubmissionDescriptor& target, int number)
{
    const QString host = target.Host.endsWith('/') ? target.Host.chopped(1) : target.Host;
    return RequestedAddress(host) + "/rest/2.0/pcs/superfile2?method=upload&type=tmpfile&access_token=" +
           EscapeData(target.AccessToken).toLatin1() + "&path=" + EscapeData(target.Path).toLatin1() +
           "&uploadid=" + EscapeData(target.UploadId).toLatin1() + "&partseq=" + QByteArray::number(number);
}

UploadPartResult SendPart(HttpClient& uploads, const QByteArray& address, const QByteArray& part, std::stop_token stop)
{
    try {
        const auto reply = SendBlock(uploads, address, part, "part.bin", stop);
        if (reply->Status / 100 != 2)
            throw RequestFrame::UploadError().Answered(reply->Status);
        return RequestFrame::ReadForUpload<UploadPartResult>(RequestFrame::ReadUploadResponse(*reply, stop));
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::Network || error.Kind() == ErrorKind::TimeOut)
            throw RequestFrame::UploadError();
        throw;
    }
}

}

FileSubmission::FileSubmission(const SubmissionServices& services, const CurrentSession& session,
                               const SubmittedFile& file, const std::optional<SubmittedDigests>& digests)
    : m_services(services), m_session(session), m_file(Validated(file)), m_content(file.Path), m_digests(digests)
{
}

SubmissionRecord FileSubmission::Run(std::stop_token stop)
{
    Check(stop);
    if (!m_digests)
        m_digests = SubmittedDigests::Of(m_content, stop);
    m_manifest = MakeManifest(m_file, m_content.Size(), *m_digests);
    m_file.ManifestMade(m_manifest);

    const SubmissionRequests& requests = m_services.Requests;
    const auto turn = m_services.ByContent.Take(m_manifest.Sha256, stop);
    const SubmissionRecord record = FindOrCreate(stop);
    if (const auto concluded = requests.Conclude(m_session(), record, stop))
        return *concluded;
    const SubmissionDescriptor target = requests.Prepare(m_session(), record.Id, stop);
    CheckTarget(target, record);
    m_file.Stage("正在上传");
    for (const int number : target.MissingParts)
        Send(target, number, stop);
    m_file.Stage("正在确认上传");
    return requests.CompleteSubmission(m_session(), record.Id, stop);
}

void FileSubmission::Check(std::stop_token stop) const
{
    if (m_content.Size() == 0 || m_content.Size() > SubmissionFormats::SizeLimit(m_file.Name))
        throw LibraryException("INVALID_SUBMISSION_SIZE", "空文件或文件超限：文档、图片 100 MiB；图纸、压缩包 500 MiB");
    m_file.Stage("正在校验文件");
    SubmissionFileValidation::Validate(m_content, m_file.Name, stop);
}

SubmissionPreflight FileSubmission::Preflight(std::stop_token stop) const
{
    return m_services.Requests.Preflight(m_session(), m_manifest, "此文件已收录，无需重复上传。", stop);
}

SubmissionRecord FileSubmission::FindOrCreate(std::stop_token stop) const
{
    m_file.Stage("正在查重");
    const SubmissionPreflight preflight = Preflight(stop);
    try {
        return m_services.Requests.FindOrCreate(m_session(), m_manifest, preflight, stop);
    } catch (const LibraryException& refusal) {
        if (refusal.Code == "SUBMISSION_ALREADY_INDEXED")
            Preflight(stop); // tells which document it is
        throw;
    }
}

void FileSubmission::CheckTarget(const SubmissionDescriptor& target, const SubmissionRecord& record) const
{
    const QString name = record.Id + "." + SubmissionFormats::Extension(record.Manifest->Filename);
    RequestFrame::RequireForUpload(IsAllowedUploadHost(target.Host, m_services.Settings));
    RequestFrame::RequireForUpload(!target.AccessToken.isEmpty() && !target.UploadId.isEmpty());
    RequestFrame::RequireForUpload(target.Path.startsWith("/apps/Tarvane/incoming/v1/") &&
                                   !target.Path.contains("..") && target.Path.section('/', -1) == name);
    RequestFrame::RequireForUpload(!target.MissingParts.IsAbsent() &&
                                   AreBlocks(target.MissingParts, m_manifest.Blocks.size()));
}

void FileSubmission::Send(const SubmissionDescriptor& target, int number, std::stop_token stop) const
{
    const QString& md5 = m_manifest.Blocks[size_t(number)];
    const QByteArray part = m_content.ReadBlock(number, stop);
    if (Digest::Of(Digest::Md5, part).toHex() != md5.toLatin1())
        throw LibraryException("UPLOAD_FILE_CHANGED", "文件已变化，请重新选择");
    const UploadPartResult result = SendPart(m_services.Uploads, AddressOf(target, number), part, stop);
    RequestFrame::RequireForUpload(result.Errno == 0 && result.Md5 == md5);
    m_file.Progress(std::min((number + 1) * SentFile::BlockSize, m_content.Size()));
}

}
