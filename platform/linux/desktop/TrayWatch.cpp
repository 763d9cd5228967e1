/*
 * Triggers Gone once the session's tray service has been away for the whole pause, so that a mere
 * restart of the service goes unnoticed.
 */
#include "platform/desktop/TrayWatch.h"

#include <QDBusConnection>
#include <QDBusServiceWatcher>
#include <QTimer>

namespace Quillmere {

/// Trays of the old X11 kind aren't watched: nothing tells that they go.
TrayWatch::TrayWatch(std::chrono::milliseconds restart)
{
    auto* timer = new QTimer(this);
    timer->setSingleShot(true);
    timer->setInterval(restart);
    connect(timer, &QTimer::timeout, this, &TrayWatch::Gone);

    auto* watcher = new QDBusServiceWatcher("org.kde.StatusNotifierWatcher", QDBusConnection::sessionBus(),
                                            QDBusServiceWatcher::WatchForOwnerChange, this);
    connect(watcher, &QDBusServiceWatcher::serviceUnregistered, timer, qOverload<>(&QTimer::start));
    // A service that is back in time cancels the wait.
    connect(watcher, &QDBusServiceWatcher::serviceRegistered, timer, &QTimer::stop);
}

}
