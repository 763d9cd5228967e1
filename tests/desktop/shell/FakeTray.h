/*
 * Plays the tray's watcher service on D-Bus, so that a test can find the program's icon and use
 * its menu. The program registers itself, which fulfils a promise with its name; Guest waits for
 * that, and Menu and Choose call the program's menu under this name. They therefore block until an
 * icon has been registered.
 */
#pragma once

#include "tests/platform/desktop/FakeService.h"

#include <QDBusVariant>
#include <QDebug>
#include <QRegularExpression>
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
                            // A promise takes one value, so a tray serves a single registration.
                            m_guest.set_value(call.arguments().value(0).toString());
                            return QVariantList();
                        }}})
    {
        Interfaces = R"(<interface name="org.kde.StatusNotifierWatcher">
                          <property name="IsStatusNotifierHostRegistered" type="b" access="read"/>
                          <method name="RegisterStatusNotifierItem"><arg type="s" direction="in"/></method>
                        </interface>)";
        // Comes last, when the object is complete, and has to be called from the thread that owns
        // it until then.
        moveToThread(&m_thread);
        m_thread.start();
    }
    ~FakeTray() override
    {
        m_thread.quit();
        // A QThread must not be destroyed while it runs.
        m_thread.wait();
    }

    /// The program that has put an icon into the tray.
    QString Guest() const { return m_shown.get(); }

    /// What the icon's menu offers.
    QStringList Menu()
    {
        QStringList texts;
        for (const auto& [id, text] : Items())
            texts += text;
        return texts;
    }
    void Choose(const QString& wanted)
    {
        for (const auto& [id, text] : Items()) {
            if (text == wanted)
                Call(Guest(), "/MenuBar", "com.canonical.dbusmenu", "Event",
                     {id, "clicked", QVariant::fromValue(QDBusVariant("")), 0u});
        }
    }

private:
    std::vector<std::pair<int, QString>> Items()
    {
        // Reads the items from the reply's debug text. Only entries with "enabled" true directly
        // before a label match, so disabled ones and those without text are left out of Menu and
        // Choose.
        static const QRegularExpression item(
            R"re(av\) (\d+), \[Argument: a\{sv\} \{"enabled" = \S+ true\], "label" = \S+ "([^"]+)")re");
        QString layout;
        // Asks from the root, 0, to any depth, -1, and for all properties, the empty list.
        QDebug(&layout) << Call(Guest(), "/MenuBar", "com.canonical.dbusmenu", "GetLayout", {0, -1, QStringList()});
        std::vector<std::pair<int, QString>> items;
        for (const QRegularExpressionMatch& match : item.globalMatch(layout))
            items.emplace_back(match.captured(1).toInt(), match.captured(2));
        return items;
    }

    QThread m_thread;
    std::promise<QString> m_guest;
    // Needs m_guest before it, and is shared because Guest may be asked more than once.
    const std::shared_future<QString> m_shown = m_guest.get_future().share();
};

}
