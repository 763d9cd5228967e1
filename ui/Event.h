#pragma once

#include "base/ErrorSink.h"

#include <QPointer>

#include <algorithm>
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

    void operator+=(Handler handler) { Append({std::move(handler), nullptr, false}); }

    /// Adds a handler that is forgotten together with its owner, which may die before the event does.
    void Add(QObject* owner, Handler handler) { Append({std::move(handler), owner, true}); }

    /// Whether the event has a handler: what nobody handles isn't offered to the user.
    bool IsHeard() const
    {
        return m_subscriptions && std::ranges::any_of(*m_subscriptions, [](const auto& one) { return !one->IsOver(); });
    }

    /// Calls the handlers. One of them may delete the object that owns the event; the later ones then don't run.
    void operator()(Args... args) const
    {
        ForEach([&](const Handler& handler) { handler(args...); });
    }

    /// Calls handlers that must not cost each other their turn: a failure is reported under `module`, and the next one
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
    struct Subscription
    {
        Handler Call;
        QPointer<QObject> Owner;
        bool HasOwner;

        bool IsOver() const { return HasOwner && !Owner; }
    };
    using Subscriptions = std::vector<std::shared_ptr<const Subscription>>;

    template <class Call>
    void ForEach(Call call) const
    {
        if (!m_subscriptions)
            return;
        const Subscriptions subscriptions = *m_subscriptions;
        const std::weak_ptr<Subscriptions> event = m_subscriptions;
        for (const auto& subscription : subscriptions) {
            if (event.expired())
                return;
            if (!subscription->IsOver())
                call(subscription->Call);
        }
    }

    void Append(Subscription subscription)
    {
        if (!m_subscriptions)
            m_subscriptions = std::make_shared<Subscriptions>();
        std::erase_if(*m_subscriptions, [](const auto& before) { return before->IsOver(); });
        m_subscriptions->push_back(std::make_shared<const Subscription>(std::move(subscription)));
    }

    std::shared_ptr<Subscriptions> m_subscriptions;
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
