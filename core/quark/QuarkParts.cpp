#include "core/quark/QuarkParts.h"

#include "base/Text.h"
#include "core/quark/QuarkSha1PartState.h"
#include "core/quark/QuarkStorage.h"
#include "core/service/HttpsAddress.h"

#include <QRegularExpression>

#include <future>

namespace Quillmere {

namespace {

std::vector<HttpHeader> AllowedHeaders(const QuarkPartTicket& ticket)
{
    static const QRegularExpression allowed(
        "^(x-oss-[!-9;-~]*|authorization|content-type|content-md5|cache-control)\\z",
        QRegularExpression::CaseInsensitiveOption);
    std::vector<HttpHeader> headers;
    for (const auto& [name, value] : ticket.Headers) {
        if (!allowed.match(name).hasMatch() || HasControlCharacter(value))
            throw LibraryException("QUARK_UNSAFE_ADDRESS", "上传授权头无效");
        headers.push_back({name.toUtf8(), value.toUtf8()});
    }
    return headers;
}

}

List<QuarkPartReceipt> QuarkParts::Send(const SentFile& file, const QuarkTask& task,
                                        const std::function<void(qint64)>& progress, std::stop_token stop) const
{
    QuarkSha1PartState state;
    std::vector<QuarkPartReceipt> receipts;
    for (qint64 offset = 0; offset < file.Size();) {
        const QuarkUploadPart part{.TaskId = task.Id,
                                   .Number = int(receipts.size()) + 1,
                                   .Offset = offset,
                                   .Size = int(std::min<qint64>(task.PartSize, file.Size() - offset)),
                                   .Sha1State = offset == 0 ? List<quint32>::Empty() : state.Snapshot()};
        HttpRequest request = Authorize(part, stop);
        const QByteArray bytes = file.Read(offset, part.Size, stop);
        file.RequireUnchanged();
        request.Body = bytes;
        auto hashing = std::async([&] { state.Append(bytes); });
        receipts.push_back({part.Number, Send(request, stop)});
        hashing.get();
        offset += part.Size;
        progress(offset);
    }
    return receipts;
}

HttpRequest QuarkParts::Authorize(const QuarkUploadPart& part, std::stop_token stop) const
{
    const auto ticket = m_frame.QuarkPost<QuarkPartTicket>(m_session(), "upload/parts", part, stop, Repeat::Harmless);
    const QByteArray address = RequestedAddress(ticket.UploadUrl);
    if (ticket.TaskId != part.TaskId || ticket.Number != part.Number || ticket.Size != part.Size ||
        !QuarkStorage::IsAddress(address, ticket.AllowedHosts))
        throw LibraryException("QUARK_UNSAFE_ADDRESS", "上传地址无效");
    return {.Method = "PUT", .Url = address, .Headers = AllowedHeaders(ticket), .IfRepeated = Repeat::Harmless};
}

/// Returns the entity tag, which proves that the part has arrived.
QString QuarkParts::Send(const HttpRequest& part, std::stop_token stop) const
{
    static const QRegularExpression form("^(W/)?\"[!#-~\\x80-\\xFF]*\"\\z");
    const auto reply = m_uploads.Send(part, stop);
    ReadToEnd(*reply, stop);
    const QString tag = QString::fromLatin1(reply->Header("ETag"));
    if (reply->Status / 100 != 2 || !form.match(tag).hasMatch())
        throw LibraryException("QUARK_UNCERTAIN", "分片结果不确定，请检查任务，勿重复上传").Answered(reply->Status);
    return tag;
}

}
