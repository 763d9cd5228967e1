/*
 * Keeps a set of the things that are being worked on; `Take` sleeps while its own is among them.
 */
#include "core/pipelines/submissions/Turns.h"

#include "base/Errors.h"

namespace Quillmere {

std::shared_ptr<void> Turns::Take(const QString& thing, std::stop_token stop)
{
    std::unique_lock lock(m_mutex);
    // The wait fails when a stop is requested while the thing is still taken.
    if (!m_ended.wait(lock, stop, [&] { return !m_taken.contains(thing); }))
        ThrowIfCancelled(stop);
    m_taken.insert(thing);
    // The deleter runs even for a null pointer, once the last copy is gone.
    return {nullptr, [this, thing](void*) { End(thing); }};
}

void Turns::End(const QString& thing)
{
    const std::scoped_lock lock(m_mutex);
    m_taken.erase(thing);
    m_ended.notify_all();
}

}
