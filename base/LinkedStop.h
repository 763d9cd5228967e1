/*
 * Joins several stop tokens into one: a callback on each of them requests a stop on the one source
 * whose token is handed out.
 */
#pragma once

#include <list>
#include <stop_token>

namespace Quillmere {

/// A stop that is requested as soon as one of several others is.
class LinkedStop
{
public:
    template <class... Tokens>
    explicit LinkedStop(const Tokens&... others)
    {
        (Add(others), ...);
    }
    LinkedStop(const LinkedStop&) = delete;
    LinkedStop& operator=(const LinkedStop&) = delete;

    // If `other` has already been stopped, the callback runs right here.
    void Add(const std::stop_token& other) { m_others.emplace_back(other, Request{m_source}); }

    std::stop_token Token() const { return m_source.get_token(); }

private:
    struct Request
    {
        void operator()() { Source.request_stop(); }
        std::stop_source Source;
    };

    std::stop_source m_source;
    // A list, because a `stop_callback` can't be moved.
    std::list<std::stop_callback<Request>> m_others;
};

}
