#pragma once

#include <chrono>
#include <memory>

namespace Quillmere {

class HttpClient;
class HttpThread;

/// For the library's service: `limit` holds for a reply and for each silence in its body; keeps the service's cookies.
std::shared_ptr<HttpClient> CreateSecureHttpClient(HttpThread& thread,
                                                   std::chrono::milliseconds limit = std::chrono::seconds(20));

/// For the drives' file servers: 15 seconds to connect, 30 for each wait, none for a whole transfer; no cookies.
std::shared_ptr<HttpClient> CreateFileServerClient(HttpThread& thread);

}
