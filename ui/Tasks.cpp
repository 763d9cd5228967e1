/*
 * Suspends and resumes coroutines on the UI thread and ties their waits to the life of an owner
 * object. Delay, Happened and FirstOf wait through WaitFor, which suspends until a timer, signal
 * or stop calls the wakeup, and throws when the owner has ended. Jobs run on threads and wake
 * their task the same way, through the event loop. FinishTasks stops all owners and waits until no
 * worker runs and no task is suspended.
 */
#include "ui/Tasks.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTimer>

#include <algorithm>
#include <cxxabi.h>
#include <list>
#include <unordered_map>

using namespace std::chrono_literals;

namespace Quillmere {

using StopCallback = std::stop_callback<std::function<void()>>;

namespace {

/// What all tasks share, once in a process, like its heap. Only the UI thread uses it.
struct TaskState
{
    std::list<std::future<void>> Workers; // some may have ended
    std::unordered_map<QObject*, std::stop_source> Owners;
    int Suspended = 0;
};

TaskState& State()
{
    static TaskState state;
    return state;
}

bool HasEnded(const std::future<void>& worker, std::chrono::milliseconds patience)
{
    return worker.wait_for(patience) == std::future_status::ready;
}

// Several sources may call copies of one wakeup; the shared flag lets only the first through, as a
// coroutine must not be resumed twice for one wait. Posting matters too: `start` may call it at
// once, before the suspension is complete, and a job calls it from its own thread.
Wakeup MakeWakeup(std::coroutine_handle<> task)
{
    const auto isWoken = std::make_shared<std::atomic_flag>();
    return [=] {
        if (!isWoken->test_and_set())
            PostToUiThread([task] { task.resume(); });
    };
}

/// Suspends a task until the wakeup that `start` gets is called.
class Suspension
{
public:
    explicit Suspension(std::function<void(Wakeup)> start) : m_start(std::move(start)) {}

    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<> task)
    {
        // Counts only after `start` has succeeded. If it throws, the exception comes out of the
        // co_await, and await_resume, which counts down, isn't called.
        m_start(MakeWakeup(task));
        ++State().Suspended;
    }
    void await_resume() const noexcept { --State().Suspended; }

private:
    std::function<void(Wakeup)> m_start;
};

Task<> WaitFor(QObject* owner, std::function<void(Wakeup)> start)
{
    const std::stop_token ended = StopOf(owner);
    Detail::ThrowIfEnded(ended);
    std::optional<StopCallback> atEnd;
    co_await Suspension([&](Wakeup wake) {
        atEnd.emplace(ended, wake);
        start(wake);
    });
    Detail::ThrowIfEnded(ended);
}

/// Runs a job on a thread. False when the system has none for it.
Task<bool> TryJob(std::function<void()> job)
{
    try {
        co_await Suspension([&](Wakeup wake) {
            // The future of a std::async thread waits for that thread when it is destroyed, so
            // only ended workers may be dropped here, or the UI would stall.
            State().Workers.remove_if([](const auto& worker) { return HasEnded(worker, 0ms); });
            State().Workers.push_back(std::async(std::launch::async, [job, wake] {
                job();
                wake();
            }));
        });
        co_return true;
    } catch (const std::system_error&) {
        co_return false;
    }
}

std::string ClassName(const std::type_info& type)
{
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           &std::free);
    const std::string full = name ? name.get() : type.name();
    // `Quillmere::Window` gives `Window`. Without a colon, rfind gives npos, and npos + 1 is 0,
    // which keeps the whole name.
    return full.substr(full.rfind(':') + 1);
}

Task<> Watch(const std::type_info& owner, Task<> task)
{
    try {
        co_await task;
    } catch (...) {
        Detail::ReportUnlessCancelled(std::current_exception(), owner, true);
    }
}

}

void Spawn(QObject* owner, Task<> task)
{
    (void)Watch(typeid(*owner), std::move(task));
}

std::stop_token StopOf(QObject* owner)
{
    const auto [entry, isNew] = State().Owners.try_emplace(owner);
    if (isNew)
        QObject::connect(owner, &QObject::destroyed, [owner] {
            // Stops first, so that waiting tasks wake; their tokens stay valid. Then the entry
            // must go, as a new object at the same address would otherwise be taken for one that
            // has ended.
            EndTasks(owner);
            State().Owners.erase(owner);
        });
    return entry->second.get_token();
}

void EndTasks(QObject* owner)
{
    StopOf(owner);
    State().Owners.at(owner).request_stop();
}

bool FinishTasks(std::chrono::milliseconds patience)
{
    constexpr auto turn = 10ms; // so that one worker keeps no other's task waiting
    const QDeadlineTimer end(patience);
    bool isDone = false;
    while (!isDone && !end.hasExpired()) {
        auto owners = State().Owners; // a copy, as whoever hears of the stop may add owners
        for (auto& [owner, source] : owners)
            source.request_stop();
        isDone = std::ranges::all_of(State().Workers, [=](const auto& worker) { return HasEnded(worker, turn); });
        // Woken tasks resume through posted events, which have to be delivered here while this
        // loop holds the thread. Only then is the count worth reading: a resumed task may have
        // begun another wait, which takes another round.
        QCoreApplication::sendPostedEvents();
        isDone &= State().Suspended == 0;
    }
    return isDone;
}

StillMine::StillMine(QObject* owner, const std::vector<std::stop_token>& conditions)
    : m_stop(std::make_shared<LinkedStop>(StopOf(owner)))
{
    for (const std::stop_token& condition : conditions)
        m_stop->Add(condition);
}

Task<> Delay(QObject* owner, std::chrono::milliseconds duration, std::stop_token stop)
{
    QTimer timer;
    timer.setSingleShot(true);
    std::optional<StopCallback> atStop;
    co_await WaitFor(owner, [&](Wakeup wake) {
        atStop.emplace(stop, wake);
        QObject::connect(&timer, &QTimer::timeout, wake);
        timer.start(duration);
    });
    ThrowIfCancelled(stop);
}

Task<> AfterLayout(QObject* owner)
{
    return Delay(owner, 0ms); // Qt fires such timers after the posted events
}

void PostAfterLayout(QObject* owner, std::function<void()> action)
{
    Spawn(owner, [=]() -> Task<> {
        co_await AfterLayout(owner);
        action();
    });
}

Task<bool> Happened(QObject* owner, QObject* sender, std::function<void(QObject*, Wakeup)> subscribe)
{
    // Its end cuts the connection below, so `isAlive` isn't written after this task is done. Until
    // then, a sender that dies between the event and the resumption still gives false.
    QObject scope;
    bool isAlive = true;
    co_await WaitFor(owner, [&](Wakeup wake) {
        QObject::connect(sender, &QObject::destroyed, &scope, [&isAlive, wake] {
            isAlive = false;
            wake();
        });
        subscribe(&scope, wake);
    });
    co_return isAlive;
}

Task<> WithGrace(QObject* owner, std::stop_token stop, std::chrono::milliseconds grace, Task<> task)
{
    std::stop_source late;
    const std::stop_callback atStop(
        stop, [&] { QTimer::singleShot(grace, owner, [late]() mutable { late.request_stop(); }); });
    // A Task<> has no result that could tell the end of the work from a late stop, so this one
    // answers true. With a grace of 500 ms, work that ends 300 ms after `stop` still counts.
    const auto end = [](Task<> work) -> Task<bool> {
        co_await work;
        co_return true;
    };
    if (!co_await UntilStop(owner, late.get_token(), end(std::move(task))))
        throw Exception(ErrorKind::Cancelled, "Left behind");
}

std::stop_token StopAfter(QObject* owner, std::chrono::milliseconds duration)
{
    std::stop_source stop;
    QTimer::singleShot(duration, owner, [stop]() mutable { stop.request_stop(); });
    return stop.get_token();
}

void PostToUiThread(std::function<void()> action)
{
    QMetaObject::invokeMethod(qApp, std::move(action), Qt::QueuedConnection);
}

void Detail::ThrowIfEnded(const std::stop_token& ended)
{
    if (ended.stop_requested())
        throw OwnerEnded();
}

void Detail::ReportUnlessCancelled(std::exception_ptr error, const std::type_info& owner, bool isUnhandled)
{
    try {
        std::rethrow_exception(error);
    } catch (const OwnerEnded&) {
    } catch (const Exception& exception) {
        if (exception.Kind() != ErrorKind::Cancelled)
            ReportError(error, ClassName(owner).c_str(), isUnhandled);
    } catch (...) {
        ReportError(error, ClassName(owner).c_str(), isUnhandled);
    }
}

/// When the system has no free thread, the job waits for one. A `QThreadPool` would forget it.
Task<> Detail::RunJob(std::function<void()> job, std::stop_token ended)
{
    // An owner for the pauses alone, which goes with this coroutine. The end of the job's own
    // owner is checked through `ended` between tries; a job that has started isn't interrupted
    // from here.
    QObject waiting;
    while (!co_await TryJob(job)) {
        co_await Delay(&waiting, 100ms);
        ThrowIfEnded(ended);
    }
}

Task<> Detail::FirstOf(QObject* owner, std::vector<std::stop_token> stops)
{
    // A stop_callback can't be moved, and a list leaves its elements in place. With no stops
    // given, this waits until the owner ends.
    std::list<StopCallback> callbacks;
    co_await WaitFor(owner, [&](const Wakeup& wake) {
        for (const std::stop_token& stop : stops)
            callbacks.emplace_back(stop, wake);
    });
}

}
