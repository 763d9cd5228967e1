/*
 * Sends requests to the service and turns unsuccessful replies into a LibraryException.
 * SendUnchecked checks the origin, adds the headers and rejects pages of gateways; Send adds the
 * check of the status, and Receive reads the body as well. Submissions take their own way through
 * SendSubmission, which limits the size of the reply. Refuse is where both ways build the
 * exception.
 */
#include "core/service/RequestFrame.h"

#include "base/Text.h"
#include "core/service/ErrorEnvelope.h"
#include "core/service/HttpsAddress.h"

#include <QDateTime>
#include <QLocale>
#include <QStringDecoder>

#include <cmath>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

bool IsSuccess(const HttpReply& reply)
{
    return reply.Status >= 200 && reply.Status < 300;
}

/// Whether a gateway on the way has answered, to ask for a sign-in or to block the service. The status is its own.
bool IsForeignPage(HttpReply& reply, std::stop_token stop)
{
    const bool isPage = reply.Header("Content-Type").trimmed().toLower().startsWith("text/html");
    // Pages with other error statuses, such as 403 or 502, pass on and are refused by their
    // status. A 401 with a page must not count as the service's, or the user would be told to sign
    // in again.
    const bool isOfGateways = reply.Status < 400 || reply.Status == 401 || reply.Status == 511;
    char first = 0; // a success without a page is the service's
    // The probe takes a byte off the body, but nothing is lost: if there is one, the reply is
    // discarded, and if not, the body was empty.
    return isPage && isOfGateways && (!IsSuccess(reply) || reply.Read({&first, 1}, stop) > 0);
}

QString FallbackMessage(int status)
{
    switch (status) {
    case 401: return "请先登录后重试";
    case 403: return "没有访问权限";
    case 429: return "请求过于频繁，请稍后重试";
    default: return "服务暂不可用，请重试";
    }
}

/// The seconds to wait, at least one. The header gives them, or a date.
std::optional<int> RetryAfter(const QByteArray& header, const DateTime& now)
{
    bool isDelay = false;
    // Text that isn't a number, an empty header included, clears isDelay and is then tried as a
    // date.
    double seconds = header.toLongLong(&isDelay);
    if (!isDelay) {
        QDateTime date = QLocale::c().toDateTime(QString::fromLatin1(header), "ddd, dd MMM yyyy hh:mm:ss 'GMT'");
        if (!date.isValid())
            return {};
        // The text was parsed as local time. This relabels it as UTC without shifting the hours.
        date.setTimeSpec(Qt::UTC);
        const std::chrono::duration<double> wait = date.toMSecsSinceEpoch() * 1ms - now.ToUnixTime();
        // Rounded up so that the wait doesn't end early: 2.3 seconds become 3. A date in the past
        // gives a negative number, which the clamp raises to 1.
        seconds = std::ceil(wait.count());
    }
    // Clamped while still a double, because converting a larger value to int would be undefined.
    return int(std::clamp<double>(seconds, 1, std::numeric_limits<int>::max()));
}

/// The error object that the service sends along; none when the body is something else.
std::optional<ApiError> ReadError(const QByteArray& body)
{
    try {
        const auto envelope = ReadJson<ErrorEnvelope>(body);
        return envelope ? envelope->Error : std::nullopt;
    } catch (const Exception&) {
        // A body that can't be read must not hide the refusal itself; Refuse then goes by the
        // status.
        return {};
    }
}

/// The body in UTF-8. When Qt doesn't know the reply's character set, it stays as it is.
QByteArray ToUtf8(const QByteArray& body, const QByteArray& contentType)
{
    const qsizetype at = contentType.toLower().indexOf("charset=");
    if (at < 0)
        return body;
    // The 8 is the length of "charset=". From `text/plain; charset="GBK"; x=1` this takes GBK. The
    // position comes from a lowered copy, which has the same length.
    const QByteArray name = contentType.sliced(at + 8).split(';').first().trimmed().replace('"', "");
    QStringDecoder decoder(name.constData());
    return decoder.isValid() ? QString(decoder(body)).toUtf8() : body;
}

}

RequestFrame::RequestFrame(std::shared_ptr<HttpClient> http, const Quillmere::Deployment& deployment,
                           const Clock& clock)
    : m_http(std::move(http)), m_deployment(deployment), m_clock(clock)
{
}

void RequestFrame::AuthWithoutResult(const QString& path, const QString& session, std::stop_token stop) const
{
    Send({.Method = "POST", .Path = path, .Session = session}, stop);
}

std::unique_ptr<HttpReply> RequestFrame::Send(const ServiceRequest& request, std::stop_token stop) const
{
    auto reply = SendUnchecked(request, stop);
    // On success the body is still unread and is the caller's to read; on failure it is consumed
    // for the error.
    Check(*reply, stop);
    return reply;
}

QByteArray RequestFrame::Receive(const ServiceRequest& request, std::stop_token stop) const
{
    const auto reply = Send(request, stop);
    const QByteArray body = ReadAll(*reply, stop);
    return request.UsesCharset ? ToUtf8(body, reply->Header("Content-Type")) : body;
}

std::unique_ptr<HttpReply> RequestFrame::SendUnchecked(const ServiceRequest& request, std::stop_token stop) const
{
    ValidateEndpoint();
    HttpRequest http{.Method = request.Method,
                     .Url = m_deployment.ServiceOrigin + request.Path.toUtf8(),
                     .IfRepeated = request.IfRepeated};
    // No session means no header at all, while an empty one sends the bare word "Bearer".
    if (request.Session)
        http.Headers.push_back(
            {"Authorization", request.Session->isEmpty() ? "Bearer" : "Bearer " + request.Session->toUtf8()});
    if (request.Json) {
        http.Headers.push_back({"Content-Type", "application/json; charset=utf-8"});
        http.Body = *request.Json;
    }
    auto reply = m_http->Send(http, stop);
    // The kind Network makes IsPassing accept this, so work under Patience is tried again.
    if (IsForeignPage(*reply, stop))
        throw Exception(ErrorKind::Network, "A page came in place of the service's answer");
    return reply;
}

void RequestFrame::Check(HttpReply& reply, std::stop_token stop) const
{
    if (!IsSuccess(reply))
        Refuse(reply, ReadAll(reply, stop));
}

void RequestFrame::Refuse(const HttpReply& reply, const QByteArray& body) const
{
    const std::optional<ApiError> told = ReadError(body);
    const ApiError error = told.value_or(ApiError());
    const auto either = [](const QString& text, const QString& other) { return text.isEmpty() ? other : text; };

    // The service's own code wins. Without one, a 401 becomes "HTTP_401" and a 429 "HTTP_429", the
    // forms that IsUnauthorized and IsRateLimit look for.
    LibraryException exception(either(error.Code, "HTTP_" + QString::number(reply.Status)),
                               either(error.Message, FallbackMessage(reply.Status)));
    exception.ResponseStatus = reply.Status;
    exception.RequestId = either(QString::fromUtf8(reply.Header("X-Request-ID")), error.RequestId);
    exception.RetryAfterSeconds = RetryAfter(reply.Header("Retry-After"), m_clock.Now());
    // When the service sent an error object, its word counts even against the status: a 503 marked
    // as not retryable stays so.
    exception.Retryable = told ? told->Retryable : reply.Status == 408 || reply.Status == 429 || reply.Status >= 500;
    throw exception;
}

void RequestFrame::ValidateEndpoint() const
{
    // The origin is compared with its own host here, so its form decides: plain http or another
    // port is refused before anything is sent.
    if (!IsAllowedEndpoint(m_deployment.ServiceOrigin, m_deployment))
        throw LibraryException("UNTRUSTED_ENDPOINT", "只允许连接可信的 HTTPS 资料服务");
}

QByteArray RequestFrame::SendSubmission(const QString& session, const QString& path,
                                        const std::optional<QByteArray>& json, std::stop_token stop) const
{
    ValidateEndpoint();
    if (IsBlank(session))
        throw LibraryException("UNAUTHORIZED", "请先登录");
    // Send would read the body of a refusal without a limit, so the status is tested below, after
    // the limited read.
    const auto reply = SendUnchecked({.Method = "POST", .Path = path, .Session = session, .Json = json}, stop);
    const QByteArray body = ReadUploadResponse(*reply, stop);
    if (!IsSuccess(*reply))
        Refuse(*reply, body);
    return body;
}

QByteArray RequestFrame::ReadUploadResponse(HttpReply& reply, std::stop_token stop)
{
    try {
        return ReadAll(reply, stop, 65'536);
    } catch (const Exception& error) {
        // Other kinds pass unchanged, so that IsPassing still recognizes a lost connection.
        // Answered gives the new error status 200, which makes Patience charge it as a refusal.
        if (error.Kind() == ErrorKind::InvalidData)
            throw UploadError().Answered();
        throw;
    }
}

LibraryException RequestFrame::UploadError(std::source_location place)
{
    return LibraryException("SUBMISSION_UPLOAD_UNAVAILABLE", "上传未完成，请稍后重试；任务记录已保留", place);
}

void RequestFrame::RequireForUpload(bool condition, std::source_location place)
{
    if (!condition)
        throw UploadError(place).Answered();
}

bool RequestFrame::IsRateLimit(const LibraryException& error)
{
    return error.Code == "QUARK_RATE_LIMITED" || error.Code == "RATE_LIMITED" || error.Code == "HTTP_429";
}

QString PathPart(const QString& id)
{
    // An empty id would leave a path that may name something else, such as the whole collection.
    if (id.isEmpty())
        throw Exception(ErrorKind::Argument, "A path lacks an id");
    return EscapeData(id);
}

bool IsAllowedEndpoint(const QByteArray& address, const Deployment& deployment)
{
    const std::optional<QUrl> url = ReadHttpsAddress(address);
    // QUrl lowers the case of hosts, so case doesn't matter. Path and query aren't compared.
    return url && url->host() == QUrl(deployment.ServiceOrigin).host();
}

}
