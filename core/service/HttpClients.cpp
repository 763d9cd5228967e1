#include "core/service/HttpClients.h"

#include "base/CurlHttpClient.h"

using namespace std::chrono_literals;

namespace Quillmere {

std::shared_ptr<HttpClient> CreateSecureHttpClient(HttpThread& thread, std::chrono::milliseconds limit)
{
    return std::make_shared<CurlHttpClient>(thread, HttpSettings{.ConnectLimit = limit,
                                                                 .ReplyLimit = limit,
                                                                 .SilenceLimit = limit,
                                                                 .KeepsCookies = true,
                                                                 .UsesSystemProxy = true});
}

std::shared_ptr<HttpClient> CreateFileServerClient(HttpThread& thread)
{
    return std::make_shared<CurlHttpClient>(
        thread, HttpSettings{.ConnectLimit = 15s, .ReplyLimit = 30s, .SilenceLimit = 30s, .UsesSystemProxy = true});
}

}
