/*
 * Puts a filter before the real service that passes only GET requests for public catalogue paths,
 * without an Authorization or Cookie header. Connect makes new connections each time and wraps
 * their service client, while the counters are shared by all filters and so add up over all
 * clients.
 */
#include "desktop/review/library/ReadOnlyCatalogue.h"

#include "base/Errors.h"
#include "base/Text.h"
#include "core/LibraryClient.h"

#include <QUrl>

namespace Quillmere {

namespace {

constexpr char Categories[] = "/api/v1/categories";

// Paths must match as a whole. Below the documents, the rest after the slash must parse as a GUID,
// so "/api/v1/documents/" alone is refused.
bool IsPublic(const QString& path)
{
    const QString documents = "/api/v1/documents";
    return path == "/api/v1/config/public" || path == Categories || path == documents ||
           (path.startsWith(documents + "/") && ParseGuid(path.mid(documents.size() + 1)));
}

class Filter : public HttpClient
{
public:
    Filter(std::shared_ptr<HttpClient> service, std::shared_ptr<ReadOnlyCatalogue::Counters> requests)
        : m_service(std::move(service)), m_requests(std::move(requests))
    {
    }

    std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
    {
        if (!IsAllowed(request)) {
            m_requests->Refused++;
            throw Exception(ErrorKind::Argument, "生产目录验收仅允许无认证的 HTTPS 公共 GET 请求。");
        }
        // The window looks for newer ones now and then, and goes on with those it has when that fails.
        if (QUrl(request.Url).path() == Categories && m_hasCategories.exchange(true))
            throw Exception(ErrorKind::Network, "A review reads the categories once");
        // A repeated request for the categories has thrown before this and appears in no counter.
        // A request whose sending throws counts as passed, but not as failed.
        m_requests->Passed++;
        std::unique_ptr<HttpReply> reply = m_service->Send(request, stop);
        // The condition adds 0 or 1: status 204 adds nothing, 304 and 404 add one each.
        m_requests->Failed += reply->Status < 200 || reply->Status > 299;
        return reply;
    }

    void Dispose() override { m_service->Dispose(); }

private:
    static bool IsAllowed(const HttpRequest& request)
    {
        static const Deployment deployment = Deployment::OfBuild();
        return request.Method.toUpper() == "GET" && IsAllowedEndpoint(request.Url, deployment) &&
               IsPublic(QUrl(request.Url).path()) && ValueOf(request.Headers, "Authorization").isNull() &&
               ValueOf(request.Headers, "Cookie").isNull();
    }

    const std::shared_ptr<HttpClient> m_service;
    const std::shared_ptr<ReadOnlyCatalogue::Counters> m_requests;
    // Belongs to one filter, so each client from Connect can read the categories once. The atomic
    // exchange lets just one of two simultaneous requests through.
    std::atomic<bool> m_hasCategories = false;
};

}

std::shared_ptr<LibraryClient> ReadOnlyCatalogue::Connect() const
{
    HttpClients http = m_connect();
    http.Service = std::make_shared<Filter>(http.Service, m_requests);
    return std::make_shared<LibraryClient>(http, Deployment::OfBuild());
}

}
