/*
 * Puts a fake service on the session bus and serves it from the test's own event loop. Method
 * calls arrive in handleMessage(), which notes them and finds the answer by the method's name. As
 * that needs a running loop, blocking calls go to another thread through WhileServing(), which
 * keeps the loop going with Until().
 */
#include "tests/platform/desktop/FakeService.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QUuid>

#include <future>

namespace Quillmere {

FakeService::FakeService(const QString& name, const QString& path, std::map<QString, Answer> answers)
    : m_path(path),
      m_answers(std::move(answers)),
      m_bus(QDBusConnection::connectToBus(QDBusConnection::SessionBus, QUuid::createUuid().toString()))
{
    // The object comes before the name, so whoever sees the name appear can already call it.
    m_bus.registerVirtualObject(path, this);
    m_bus.registerService(name);
}

FakeService::~FakeService()
{
    QDBusConnection::disconnectFromBus(m_bus.name());
}

void FakeService::Signal(const QString& interface, const QString& name, const QVariantList& arguments,
                         const QString& path)
{
    QDBusMessage signal = QDBusMessage::createSignal(path.isEmpty() ? m_path : path, interface, name);
    signal.setArguments(arguments);
    m_bus.send(signal);
}

QDBusMessage FakeService::Call(const QString& receiver, const QString& path, const QString& interface,
                               const QString& name, const QVariantList& arguments)
{
    QDBusMessage call = QDBusMessage::createMethodCall(receiver, path, interface, name);
    call.setArguments(arguments);
    QDBusMessage reply;
    WhileServing([&] { reply = m_bus.call(call); });
    return reply;
}

// Returning false makes Qt reply with an error; the call is in `Calls` either way.
bool FakeService::handleMessage(const QDBusMessage& message, const QDBusConnection& connection)
{
    Calls.push_back(message);
    const auto answer = m_answers.find(message.member());
    return answer != m_answers.end() && connection.send(message.createReply(answer->second(message)));
}

bool Until(const std::function<bool()>& condition)
{
    QElapsedTimer time;
    time.start();
    while (!condition() && time.elapsed() < 10'000)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 10);
    return condition();
}

void WhileServing(const std::function<void()>& call)
{
    auto done = std::async(std::launch::async, call);
    Until([&] { return done.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    // After a timeout this still waits for the call, which therefore can't outlive what it refers
    // to.
    done.get();
}

}
