#include "core/service/DirectDownload.h"

#include "base/Files.h"
#include "core/service/FileServerAddress.h"
#include "core/service/LibraryException.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QUrl>

namespace Quillmere {

namespace {

constexpr int MostRequests = 6;

void RequireFree(const QFileInfo& target)
{
    if (target.exists() || target.isSymLink())
        throw Exception::ForUser(ErrorKind::AlreadyExists, "目标文件已存在，请更换文件名");
}

/// Makes its folder.
QString FreePath(const QString& destination)
{
    const QFileInfo target(destination);
    RequireFree(target);
    MakeFolderOf(destination);
    return target.absoluteFilePath();
}

/// Gives the transport's failures their meaning for the user. Cancellation stays.
template <class Action>
auto WithDownloadErrors(Action action)
{
    try {
        return action();
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::TimeOut)
            throw LibraryException("DOWNLOAD_TIMEOUT", "下载连接超时，请重试");
        if (error.Kind() == ErrorKind::Network)
            throw LibraryException("DOWNLOAD_CONNECTION_FAILED", "下载连接中断，请重试");
        throw;
    }
}

}

DownloadTarget::DownloadTarget(const QString& destination)
    : m_path(FreePath(destination)), m_partial(m_path + ".part", FileLock::Access::Usual)
{
}

DownloadTarget::~DownloadTarget()
{
    const bool hasFinished = m_partial.Path() == m_path;
    try {
        if (!hasFinished && m_partial.Size() == 0)
            m_partial.Remove();
    } catch (const Exception&) {
        // An empty file does no harm.
    }
}

void DownloadTarget::Reserve(qint64 size)
{
    RequireFree(QFileInfo(m_path)); // another download may have taken the name just before the partial file was ours
    m_partial.Reserve(size);
}

QString DownloadTarget::Finish()
{
    m_partial.Rename(m_path);
    return m_path;
}

bool IsSha256(const QString& text)
{
    static const QRegularExpression form("^[0-9a-fA-F]{64}\\z");
    return form.match(text).hasMatch();
}

DirectDownload::DirectDownload(HttpClient& http, const Deployment& deployment, const DownloadTicket& ticket,
                               Check check)
    : m_http(http),
      m_deployment(deployment),
      m_ticket(ticket),
      m_check(check),
      m_address(RequestedAddress(ticket.DownloadUrl))
{
    const bool hasDigest = check == Check::SizeOnly || IsSha256(ticket.Sha256);
    if (!IsAllowedAddress(m_address, deployment) || ticket.SizeBytes < 0 || !hasDigest)
        throw LibraryException("INVALID_DOWNLOAD_TICKET", "下载信息无效，请重新获取");
}

QString DirectDownload::Run(DownloadTarget& target, const DownloadProgress& progress, std::stop_token stop)
{
    m_file = &target.Partial();
    m_progress = progress ? progress : [](qint64) {};
    m_file->Rewind();
    if (!ReadPartial(stop))
        Fetch(stop);
    ThrowIfCancelled(stop);
    return target.Finish();
}

bool DirectDownload::ReadPartial(std::stop_token stop)
{
    if (m_check == Check::SizeOnly || m_file->Size() > m_ticket.SizeBytes)
        Restart();
    while (const size_t size = m_file->Read(m_buffer)) {
        ThrowIfCancelled(stop);
        m_digest.Add({m_buffer.data(), size});
        m_written += qint64(size);
    }
    bool isComplete = m_written == m_ticket.SizeBytes;
    if (isComplete && !IsIntact()) {
        Restart();
        isComplete = false;
    }
    m_progress(m_written);
    if (isComplete)
        m_file->Flush();
    return isComplete;
}

void DirectDownload::Restart()
{
    m_file->Truncate(0);
    m_digest.Restart();
    m_written = 0;
}

void DirectDownload::Fetch(std::stop_token stop)
{
    const Reply reply = Request(stop);
    const bool isContinued = m_written > 0;
    if (ReadBody(*reply, stop))
        return;
    if (!isContinued)
        throw LibraryException("CHECKSUM_FAILED", "文件校验失败，请重试下载");
    Restart(); // what was on the disk was damaged
    m_address = RequestedAddress(m_ticket.DownloadUrl);
    Fetch(stop);
}

DirectDownload::Reply DirectDownload::Request(std::stop_token stop)
{
    for (int request = 0; request < MostRequests; request++) {
        if (!IsAllowedAddress(m_address, m_deployment))
            throw LibraryException("UNTRUSTED_DOWNLOAD", "下载地址无效，请重试");
        Reply reply = SendOnce(stop);
        switch (reply->Status) {
        case 200:
        case 206: CheckReply(*reply); return reply;
        case 301:
        case 302:
        case 303:
        case 307:
        case 308: FollowRedirect(*reply); break;
        case 401:
        case 403:
        case 410: throw LibraryException("DOWNLOAD_URL_EXPIRED", "下载地址已失效，请重试");
        default: throw LibraryException("DOWNLOAD_REJECTED", "下载暂不可用，请重试");
        }
    }
    throw LibraryException("REDIRECT_LIMIT", "下载地址异常，请重试");
}

DirectDownload::Reply DirectDownload::SendOnce(std::stop_token stop)
{
    HttpRequest request{.Url = m_address, .Headers = {{"User-Agent", m_deployment.FileServerUserAgent}}};
    if (m_written > 0)
        request.Headers.push_back({"Range", "bytes=" + QByteArray::number(m_written) + "-"});
    return WithDownloadErrors([&] { return m_http.Send(request, stop); });
}

/// The next address is checked before it is requested.
void DirectDownload::FollowRedirect(const HttpReply& reply)
{
    const QByteArray location = reply.Header("Location");
    const QUrl next = QUrl::fromEncoded(location);
    if (location.isEmpty())
        m_address.clear();
    else
        m_address = next.isRelative() ? QUrl::fromEncoded(m_address).resolved(next).toEncoded()
                                      : RequestedAddress(QString::fromUtf8(location));
}

/// Only a reply that fits may touch the partial file: an expired address can answer with a page.
void DirectDownload::CheckReply(const HttpReply& reply)
{
    const QByteArray size = QByteArray::number(m_ticket.SizeBytes);
    const QByteArray range =
        "bytes " + QByteArray::number(m_written) + "-" + QByteArray::number(m_ticket.SizeBytes - 1) + "/" + size;
    const bool isPart = reply.Status == 206;
    if (isPart && reply.Header("Content-Range") != range)
        throw LibraryException("INVALID_RANGE", "续传响应无效，请重试");

    const QByteArray mediaType = reply.Header("Content-Type").split(';').first().trimmed().toLower();
    if (mediaType == "application/json" || mediaType == "text/html")
        throw LibraryException("DOWNLOAD_URL_EXPIRED", "下载地址已失效，请重试");

    const QByteArray length = reply.Header("Content-Length");
    if (!length.isEmpty() && length.toLongLong() != m_ticket.SizeBytes - (isPart ? m_written : 0))
        throw LibraryException("DOWNLOAD_SIZE_CHANGED", "文件大小有变化，请重新获取下载信息");
    if (!isPart && m_written > 0)
        Restart();
}

bool DirectDownload::ReadBody(HttpReply& reply, std::stop_token stop)
{
    const auto read = [&] { return WithDownloadErrors([&] { return reply.Read(m_buffer, stop); }); };
    while (const size_t size = read()) {
        if (m_written + qint64(size) > m_ticket.SizeBytes)
            throw LibraryException("DOWNLOAD_SIZE_CHANGED", "文件大小有变化，请重试");
        const std::span block(m_buffer.data(), size);
        m_file->Write(block);
        if (m_check == Check::Digest)
            m_digest.Add(block);
        m_written += qint64(size);
        m_progress(m_written);
    }
    m_file->Flush();
    if (m_written != m_ticket.SizeBytes)
        throw LibraryException("CHECKSUM_FAILED", "文件校验失败，请重试下载");
    return IsIntact();
}

bool DirectDownload::IsIntact()
{
    return m_check == Check::SizeOnly || m_digest.Take().toHex() == m_ticket.Sha256.toLatin1().toLower();
}

}
