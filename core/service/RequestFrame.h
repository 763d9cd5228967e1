#pragma once

#include "base/Clock.h"
#include "base/Deployment.h"
#include "base/Http.h"
#include "base/Json.h"
#include "core/service/LibraryException.h"

namespace Quillmere {

/// What the service's reply means when it is the JSON literal null.
struct NullReply
{
    QString Code;
    QString Message;
};

/// One request to the library's service. `Path` is relative to its origin.
struct ServiceRequest
{
    QByteArray Method = "GET";
    QString Path;
    std::optional<QString> Session = {}; // an empty one sends the scheme "Bearer" alone
    std::optional<QByteArray> Json = {};
    bool UsesCharset = false; // reads a reply in the character set that it names; else all are UTF-8
    Repeat IfRepeated = Repeat::Harmful;
};

/// The steps that every request to the library's service takes: the endpoint is checked, the session header set, the
/// status checked, the reply read. Each area of the client is a class over this one. Calls block and may run on any
/// thread; none is ever repeated by itself, except through `DirectoryRead`, and those that are `Repeat::Harmless`.
class RequestFrame
{
public:
    explicit RequestFrame(std::shared_ptr<HttpClient> http, const Quillmere::Deployment& deployment,
                          const Clock& clock = SystemClock);

    /// The servers that the client talks to.
    const Quillmere::Deployment& Deployment() const { return m_deployment; }
    const Clock& Time() const { return m_clock; }
    /// Drops the cookies. For the end of a user's session: the next one's requests must not carry them.
    void ForgetCookies() const { m_http->ForgetCookies(); }

    /// Sends a GET without a session.
    template <class Reply>
    Reply Get(const QString& path, std::stop_token stop) const
    {
        return Ask<Reply>({.Path = path}, {"INVALID_RESPONSE", "服务器返回了空数据"}, stop);
    }

    /// Sends a request without a body. Leaves out the session header when there is no session.
    template <class Reply>
    Reply AuthRequest(const QByteArray& method, const QString& path, const std::optional<QString>& session,
                      std::stop_token stop, Repeat ifRepeated = Repeat::Harmful) const
    {
        return Ask<Reply>({.Method = method, .Path = path, .Session = session, .IfRepeated = ifRepeated},
                          {"INVALID_RESPONSE", "登录服务返回了空数据"}, stop);
    }

    /// Sends a request of which only the status counts.
    void AuthWithoutResult(const QString& path, const QString& session, std::stop_token stop) const;

    template <class Reply, class Body>
    Reply Post(const QString& path, const std::optional<QString>& session, const Body& body, const NullReply& null,
               std::stop_token stop, Repeat ifRepeated = Repeat::Harmful) const
    {
        return Ask<Reply>(
            {.Method = "POST", .Path = path, .Session = session, .Json = WriteJson(body), .IfRepeated = ifRepeated},
            null, stop);
    }

    template <class Reply, class Body>
    Reply CouponPost(const QString& session, const QString& path, const Body& body, std::stop_token stop) const
    {
        return Ask<Reply>(WithCharset("api/v1/" + path, session, WriteJson(body)),
                          {"INVALID_RESPONSE", "券服务响应无效"}, stop);
    }

    template <class Reply, class Body>
    Reply PersonalPost(const QString& session, const QString& path, const Body& body, std::stop_token stop,
                       Repeat ifRepeated = Repeat::Harmful) const
    {
        return Ask<Reply>(WithCharset("api/v1/me/drive/" + path, session, WriteJson(body), ifRepeated),
                          {"UPLOAD_INVALID_RESPONSE", "上传响应无效"}, stop);
    }

    template <class Reply, class Body>
    Reply QuarkPost(const QString& session, const QString& path, const Body& body, std::stop_token stop,
                    Repeat ifRepeated = Repeat::Harmful) const
    {
        return DrivePost<Reply>("quark", session, path, body, stop, ifRepeated);
    }

    /// `drive` is "baidu" or "quark".
    template <class Reply, class Body>
    Reply DrivePost(const QString& drive, const QString& session, const QString& path, const Body& body,
                    std::stop_token stop, Repeat ifRepeated = Repeat::Harmful) const
    {
        const QString null = drive == "quark" ? "夸克返回无效数据" : "百度分享服务返回空数据";
        return Post<Reply>("api/v1/me/cloud/" + drive + "/" + path, session, body, {"INVALID_RESPONSE", null}, stop,
                           ifRepeated);
    }

    /// A step of a submission. Its reply is at most 64 KiB, and whatever is wrong with it, the upload can go on later.
    template <class Reply>
    Reply SubmissionRequest(const QString& session, const QString& path, const std::optional<QByteArray>& json,
                            std::stop_token stop) const
    {
        return ReadForUpload<Reply>(SendSubmission(session, path, json, stop));
    }

    /// Reads at most 65,536 bytes; more is an `UploadError`.
    static QByteArray ReadUploadResponse(HttpReply& reply, std::stop_token stop);
    /// Reads a record's JSON. Anything else is an `UploadError` too.
    template <class Record>
    static Record ReadForUpload(const QByteArray& json)
    {
        try {
            if (auto record = Read<Record>(json))
                return std::move(*record);
        } catch (const Exception&) {
            throw UploadError().Answered();
        }
        throw UploadError().Answered();
    }
    static LibraryException UploadError(std::source_location place = std::source_location::current());
    /// Throws an `UploadError` unless the condition holds.
    static void RequireForUpload(bool condition, std::source_location place = std::source_location::current());

    /// Reads what the drives' services limit, in at most three tries, 61 seconds apart.
    template <class Read>
    auto DirectoryRead(Read read, std::stop_token stop) const
    {
        for (int attempt = 0;; attempt++) {
            try {
                return read();
            } catch (const LibraryException& error) {
                if (attempt == 2 || !IsRateLimit(error))
                    throw;
            }
            m_clock.Wait(std::chrono::seconds(61), stop);
        }
    }

    /// Throws "UNTRUSTED_ENDPOINT" when the service's address isn't one that a session may be sent to.
    void ValidateEndpoint() const;

    /// Sends the request and checks the status of the reply.
    std::unique_ptr<HttpReply> Send(const ServiceRequest& request, std::stop_token stop) const;

    /// Throws what an unsuccessful reply says.
    void Check(HttpReply& reply, std::stop_token stop) const;

    /// Cancels every request under way without waiting for it.
    void Dispose() const { m_http->Dispose(); }

private:
    static bool IsRateLimit(const LibraryException& error);

    static ServiceRequest WithCharset(const QString& path, const QString& session, const QByteArray& json,
                                      Repeat ifRepeated = Repeat::Harmful)
    {
        return {.Method = "POST",
                .Path = path,
                .Session = session,
                .Json = json,
                .UsesCharset = true,
                .IfRepeated = ifRepeated};
    }

    /// Reads a reply. The limit is that of the longest lists, which come from shared folders.
    template <class Reply>
    static std::optional<Reply> Read(const QByteArray& json)
    {
        return ReadJson<Reply>(json, JsonNames::SnakeCase, 200'000);
    }

    template <class Reply>
    Reply Ask(const ServiceRequest& request, const NullReply& null, std::stop_token stop) const
    {
        if (auto record = Read<Reply>(Receive(request, stop)))
            return std::move(*record);
        throw LibraryException(null.Code, null.Message);
    }

    [[noreturn]] void Refuse(const HttpReply& reply, const QByteArray& body) const;
    QByteArray Receive(const ServiceRequest& request, std::stop_token stop) const;
    std::unique_ptr<HttpReply> SendUnchecked(const ServiceRequest& request, std::stop_token stop) const;
    QByteArray SendSubmission(const QString& session, const QString& path, const std::optional<QByteArray>& json,
                              std::stop_token stop) const;

    const std::shared_ptr<HttpClient> m_http;
    const Quillmere::Deployment m_deployment;
    const Clock& m_clock;
};

/// An id as a part of a path. An empty one is refused: the path would name something else.
QString PathPart(const QString& id);

/// Whether a session may be sent to this address: HTTPS on port 443, without user information, at the service's host.
bool IsAllowedEndpoint(const QByteArray& address, const Deployment& deployment);

}
