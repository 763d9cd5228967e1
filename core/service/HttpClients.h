#pragma once

#include <chrono>
#include <memory>

namespace Quillmere {

class HttpClient;
class HttpThread;

/// The connections of one client of the library. The drives' servers get no cookies. No transfer has a limit as a
/// whole: on a slow line, a part takes minutes.
struct HttpClients
{
    std::shared_ptr<HttpClient> Service;
    std::shared_ptr<HttpClient> FileServers; // for downloads: 15 seconds to connect, 30 for each wait
    std::shared_ptr<HttpClient> Uploads;     // for parts of files: gives up when nothing has moved for 180 seconds
    std::shared_ptr<HttpClient> Submissions; // for parts of submitted files: the same, past any proxy
};

/// A client for the library's service. `limit` holds for a reply and each silence in its body; cookies are kept.
std::shared_ptr<HttpClient> CreateSecureHttpClient(HttpThread& thread,
                                                   std::chrono::milliseconds limit = std::chrono::seconds(20));

HttpClients CreateHttpClients(HttpThread& thread);

}
