#pragma once

#include <stop_token>
#include <utility>

namespace Quillmere {

/// Makes the newest of a series of like requests win: each one cancels the one before it, and a late reply can ask
/// whether it still counts. For one thread.
class RequestGate
{
public:
    struct Request
    {
        int Generation = 0;
        std::stop_token Stop = {};
    };

    RequestGate() = default;
    RequestGate(const RequestGate&) = delete;
    RequestGate& operator=(const RequestGate&) = delete;
    ~RequestGate() { Dispose(); }

    Request Begin()
    {
        std::stop_source previous = std::exchange(m_source, std::stop_source());
        const Request request{++m_generation, m_source.get_token()};
        previous.request_stop(); // its callbacks must already find it outdated
        return request;
    }

    bool IsCurrent(int generation) const { return generation == m_generation; }

    void Dispose() { m_source.request_stop(); }

private:
    std::stop_source m_source;
    int m_generation = 0;
};

}
