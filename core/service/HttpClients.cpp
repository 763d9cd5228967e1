/*
 * Builds the HTTP clients for the service and the file servers on one HttpThread, differing in
 * time limits, cookies and proxy use. The service's client is the one that asks for cookies.
 */
#include "core/service/HttpClients.h"

#include "base/CurlHttpClient.h"

using namespace std::chrono_literals;

namespace Quillmere {

std::shared_ptr<HttpClient> CreateSecureHttpClient(HttpThread& thread, std::chrono::milliseconds limit)
{
    return std::make_shared<CurlHttpClient>(
        thread,
        HttpSettings{.ConnectLimit = limit, .SilenceLimit = limit, .KeepsCookies = true, .UsesSystemProxy = true});
}

HttpClients CreateHttpClients(HttpThread& thread)
{
    const auto toDrives = [&](std::chrono::milliseconds patience) {
        return std::make_shared<CurlHttpClient>(
            thread, HttpSettings{.ConnectLimit = 15s, .SilenceLimit = patience, .UsesSystemProxy = true});
    };
    // UsesSystemProxy isn't named here, so it keeps the default of HttpSettings, unlike in the
    // other three clients.
    const HttpSettings submissions{.ConnectLimit = 15s, .SilenceLimit = 180s};
    return {CreateSecureHttpClient(thread), toDrives(30s), toDrives(180s),
            std::make_shared<CurlHttpClient>(thread, submissions)};
}

}
