/*
 * Requests files and judges replies by their status and headers, without reading a body.
 * RequestFromFileServers sends through RequestFile and follows redirects until a reply is none or
 * the limit is reached; the caller then applies the predicates to what it gets.
 */
#include "core/service/FileServers.h"

#include "core/service/FileServerAddress.h"

namespace Quillmere {

namespace {

constexpr int MostRedirects = 5;

/// Where a redirect leads. Empty without a location.
QByteArray NextAddress(const QByteArray& address, const HttpReply& redirect)
{
    const QByteArray location = redirect.Header("Location");
    const QUrl next = QUrl::fromEncoded(location);
    // An empty location must not be resolved, since that would give the same address again.
    if (location.isEmpty() || !next.isRelative())
        return RequestedAddress(QString::fromUtf8(location));
    return QUrl::fromEncoded(address).resolved(next).toEncoded();
}

}

std::unique_ptr<HttpReply> RequestFile(HttpClient& http, const FileRequest& request, std::stop_token stop)
{
    HttpRequest get{.Url = request.Address, .Headers = request.Headers};
    // Start 400 becomes "bytes=400-". From 0 no range is sent, and the whole file is asked for.
    if (request.Start > 0)
        get.Headers.push_back({"Range", "bytes=" + QByteArray::number(request.Start) + "-"});
    return http.Send(get, stop);
}

std::unique_ptr<HttpReply> RequestFromFileServers(HttpClient& http, const Deployment& deployment, FileRequest request,
                                                  std::stop_token stop)
{
    request.Headers.push_back({"User-Agent", deployment.FileServerUserAgent});
    for (int redirects = 0;; redirects++) {
        // Stands inside the loop so that a redirect's target is checked before anything is sent
        // there.
        if (!IsAllowedAddress(request.Address, deployment))
            throw LibraryException("UNTRUSTED_DOWNLOAD", "下载地址无效，请重试");
        auto reply = RequestFile(http, request, stop);
        // Five redirects make at most six requests. If the sixth reply redirects too, it is
        // returned as it is, so callers must test IsRedirect.
        if (!IsRedirect(*reply) || redirects == MostRedirects)
            return reply;
        request.Address = NextAddress(request.Address, *reply);
    }
}

bool IsRedirect(const HttpReply& reply)
{
    const int status = reply.Status;
    return status == 301 || status == 302 || status == 303 || status == 307 || status == 308;
}

bool IsExpired(const HttpReply& reply)
{
    return reply.Status == 401 || reply.Status == 403 || reply.Status == 410;
}

bool IsRest(const HttpReply& reply, qint64 start, qint64 size)
{
    // For start 400 and size 1000 the header must be exactly "bytes 400-999/1000"; an unknown
    // total, written "*", is refused.
    const QByteArray range = "bytes " + QByteArray::number(start) + "-" + QByteArray::number(size - 1) + "/";
    return reply.Status == 206 && reply.Header("Content-Range") == range + QByteArray::number(size);
}

bool FitsLength(const HttpReply& reply, qint64 length)
{
    const QByteArray told = reply.Header("Content-Length");
    // A missing length fits any; one that isn't a number reads as 0.
    return told.isEmpty() || told.toLongLong() == length;
}

bool LooksLikeError(const HttpReply& reply)
{
    // Parameters are cut off, so "text/html; charset=utf-8" counts as "text/html".
    const QByteArray type = reply.Header("Content-Type").split(';').first().trimmed().toLower();
    return type == "application/json" || type == "text/html";
}

bool CountsInParts(const HttpReply& reply)
{
    // A body in chunks ends where it likes, whatever length was told.
    const bool hasLength = !reply.Header("Content-Length").isEmpty() && reply.Header("Transfer-Encoding").isEmpty();
    return hasLength && !LooksLikeError(reply);
}

}
