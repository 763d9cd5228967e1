#pragma once

#include "tests/platform/desktop/FakeService.h"

#include <QDBusVariant>
#include <QThread>

#include <future>

namespace Quillmere {

/// The desktop's tray. On a thread of its own, because programs wait for its answers.
struct FakeTray : FakeService
{
    FakeTray()
        : FakeService("org.kde.StatusNotifierWatcher", "/StatusNotifierWatcher",
                      {{"Get", [](auto&) { return QVariantList() << QVariant::fromValue(QDBusVariant(true)); }},
                       {"RegisterStatusNotifierItem", [this](const QDBusMessage& call) {
                            m_guest.set_value(call.arguments().value(0).toString());
                            return QVariantList();
                        }}})
    {
        Interfaces = R"(<interface name="org.kde.StatusNotifierWatcher">
                          <property name="IsStatusNotifierHostRegistered" type="b" access="read"/>
                          <method name="RegisterStatusNotifierItem"><arg type="s" direction="in"/></method>
                        </interface>)";
        moveToThread(&m_thread);
        m_thread.start();
    }
    ~FakeTray() override
    {
        m_thread.quit();
        m_thread.wait();
    }

    /// The program that has put an icon into the tray.
    QString Guest() { return m_guest.get_future().get(); }

private:
    QThread m_thread;
    std::promise<QString> m_guest;
};

}
