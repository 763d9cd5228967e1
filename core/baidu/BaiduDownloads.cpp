/*
 * Fetches a file of the user's Baidu drive in two steps: the service issues a ticket, and the file
 * servers then send the bytes. `BaiduSource` wraps one ticket for `ResumableDownload`, which gets
 * its requests, checkpoints and errors from it. A reply is checked before it is handed on, and a
 * checkpoint counts only for the document, version and size of the present ticket. The signed
 * address isn't part of the checkpoint, so progress can outlast it.
 */
#include "core/baidu/BaiduDownloads.h"

#include "base/Text.h"
#include "core/baidu/BaiduDownloadRecords.h"
#include "core/drives/LinkGuard.h"
#include "core/drives/ResumableDownload.h"
#include "core/drives/ShareImportRecords.h"
#include "core/service/FileServerAddress.h"
#include "core/service/FileServers.h"

namespace Quillmere {

namespace {

class BaiduSource : public DownloadSource
{
public:
    BaiduSource(HttpClient& http, const Deployment& deployment, const BaiduShareTicket& ticket);

    qint64 Size() const override { return m_ticket.SizeBytes; }
    bool IsAskedForWhenEmpty() const override { return false; }
    std::unique_ptr<HttpReply> Request(qint64 start, std::stop_token stop) const override;
    QByteArray WriteCheckpoint(const PartialContent& content) const override;
    std::optional<PartialContent> ReadCheckpoint(const QByteArray& json) const override;
    LibraryException Refusal(Fault fault) const override;

private:
    void CheckReply(const HttpReply& reply, qint64 start) const;
    BaiduShareCheckpoint Checkpoint(const PartialContent& content) const;

    HttpClient& m_http;
    const Deployment& m_deployment;
    const BaiduShareTicket m_ticket;
    const QByteArray m_address;
};

BaiduSource::BaiduSource(HttpClient& http, const Deployment& deployment, const BaiduShareTicket& ticket)
    : m_http(http), m_deployment(deployment), m_ticket(ticket), m_address(RequestedAddress(ticket.DownloadUrl))
{
    // Runs before a request can be made. A size of zero passes, but a negative one doesn't, and
    // the version must have the form of a SHA-256.
    if (!IsAllowedAddress(m_address, deployment) || ticket.SizeBytes < 0 || !IsSha256(ticket.Version))
        throw LibraryException("INVALID_DOWNLOAD_TICKET", "下载授权无效。");
}

std::unique_ptr<HttpReply> BaiduSource::Request(qint64 start, std::stop_token stop) const
{
    // Offsets and sizes count the bytes of the file itself, so a compressed body would fit
    // neither; `CheckReply` refuses one that comes regardless.
    const FileRequest request{.Address = m_address, .Headers = {{"Accept-Encoding", "identity"}}, .Start = start};
    auto reply = RequestFromFileServers(m_http, m_deployment, request, stop);
    CheckReply(*reply, start);
    return reply;
}

void BaiduSource::CheckReply(const HttpReply& reply, qint64 start) const
{
    // This and the test for expiry come before the range test, which could report such replies as
    // a wrong range and hide the code that calls for a new address.
    if (IsRedirect(reply))
        throw Refusal(Fault::Incomplete);
    if (IsExpired(reply))
        throw LibraryException("DOWNLOAD_URL_EXPIRED", "下载地址已过期。").Answered(reply.Status);
    const QByteArray encoding = reply.Header("Content-Encoding");
    if (!encoding.isNull() && encoding != "identity")
        throw LibraryException("BAIDU_SHARE_INVALID_RANGE", "下载响应编码不匹配。");
    // For a file of 1000 bytes, start 0 needs status 200 and a length that fits 1000; start 400
    // needs `IsRest` and a length that fits 600.
    const bool hasRange = start > 0 ? IsRest(reply, start, Size()) : reply.Status == 200;
    if (!hasRange || !FitsLength(reply, Size() - start))
        throw LibraryException("BAIDU_SHARE_INVALID_RANGE", "下载范围与文件大小不匹配。").Answered(reply.Status);
}

BaiduShareCheckpoint BaiduSource::Checkpoint(const PartialContent& content) const
{
    return {.DocumentId = m_ticket.DocumentId,
            .Version = m_ticket.Version,
            .Size = m_ticket.SizeBytes,
            .Length = content.Size,
            .Hash = content.Sha256};
}

QByteArray BaiduSource::WriteCheckpoint(const PartialContent& content) const
{
    return WriteJson(Checkpoint(content));
}

std::optional<PartialContent> BaiduSource::ReadCheckpoint(const QByteArray& json) const
{
    const auto checkpoint = ParseCheckpoint<BaiduShareCheckpoint>(json);
    if (!checkpoint)
        return {};
    const PartialContent content{checkpoint->Length, checkpoint->Hash};
    // Length and hash come from the JSON itself and so agree on both sides; what is really
    // compared is document, version and size. If one of these differs, the result is empty.
    return *checkpoint == Checkpoint(content) ? std::optional(content) : std::nullopt;
}

LibraryException BaiduSource::Refusal(Fault fault) const
{
    switch (fault) {
    case Fault::Overrun: return {"BAIDU_SHARE_INTEGRITY", "下载大小超过预期。"};
    case Fault::Incomplete: return {"BAIDU_SHARE_INCOMPLETE", "下载尚未完成，已保留进度。"};
    }
}

}

QString BaiduDownloads::BaiduShareDownload(const CurrentSession& session, const ShareItem& item, const QString& target,
                                           const FileDownload& options, std::stop_token stop) const
{
    // Session and ticket are fetched inside the lambda, so that a second attempt gets a new signed
    // address instead of the expired one.
    return WithFreshAddress([&] { return DownloadBaiduTicket(Ticket(session(), item, stop), target, options, stop); });
}

BaiduShareTicket BaiduDownloads::Ticket(const QString& session, const ShareItem& item, std::stop_token stop) const
{
    const QString path = "api/v1/me/cloud/baidu/share-files/" + EscapeData(item.DocumentId) +
                         "/download-ticket?version=" + EscapeData(item.Version);
    const auto ticket = m_frame.AuthRequest<BaiduShareTicket>("POST", path, session, stop, Repeat::Harmless);
    if (ticket.DocumentId != item.DocumentId || ticket.SizeBytes != item.SizeBytes || ticket.Filename != item.Name ||
        ticket.Version != item.Version)
        throw LibraryException("BAIDU_SHARE_FILE_CHANGED", "下载文件已发生变化，请重新核验任务。");
    return ticket;
}

QString BaiduDownloads::DownloadBaiduTicket(const BaiduShareTicket& ticket, const QString& target,
                                            const FileDownload& options, std::stop_token stop) const
{
    const BaiduSource source(*m_fileServers, m_deployment, ticket);
    const QString partial = target + ".baidu.part";
    // For `a.pdf` these are `a.pdf`, `a.pdf.baidu.part`, `a.pdf.baidu.part.json` and
    // `a.pdf.baidu.part.json.tmp`. The check must precede `DownloadTarget`, and the suffix here
    // must match the one given to it.
    for (const QString& path : {target, partial, partial + ".json", partial + ".json.tmp"})
        RefuseLinks(path);
    DownloadTarget place(target, ".baidu.part");
    return ResumableDownload(source, place).Run(options, stop);
}

}
