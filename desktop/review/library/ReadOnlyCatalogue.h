#pragma once

#include "core/service/HttpClients.h"

#include <atomic>
#include <functional>

namespace Quillmere {

class LibraryClient;

/// The real service, where nobody is signed in, and of which only the public catalogue can be read. What else is asked
/// never leaves the program.
class ReadOnlyCatalogue
{
public:
    /// Counts the requests of all clients, and lives as long as these.
    struct Counters
    {
        std::atomic<int> Passed = 0;
        std::atomic<int> Refused = 0;
        std::atomic<int> Failed = 0; // passed, and answered with another status than success
    };

    /// `connect` makes new connections to the real service.
    explicit ReadOnlyCatalogue(std::function<HttpClients()> connect) : m_connect(std::move(connect)) {}

    std::shared_ptr<LibraryClient> Connect() const;
    const Counters& Requests() const { return *m_requests; }

private:
    const std::function<HttpClients()> m_connect;
    const std::shared_ptr<Counters> m_requests = std::make_shared<Counters>();
};

}
