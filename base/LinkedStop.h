#pragma once

#include <stop_token>

namespace Quillmere {

/// A stop that is requested as soon as one of two others is.
class LinkedStop
{
public:
    LinkedStop(std::stop_token a, std::stop_token b)
        : m_a(std::move(a), Request{m_source}), m_b(std::move(b), Request{m_source})
    {
    }

    std::stop_token Token() const { return m_source.get_token(); }

private:
    struct Request
    {
        void operator()() { Source.request_stop(); }
        std::stop_source Source;
    };

    std::stop_source m_source;
    const std::stop_callback<Request> m_a, m_b;
};

}
