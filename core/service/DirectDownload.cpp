/*
 * Brings a partial file up to the ticket's size and, where a digest is asked for, checks it. Run
 * lets ReadPartial judge the bytes already on disk; unless they are complete, Fetch requests the
 * rest, has the reply checked before the file is touched, and appends the body. The size of m_file
 * links these steps: it is the offset to resume from, the base of the length checks and the
 * progress that is reported.
 */
#include "core/service/DirectDownload.h"

#include "base/Text.h"
#include "core/service/FileServerAddress.h"
#include "core/service/FileServers.h"
#include "core/service/LibraryException.h"

namespace Quillmere {

namespace {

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

DirectDownload::DirectDownload(HttpClient& http, const Deployment& deployment, const DownloadTicket& ticket,
                               Check check, DownloadTarget& target)
    : m_http(http), m_deployment(deployment), m_ticket(ticket), m_check(check), m_file(target.Partial())
{
    // A digest is required only where it will be compared later.
    const bool hasDigest = check == Check::SizeOnly || IsSha256(ticket.Sha256);
    if (!IsAllowedAddress(RequestedAddress(ticket.DownloadUrl), deployment) || ticket.SizeBytes < 0 || !hasDigest)
        throw LibraryException("INVALID_DOWNLOAD_TICKET", "下载信息无效，请重新获取");
}

QString DirectDownload::Run(const DownloadProgress& progress, std::stop_token stop)
{
    // Calling an empty std::function throws, so one that does nothing takes its place.
    m_progress = progress ? progress : [](qint64) {};
    if (!ReadPartial(stop))
        Fetch(stop);
    ThrowIfCancelled(stop);
    return m_file.Sha256();
}

bool DirectDownload::ReadPartial(std::stop_token stop)
{
    const qint64 size = m_file.File().Size();
    // Without a digest nothing can tell whether old bytes belong to this file, and a longer file
    // can't be its beginning. Otherwise the old bytes are read, because the digest must cover them
    // too.
    if (m_check == Check::SizeOnly || size > m_ticket.SizeBytes)
        m_file.Restart();
    else
        m_file.Read(size, stop);
    // With 1000 bytes expected, 400 on disk are continued, 1000 with the right digest need no
    // request, and 1000 with a wrong one are dropped.
    const bool isWhole = m_file.Size() == m_ticket.SizeBytes, isComplete = isWhole && IsIntact();
    if (isWhole && !isComplete)
        m_file.Restart();
    m_progress(m_file.Size());
    if (isComplete)
        m_file.File().Flush();
    return isComplete;
}

void DirectDownload::Fetch(std::stop_token stop)
{
    const auto reply = Request(stop);
    // Asked only after Request, since CheckReply may have restarted the file.
    const bool isContinued = m_file.Size() > 0;
    ReadBody(*reply, stop);
    if (IsIntact())
        return;
    // Fresh bytes that don't match are a final failure. After a continued download the file is
    // emptied and fetched once more; that second call starts at 0, so it can't recurse again.
    if (!isContinued)
        throw LibraryException("CHECKSUM_FAILED", "文件校验失败，请重试下载");
    m_file.Restart(); // what was on the disk was damaged
    Fetch(stop);
}

std::unique_ptr<HttpReply> DirectDownload::Request(std::stop_token stop)
{
    const FileRequest request{.Address = RequestedAddress(m_ticket.DownloadUrl), .Start = m_file.Size()};
    auto reply = WithDownloadErrors([&] { return RequestFromFileServers(m_http, m_deployment, request, stop); });
    // RequestFromFileServers follows redirects itself, so one that arrives here exceeded its
    // limit.
    if (IsRedirect(*reply))
        throw LibraryException("REDIRECT_LIMIT", "下载地址异常，请重试");
    // WithFreshAddress repeats a download on exactly this code.
    if (IsExpired(*reply))
        throw LibraryException("DOWNLOAD_URL_EXPIRED", "下载地址已失效，请重试").Answered(reply->Status);
    if (reply->Status != 200 && reply->Status != 206)
        throw LibraryException("DOWNLOAD_REJECTED", "下载暂不可用，请重试").Answered(reply->Status);
    CheckReply(*reply);
    return reply;
}

/// Only a reply that fits may touch the partial file: an expired address can answer with a page.
void DirectDownload::CheckReply(const HttpReply& reply)
{
    const bool isPart = reply.Status == 206;
    if (isPart && !IsRest(reply, m_file.Size(), m_ticket.SizeBytes))
        throw LibraryException("INVALID_RANGE", "续传响应无效，请重试");

    // With 400 of 1000 bytes on disk, a 206 must announce 600 and a 200 all 1000. A reply without
    // a length passes, and ReadBody counts instead.
    const bool fits = FitsLength(reply, m_ticket.SizeBytes - (isPart ? m_file.Size() : 0));
    // The user's own files can be of any type.
    const bool isUsers = m_check == Check::SizeOnly && fits && !reply.Header("Content-Length").isEmpty();
    if (LooksLikeError(reply) && !isUsers)
        throw LibraryException("DOWNLOAD_URL_EXPIRED", "下载地址已失效，请重试").Answered(reply.Status);
    if (!fits)
        throw LibraryException("DOWNLOAD_SIZE_CHANGED", "文件大小有变化，请重新获取下载信息");
    // The server sends the whole file despite the range, so the old bytes must go before the body
    // is appended. This comes last so that a refused reply leaves them alone.
    if (!isPart && m_file.Size() > 0)
        m_file.Restart();
}

void DirectDownload::ReadBody(HttpReply& reply, std::stop_token stop)
{
    std::vector<char> buffer(64 * 1024);
    const auto read = [&] { return WithDownloadErrors([&] { return reply.Read(buffer, stop); }); };
    while (const size_t size = read()) {
        // Tested before appending, so the file never outgrows the ticket.
        if (m_file.Size() + qint64(size) > m_ticket.SizeBytes)
            throw LibraryException("DOWNLOAD_SIZE_CHANGED", "文件大小有变化，请重试");
        m_file.Append({buffer.data(), size});
        m_progress(m_file.Size());
    }
    // Comes before the size check, so that a body that ended early is flushed too.
    m_file.File().Flush();
    if (m_file.Size() != m_ticket.SizeBytes)
        throw LibraryException("CHECKSUM_FAILED", "文件校验失败，请重试下载");
}

bool DirectDownload::IsIntact() const
{
    return m_check == Check::SizeOnly || EqualsIgnoringCase(m_file.Sha256(), m_ticket.Sha256);
}

}
