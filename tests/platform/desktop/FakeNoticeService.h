/*
 * Plays the notification service on the bus, numbers each notice it gets, and lets a test signal
 * back what became of one.
 */
#pragma once

#include "tests/platform/desktop/FakeService.h"

namespace Quillmere {

/// The desktop's service for notices, which shows none.
struct FakeNoticeService : FakeService
{
    FakeNoticeService(const QStringList& capabilities = {"actions", "body-markup"})
        : FakeService("org.freedesktop.Notifications", "/org/freedesktop/Notifications",
                      {{"GetCapabilities", [=](auto&) { return QVariantList() << capabilities; }},
                       {"Notify", [this](auto&) { return QVariantList() << ++Last; }},
                       {"CloseNotification", [](auto&) { return QVariantList(); }}})
    {
    }

    /// What became of the last notice.
    void Tell(const QString& signal, const QVariant& detail) { Tell(signal, Last, detail); }
    void Tell(const QString& signal, uint notice, const QVariant& detail)
    {
        Signal("org.freedesktop.Notifications", signal, {notice, detail});
    }

    // Stays 0 until the first notice; Notify raises it before answering, so the first notice gets
    // 1 and the second 2.
    uint Last = 0;
};

}
