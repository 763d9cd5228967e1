#pragma once

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>

#include <functional>
#include <map>

namespace Quillmere {

/// One of the desktop's services, played by the test on the same thread.
class FakeService : public QDBusVirtualObject
{
public:
    using Answer = std::function<QVariantList(const QDBusMessage& call)>;

    /// Calls without an answer here fail.
    FakeService(const QString& name, const QString& path, std::map<QString, Answer> answers);
    ~FakeService() override;

    void Signal(const QString& interface, const QString& name, const QVariantList& arguments, const QString& path = {});
    /// Calls the program that is tested.
    QDBusMessage Call(const QString& receiver, const QString& path, const QString& interface, const QString& name,
                      const QVariantList& arguments);

    /// What the service offers, in the bus's XML, for those who look before they call.
    QString Interfaces;

    std::vector<QDBusMessage> Calls;

private:
    bool handleMessage(const QDBusMessage& message, const QDBusConnection& connection) override;
    QString introspect(const QString&) const override { return Interfaces; }

    const QString m_path;
    const std::map<QString, Answer> m_answers;
    QDBusConnection m_bus;
};

/// Runs the event loop until `condition` holds; false when that takes too long.
bool Until(const std::function<bool()>& condition);

/// The same until a blocking call on another thread is done; throws what the call throws.
void WhileServing(const std::function<void()>& call);

}
