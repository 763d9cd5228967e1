#pragma once

#include <QString>

#include <condition_variable>
#include <memory>
#include <mutex>
#include <set>
#include <stop_token>

namespace Quillmere {

/// Lets those who work on the same thing take turns.
class Turns
{
public:
    /// Waits until nobody else works on it. The turn ends with the result, which this object must outlive.
    std::shared_ptr<void> Take(const QString& thing, std::stop_token stop);

private:
    void End(const QString& thing);

    std::mutex m_mutex;
    std::condition_variable_any m_ended;
    std::set<QString> m_taken;
};

}
