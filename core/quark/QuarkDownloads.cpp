#include "core/quark/QuarkDownloads.h"

#include "base/Text.h"
#include "core/drives/LocalNames.h"
#include "core/drives/ResumableDownload.h"
#include "core/drives/TransferSource.h"
#include "core/quark/FileRecords.h"
#include "core/quark/FolderDownload.h"
#include "core/quark/QuarkDownloadCheckpoint.h"
#include "core/quark/QuarkRequests.h"
#include "core/quark/QuarkStorage.h"
#include "core/quark/TaskRecords.h"
#include "core/service/FileServers.h"
#include "core/service/HttpsAddress.h"

#include <QFileInfo>

namespace Quillmere {

namespace {

class QuarkSource : public DownloadSource
{
public:
    QuarkSource(HttpClient& http, const QuarkTicket& ticket, const QUuid& file);

    qint64 Size() const override { return m_ticket.SizeBytes; }
    bool IsAskedForWhenEmpty() const override { return true; }
    std::unique_ptr<HttpReply> Request(qint64 start, std::stop_token stop) const override;
    QByteArray WriteCheckpoint(const PartialContent& content) const override;
    std::optional<PartialContent> ReadCheckpoint(const QByteArray& json) const override;
    LibraryException Refusal(Fault fault) const override;

private:
    QuarkDownloadCheckpoint Checkpoint(const PartialContent& content) const;

    HttpClient& m_http;
    const QuarkTicket m_ticket;
    FileRequest m_request;
};

/// The ticket's cookie as a header. A ticket with any other header is refused.
std::vector<HttpHeader> CookieOf(const QuarkTicket& ticket)
{
    std::vector<HttpHeader> headers;
    for (const auto& [name, value] : ticket.Headers) {
        if (!EqualsIgnoringCase(name, u"Cookie") || HasControlCharacter(value))
            throw LibraryException("QUARK_UNSAFE_ADDRESS", "下载授权头无效");
        headers.push_back({"Cookie", value.toUtf8()});
    }
    return headers;
}

QuarkSource::QuarkSource(HttpClient& http, const QuarkTicket& ticket, const QUuid& file)
    : m_http(http), m_ticket(ticket), m_request{.Address = RequestedAddress(ticket.DownloadUrl)}
{
    if (ticket.DocumentId != GuidText(file) || ticket.SizeBytes < 0 ||
        !QuarkStorage::IsAddress(m_request.Address, ticket.AllowedHosts))
        throw LibraryException("QUARK_UNSAFE_ADDRESS", "下载授权无效");
    m_request.Headers = CookieOf(ticket);
}

std::unique_ptr<HttpReply> QuarkSource::Request(qint64 start, std::stop_token stop) const
{
    FileRequest request = m_request;
    request.Start = start;
    auto reply = RequestFile(m_http, request, stop);
    if (reply->Status != (start > 0 ? 206 : 200) || !reply->Header("Content-Encoding").isNull() ||
        !FitsLength(*reply, Size() - start))
        throw LibraryException("QUARK_DOWNLOAD_FAILED", "下载连接未返回有效数据").Answered(reply->Status);
    if (start > 0 && !IsRest(*reply, start, Size()))
        throw LibraryException("QUARK_INTEGRITY", "续传范围无效");
    return reply;
}

QuarkDownloadCheckpoint QuarkSource::Checkpoint(const PartialContent& content) const
{
    return {.DocumentId = m_ticket.DocumentId,
            .Filename = m_ticket.Filename,
            .Size = m_ticket.SizeBytes,
            .PartialSize = content.Size,
            .PartialSha256 = content.Sha256,
            .MetadataVersion = m_ticket.MetadataVersion};
}

QByteArray QuarkSource::WriteCheckpoint(const PartialContent& content) const
{
    return WriteJson(Checkpoint(content), JsonNames::AsDeclared);
}

std::optional<PartialContent> QuarkSource::ReadCheckpoint(const QByteArray& json) const
{
    const auto checkpoint = ParseCheckpoint<QuarkDownloadCheckpoint>(json, JsonNames::AsDeclared);
    if (!checkpoint)
        return {};
    const PartialContent content{checkpoint->PartialSize, checkpoint->PartialSha256};
    return *checkpoint == Checkpoint(content) ? std::optional(content) : std::nullopt;
}

LibraryException QuarkSource::Refusal(Fault fault) const
{
    switch (fault) {
    case Fault::Overrun: return {"QUARK_INTEGRITY", "下载长度超出预期"};
    case Fault::Incomplete: return {"QUARK_INTEGRITY", "下载尚未完成"};
    }
}

}

QuarkTicket QuarkDownloads::QuarkDownloadTicket(const QString& session, const QUuid& file, std::stop_token stop) const
{
    return m_frame.QuarkPost<QuarkTicket>(session, "download-ticket", QuarkCommand{.DocumentId = GuidText(file)}, stop,
                                          Repeat::Harmless);
}

QString QuarkDownloads::QuarkDownload(const CurrentSession& session, const QUuid& file, const QString& target,
                                      const FileDownload& options, std::stop_token stop) const
{
    DownloadTarget place(target, ".quark.part");
    const QString& operation = options.CouponOperation;
    const QuarkTicket ticket = operation.isEmpty()
                                   ? QuarkDownloadTicket(session(), file, stop)
                                   : m_frame.AuthRequest<QuarkTicket>("POST", TransferSourcePath(operation, file),
                                                                      session(), stop, Repeat::Harmless);
    const QuarkSource source(*m_fileServers, ticket, file);
    return ResumableDownload(source, place).Run(options, stop);
}

FolderProgress QuarkDownloads::QuarkDownloadDirectory(const CurrentSession& session, const QUuid& folder,
                                                      const QString& target, const FolderProgressReceiver& progress,
                                                      std::stop_token stop) const
{
    const QFileInfo place(target);
    if (place.exists() || place.isSymLink())
        throw Exception::ForUser(ErrorKind::AlreadyExists, "目标文件夹已存在，请选择新位置。");
    const FolderTree tree = ListDirectory(session, folder, stop);
    const FolderDownload::Fetch fetch = [&](const CloudFile& file, const QString& path, const DownloadProgress& bytes) {
        m_frame.DirectoryRead([&] { return QuarkDownload(session, file.Id, path, {.Progress = bytes}, stop); }, stop);
    };
    return FolderDownload(tree, place.absoluteFilePath(), fetch, progress).Run(stop);
}

FolderTree QuarkDownloads::ListDirectory(const CurrentSession& session, const QUuid& folder, std::stop_token stop) const
{
    const auto read = [&](const QString& id, int page, const QString& cursor) {
        const FolderPart part{.Folder = id, .Page = page, .Cursor = cursor};
        return ToFolderPage(
            m_frame.DirectoryRead([&] { return QuarkRequests(m_frame).QuarkFiles(session(), part, stop); }, stop));
    };
    return ListTree({.Id = folder, .IsDirectory = true},
                    {.Read = read,
                     .TooMany = {"QUARK_DIRECTORY_LIMIT", "文件夹内容过多"},
                     .BrokenPages = {"QUARK_INVALID_RESPONSE", "目录分页无效"},
                     .TooDeep = {"QUARK_DIRECTORY_LIMIT", "文件夹层级过深"},
                     .BadItem = {"QUARK_INVALID_RESPONSE", "目录内容重复或无效"},
                     .SameName = {"QUARK_NAME_CONFLICT", "文件名称在电脑上发生冲突，未覆盖文件"},
                     .Check = [](CloudFile& file) { file.Name = LocalName(file.Name); }});
}

}
