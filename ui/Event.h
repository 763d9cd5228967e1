#pragma once

#include "base/ErrorSink.h"

#include <QPointer>

#include <functional>
#include <memory>
#include <vector>

namespace Quillmere {

/// Something that happens to an element or window. Handlers run in the order in which they were added:
/// `button->Click += [this] { Save(); };`
template <class... Args>
class Event
{
public:
    using Handler = std::function<void(Args...)>;

    void operator+=(Handler handler) { Append(std::move(handler)); }

    /// For who may die before the event does: the handler is forgotten together with its owner.
    void Add(QObject* owner, Handler handler)
    {
        Append([owner = QPointer(owner), handler = std::move(handler)](Args... args) {
            if (owner)
                handler(args...);
        });
    }

    /// A handler may delete the object that owns the event; the later handlers then don't run.
    void operator()(Args... args) const
    {
        ForEach([&](const Handler& handler) { handler(args...); });
    }

    /// For handlers that must not cost each other their turn: a failure is reported under `module`, and the next one
    /// runs.
    void Guarded(const char* module, Args... args) const
    {
        ForEach([&](const Handler& handler) {
            try {
                handler(args...);
            } catch (...) {
                ReportError(std::current_exception(), module);
            }
        });
    }

private:
    using Handlers = std::vector<std::shared_ptr<Handler>>;

    template <class Call>
    void ForEach(Call call) const
    {
        const std::weak_ptr<Handlers> handlers = m_handlers;
        const size_t count = m_handlers ? m_handlers->size() : 0;
        for (size_t i = 0; i < count; i++) {
            const auto alive = handlers.lock();
            if (!alive)
                return;
            const std::shared_ptr<Handler> handler = (*alive)[i];
            call(*handler);
        }
    }

    void Append(Handler handler)
    {
        if (!m_handlers)
            m_handlers = std::make_shared<Handlers>();
        m_handlers->push_back(std::make_shared<Handler>(std::move(handler)));
    }

    std::shared_ptr<Handlers> m_handlers;
};

/// A value that tells its changes. Elements can be bound to an `Observable<QString>`, which must outlive them.
template <class T>
class Observable
{
public:
    Observable(T value = {}) : m_value(std::move(value)) {}
    Observable(const Observable&) = delete;

    const T& Get() const { return m_value; }
    operator const T&() const { return m_value; }

    Observable& operator=(T value)
    {
        if (m_value == value)
            return *this;
        m_value = std::move(value);
        Changed();
        return *this;
    }

    Event<> Changed;

private:
    T m_value;
};

}
