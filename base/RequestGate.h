#pragma once

#include <stop_token>
#include <utility>

namespace Quillmere {

/// Lets the newest of a series of like requests win: beginning one cancels the one before. Its owner alone calls it, on
/// one thread. Its end cancels the last request.
class RequestGate
{
public:
    struct Request
    {
        int Generation = 0;
        std::stop_token Stop = {}; // fires when a newer request begins
    };

    RequestGate() = default;
    RequestGate(const RequestGate&) = delete;
    RequestGate& operator=(const RequestGate&) = delete;
    ~RequestGate() { Dispose(); }

    Request Begin()
    {
        std::stop_source source;
        const Request request{++m_generation, source.get_token()};
        // Last, so that whoever hears of the cancellation already sees an outdated request.
        std::exchange(m_source, std::move(source)).request_stop();
        return request;
    }
    bool IsCurrent(int generation) const { return generation == m_generation; }
    int Generation() const { return m_generation; }
    void Dispose() { m_source.request_stop(); }

private:
    int m_generation = 0;
    std::stop_source m_source;
};

}
