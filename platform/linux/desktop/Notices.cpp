/*
 * Shows desktop notices over the session bus and passes on what becomes of them. Show first asks
 * what the notice service can do, then sends the notice, and on the reply files the caller's
 * events in m_open under the id that the service gave. Signals from the service are matched by
 * that id, and ids not in the map are passed over. Replies and signals arrive through the event
 * loop, after Show has returned.
 */
#include "platform/desktop/Notices.h"

#include <QCoreApplication>
#include <QDBusConnectionInterface>
#include <QDBusPendingCallWatcher>
#include <QDBusReply>

namespace Quillmere {

namespace {

const QString Service = "org.freedesktop.Notifications";
const QString Path = "/org/freedesktop/Notifications";

QDBusMessage Call(const QString& method, const QVariantList& arguments)
{
    QDBusMessage call = QDBusMessage::createMethodCall(Service, Path, Service, method);
    call.setArguments(arguments);
    return call;
}

bool IsAvailable(const QDBusConnection& bus)
{
    // A service that isn't running but can be started by the bus counts too. The connection is
    // tested first, as interface() is of no use without one.
    return bus.isConnected() && (bus.interface()->isServiceRegistered(Service) ||
                                 bus.interface()->activatableServiceNames().value().contains(Service));
}

QVariantList Arguments(const Notice& notice, const QStringList& capabilities)
{
    // The urgency hint has to travel as a D-Bus byte; a plain int would go out as another type.
    constexpr uchar lowUrgency = 0, normalUrgency = 1;
    const QVariantMap hints = {{"urgency", QVariant::fromValue(notice.Quiet ? lowUrgency : normalUrgency)},
                               {"suppress-sound", notice.Quiet}};
    return {QCoreApplication::applicationName(),
            uint(0), // replaces none
            notice.Quiet ? "" : "dialog-information", notice.Title,
            capabilities.contains("body-markup") ? notice.Text.toHtmlEscaped() : notice.Text,
            // Where notices can't be clicked, some desktops would show a dialog in their place.
            capabilities.contains("actions") ? QStringList{"default", ""} : QStringList(), hints,
            -1}; // as long as the desktop thinks right
}

void Tell(const std::function<void()>& event)
{
    if (event)
        event();
}

}

Notices::Notices()
{
    QDBusConnection bus = QDBusConnection::sessionBus();
    bus.connect(Service, Path, Service, "ActionInvoked", this, SLOT(TakeClick(uint, QString)));
    bus.connect(Service, Path, Service, "ActivationToken", this, SLOT(TakeActivation(uint, QString)));
    bus.connect(Service, Path, Service, "NotificationClosed", this, SLOT(TakeEnd(uint)));
}

Notices::~Notices()
{
    for (const auto& [id, events] : m_open)
        QDBusConnection::sessionBus().send(Call("CloseNotification", {id}));
}

bool Notices::Show(const Notice& notice, NoticeEvents events)
{
    if (!IsAvailable(QDBusConnection::sessionBus()))
        return false;
    // Captured by value, since the caller's objects may be gone when the replies come. If this
    // question fails, the list is empty, and the notice goes out unescaped and without an action.
    Ask("GetCapabilities", {}, [=, this](const QDBusMessage& capabilities) {
        Ask("Notify", Arguments(notice, QDBusReply<QStringList>(capabilities)), [=, this](const QDBusMessage& reply) {
            const QDBusReply<uint> id = reply;
            if (!id.isValid())
                return Tell(events.Ended);
            m_open[id] = events;
            Tell(events.Shown);
        });
    });
    return true;
}

void Notices::Ask(const QString& method, const QVariantList& arguments, std::function<void(const QDBusMessage&)> then)
{
    // Owned by this object, so a reply that comes after its end calls nothing.
    auto* watcher = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(Call(method, arguments)), this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [watcher, then = std::move(then)] {
        watcher->deleteLater();
        then(watcher->reply());
    });
}

void Notices::TakeClick(uint id, const QString&)
{
    const auto open = m_open.find(id);
    // Emptied before the call, so a second click on the same notice does nothing; the entry stays
    // for TakeEnd.
    if (open != m_open.end())
        Tell(std::exchange(open->second.Clicked, nullptr));
}

/// Under Wayland a window may come to the front only with this token, where Qt looks for it.
void Notices::TakeActivation(uint id, const QString& token)
{
    if (m_open.contains(id))
        qputenv("XDG_ACTIVATION_TOKEN", token.toUtf8());
}

void Notices::TakeEnd(uint id)
{
    // Taken out of the map before Ended runs, so the event no longer finds this notice among the
    // open ones.
    if (const auto open = m_open.extract(id))
        Tell(open.mapped().Ended);
}

}
